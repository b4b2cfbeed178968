#include "engine/draw/Band.h"

namespace engine {

Colour ColourAt(const std::vector<ColourKey>& gradient, float fraction) {
  if (gradient.empty()) return {};
  for (size_t i = 1; i < gradient.size(); ++i) {
    const ColourKey &from = gradient[i - 1], &to = gradient[i];
    if (fraction <= to.at)
      return Lerp(from.colour, to.colour, Clamp01((fraction - from.at) / std::max(to.at - from.at, 1e-5f)));
  }
  return gradient.back().colour;
}

MeshData BandThrough(const std::vector<BandPoint>& points, const std::string& material, const vec3* eye) {
  MeshData band;
  float metresAlong = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const vec3 position = points[i].position;
    const vec3 previous = points[i ? i - 1 : 0].position, next = points[std::min(i + 1, points.size() - 1)].position;
    const vec3 across = glm::cross(eye ? *eye - position : vec3(0, 1, 0), next - previous);
    const float halfWidth = points[i].width / 2;
    const vec3 side = glm::length(across) > 1e-5f ? glm::normalize(across) * halfWidth : vec3(halfWidth, 0, 0);
    metresAlong += glm::distance(position, previous);
    const Colour& c = points[i].colour;
    for (const float edge : {-1.f, 1.f}) {
      Vertex vertex{.position = position + side * edge, .uv = {edge, metresAlong}};
      const float values[] = {c.r, c.g, c.b, c.a};
      for (int k = 0; k < 4; ++k) vertex.colour[k] = uint8_t(Clamp01(values[k]) * 255 + 0.5f);
      band.vertices.push_back(vertex);
    }
    const uint32_t first = uint32_t(i) * 2;
    if (i)  // two triangles from the previous point to this one
      for (const uint32_t corner : {first - 2, first, first - 1, first - 1, first, first + 1})
        band.indices.push_back(corner);
  }
  constexpr size_t indicesPerPart = 64 * 6;
  for (size_t from = 0; from < band.indices.size(); from += indicesPerPart) {
    MeshPart part{material, uint32_t(from), uint32_t(std::min(indicesPerPart, band.indices.size() - from)), {}};
    for (size_t i = from; i < from + part.count; ++i) part.bounds.Add(band.vertices[band.indices[i]].position);
    band.parts.push_back(part);
  }
  return band;
}

}  // namespace engine
