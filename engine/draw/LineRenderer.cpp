#include "engine/draw/LineRenderer.h"

namespace engine {

REGISTER(LineRenderer)

Colour LineRenderer::ColourAt(float share) const {
  if (gradient.empty()) return colour;
  for (size_t i = 1; i < gradient.size(); ++i)
    if (share <= gradient[i].at) {
      const float length = std::max(gradient[i].at - gradient[i - 1].at, 1e-5f);
      return Lerp(gradient[i - 1].colour, gradient[i].colour, Clamp01((share - gradient[i - 1].at) / length));
    }
  return gradient.back().colour;
}

void LineRenderer::SetPoints(std::vector<vec3> changed) {
  points = std::move(changed);
  if (drawn) Destroy(drawn.Get());
  if (points.size() < 2) return;
  MeshData band;
  float along = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const vec3 way = points[std::min(i + 1, points.size() - 1)] - points[i ? i - 1 : 0];
    const vec3 across = glm::cross(vec3(0, 1, 0), way);
    const vec3 side = glm::length(across) > 1e-5f ? glm::normalize(across) * (width / 2) : vec3(width / 2, 0, 0);
    if (i) along += glm::distance(points[i], points[i - 1]);
    const Colour c = ColourAt(float(i) / float(points.size() - 1));
    for (const float edge : {-1.f, 1.f}) {
      Vertex vertex{.position = points[i] + side * edge, .uv = {edge, along}};
      const float values[] = {c.r, c.g, c.b, c.a};
      for (int k = 0; k < 4; ++k) vertex.colour[k] = uint8_t(Clamp01(values[k]) * 255 + 0.5f);
      band.vertices.push_back(vertex);
    }
    const uint32_t first = uint32_t(i) * 2;
    if (i)
      for (const uint32_t corner : {first - 2, first, first - 1, first - 1, first, first + 1})
        band.indices.push_back(corner);
  }
  // In parts, so that what is out of sight costs nothing.
  constexpr size_t longest = 64 * 6;
  for (size_t from = 0; from < band.indices.size(); from += longest) {
    MeshPart part{"line", uint32_t(from), uint32_t(std::min(longest, band.indices.size() - from)), {}};
    for (size_t i = from; i < from + part.count; ++i) part.bounds.Add(band.vertices[band.indices[i]].position);
    band.parts.push_back(part);
  }
  drawn = new SceneObject("Line of " + object->name);
  MeshRenderer* renderer = drawn->Add<MeshRenderer>();
  renderer->castsShadow = false;
  renderer->levels = {{std::make_shared<Mesh>(std::move(band)), 0, INFINITY, material}};
  Show(Active());
}

void LineRenderer::Show(bool shown) {
  if (drawn) drawn->SetActive(shown);
}

void LineRenderer::OnDestroy() {
  if (drawn) Destroy(drawn.Get());
}

}  // namespace engine
