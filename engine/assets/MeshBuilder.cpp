#include "engine/assets/MeshBuilder.h"

#include <algorithm>
#include <map>

namespace engine {
namespace {

void SetColour(Vertex& vertex, vec3 colour, float alpha) {
  const vec4 c = glm::clamp(vec4(colour, alpha), vec4(0), vec4(1));
  for (int i = 0; i < 4; ++i) vertex.colour[i] = uint8_t(std::lround(c[i] * 255));
}

}  // namespace

void SetNormal(Vertex& vertex, vec3 normal) {
  for (int i = 0; i < 3; ++i) vertex.normal[i] = int16_t(std::lround(glm::clamp(normal[i], -1.f, 1.f) * 32767));
}
vec3 GetNormal(const Vertex& vertex) { return vec3(vertex.normal[0], vertex.normal[1], vertex.normal[2]) / 32767.f; }

uint32_t MeshBuilder::Add(vec3 position, vec3 normal, vec2 uv) {
  Vertex vertex;
  vertex.position = vec3(place * vec4(position, 1));
  SetNormal(vertex, glm::normalize(mat3(place) * normal));
  SetColour(vertex, colour, skyVisibility);
  std::copy_n(data, 4, vertex.data);
  vertex.uv = uv;
  vertices.push_back(vertex);
  return uint32_t(vertices.size() - 1);
}

void MeshBuilder::Join(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }

void MeshBuilder::JoinFacing(uint32_t a, uint32_t b, uint32_t c, vec3 facing) {
  const vec3 p = vertices[a].position;
  const vec3 n = glm::cross(vertices[b].position - p, vertices[c].position - p);
  if (glm::dot(n, facing) > 0)
    Join(a, b, c);
  else
    Join(a, c, b);
}

void MeshBuilder::Triangle(vec3 a, vec3 b, vec3 c, vec3 facing) {
  vec3 n = glm::normalize(glm::cross(b - a, c - a));
  if (glm::dot(n, facing) < 0) n = -n;
  const uint32_t first = Add(a, n);
  Add(b, n);
  Add(c, n);
  JoinFacing(first, first + 1, first + 2, mat3(place) * n);
}

void MeshBuilder::Quad(vec3 a, vec3 b, vec3 c, vec3 d, vec3 facing, vec2 uvA, vec2 uvB, vec2 uvC, vec2 uvD) {
  vec3 n = glm::cross(b - a, c - a);
  if (glm::dot(n, n) < 1e-12f) n = glm::cross(c - a, d - a);  // a, b and c are in line
  n = glm::normalize(n);
  if (glm::dot(n, facing) < 0) n = -n;
  const uint32_t first = Add(a, n, uvA);
  Add(b, n, uvB);
  Add(c, n, uvC);
  Add(d, n, uvD);
  JoinFacing(first, first + 1, first + 2, mat3(place) * n);
  JoinFacing(first, first + 2, first + 3, mat3(place) * n);
}

void MeshBuilder::Box(vec3 a, vec3 b, bool withBottom) {
  Quad({a.x, a.y, a.z}, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}, {0, 0, -1});
  Quad({a.x, a.y, b.z}, {b.x, a.y, b.z}, {b.x, b.y, b.z}, {a.x, b.y, b.z}, {0, 0, 1});
  Quad({a.x, a.y, a.z}, {a.x, a.y, b.z}, {a.x, b.y, b.z}, {a.x, b.y, a.z}, {-1, 0, 0});
  Quad({b.x, a.y, a.z}, {b.x, a.y, b.z}, {b.x, b.y, b.z}, {b.x, b.y, a.z}, {1, 0, 0});
  Quad({a.x, b.y, a.z}, {b.x, b.y, a.z}, {b.x, b.y, b.z}, {a.x, b.y, b.z}, {0, 1, 0});
  if (withBottom) Quad({a.x, a.y, a.z}, {b.x, a.y, a.z}, {b.x, a.y, b.z}, {a.x, a.y, b.z}, {0, -1, 0});
}

void MeshBuilder::TurnedBox(vec3 middle, vec3 x, vec3 y, vec3 z, bool withBottom) {
  const auto face = [&](vec3 out, vec3 u, vec3 v) {
    const vec3 centre = middle + out;
    Quad(centre - u - v, centre + u - v, centre + u + v, centre - u + v, out);
  };
  for (const float side : {-1.f, 1.f}) {
    face(z * side, x, y);
    face(x * side, z, y);
  }
  face(y, x, z);
  if (withBottom) face(-y, x, z);
}

void MeshBuilder::Tube(vec3 from, vec3 to, float fromRadius, float toRadius, int sides, bool endCap, bool startCap) {
  const vec3 axis = glm::normalize(to - from);
  const vec3 s = std::abs(axis.y) < 0.9f ? glm::normalize(glm::cross(axis, vec3(0, 1, 0))) : vec3(1, 0, 0);
  const vec3 t = glm::cross(axis, s);  // s and t span the cross-section
  const auto outwardAt = [&](int i) {
    const float angle = float(i) * 2 * pi / float(sides);
    return s * std::cos(angle) + t * std::sin(angle);
  };
  const uint32_t first = uint32_t(vertices.size());
  for (int i = 0; i <= sides; ++i) {
    const float u = float(i) / float(sides);
    Add(from + outwardAt(i) * fromRadius, outwardAt(i), {u, 0});
    Add(to + outwardAt(i) * toRadius, outwardAt(i), {u, 1});
  }
  for (int i = 0; i < sides; ++i) {
    const uint32_t q = first + uint32_t(i) * 2;
    const vec3 outward = mat3(place) * (outwardAt(i) + outwardAt(i + 1));
    JoinFacing(q, q + 1, q + 2, outward);
    JoinFacing(q + 2, q + 1, q + 3, outward);
  }
  const auto cap = [&](vec3 centre, float radius, vec3 normal) {
    const uint32_t middle = Add(centre, normal);
    for (int i = 0; i <= sides; ++i) Add(centre + outwardAt(i) * radius, normal);
    for (int i = 0; i < sides; ++i)
      JoinFacing(middle, middle + 1 + uint32_t(i), middle + 2 + uint32_t(i), mat3(place) * normal);
  };
  if (endCap) cap(to, toRadius, axis);
  if (startCap) cap(from, fromRadius, -axis);
}

void MeshBuilder::Append(const MeshBuilder& other, const mat4& transform) {
  const uint32_t first = uint32_t(vertices.size());
  for (Vertex vertex : other.vertices) {
    vertex.position = vec3(transform * vec4(vertex.position, 1));
    SetNormal(vertex, glm::normalize(mat3(transform) * GetNormal(vertex)));
    vertices.push_back(vertex);
  }
  // Mirroring turns triangles inside out, so two of their corners are swapped.
  const bool mirrored = glm::determinant(mat3(transform)) < 0;
  for (size_t i = 0; i + 2 < other.indices.size(); i += 3) {
    uint32_t a = first + other.indices[i], b = first + other.indices[i + 1], c = first + other.indices[i + 2];
    if (mirrored) std::swap(b, c);
    Join(a, b, c);
  }
}

void AddPart(MeshData& mesh, const MeshBuilder& from, const std::string& material, float cellSize) {
  if (from.Empty()) return;
  const uint32_t offset = uint32_t(mesh.vertices.size());
  mesh.vertices.insert(mesh.vertices.end(), from.vertices.begin(), from.vertices.end());
  std::map<std::pair<int, int>, std::vector<uint32_t>> cells;
  for (size_t i = 0; i + 2 < from.indices.size(); i += 3) {
    std::pair<int, int> key{0, 0};
    if (cellSize > 0) {
      const vec3 centre = (from.vertices[from.indices[i]].position + from.vertices[from.indices[i + 1]].position +
                           from.vertices[from.indices[i + 2]].position) /
                          3.f;
      key = {int(std::floor(centre.x / cellSize)), int(std::floor(centre.z / cellSize))};
    }
    auto& triangles = cells[key];
    triangles.insert(triangles.end(), {from.indices[i], from.indices[i + 1], from.indices[i + 2]});
  }
  for (const auto& [key, triangles] : cells) {
    MeshPart part{material, uint32_t(mesh.indices.size()), uint32_t(triangles.size()), {}};
    for (const uint32_t i : triangles) {
      part.bounds.Add(from.vertices[i].position);
      mesh.indices.push_back(offset + i);
    }
    mesh.parts.push_back(std::move(part));
  }
}

}  // namespace engine
