#include "engine/assets/MeshData.h"

#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

constexpr char meshMark[4] = {'R', 'V', 'M', '1'};

template <class T>
void Put(std::string& out, const T* items, size_t count) {
  out.append(reinterpret_cast<const char*>(items), count * sizeof(T));
}

struct Reader {
  std::string_view rest;
  template <class T>
  void Take(T* items, size_t count) {
    if (count > rest.size() / sizeof(T)) throw std::runtime_error("damaged mesh");
    if (count) std::memcpy(static_cast<void*>(items), rest.data(), count * sizeof(T));
    rest.remove_prefix(count * sizeof(T));
  }
  uint32_t Number() {
    uint32_t n;
    Take(&n, 1);
    return n;
  }
  template <class T>
  void List(std::vector<T>& items) {
    const uint32_t count = Number();
    if (count > rest.size() / sizeof(T)) throw std::runtime_error("damaged mesh");
    items.resize(count);
    Take(items.data(), count);
  }
};

}  // namespace

Bounds MeshData::GetBounds() const {
  Bounds all;
  for (const MeshPart& part : parts) all.Add(part.bounds);
  if (parts.empty())
    for (const Vertex& vertex : vertices) all.Add(vertex.position);
  return all;
}

std::string MeshData::Pack() const {
  std::string out(meshMark, sizeof meshMark);
  const auto number = [&](size_t n) {
    const uint32_t small = uint32_t(n);
    Put(out, &small, 1);
  };
  number(vertices.size());
  Put(out, vertices.data(), vertices.size());
  number(indices.size());
  Put(out, indices.data(), indices.size());
  number(parts.size());
  for (const MeshPart& part : parts) {
    number(part.material.size());
    out += part.material;
    number(part.first);
    number(part.count);
    Put(out, &part.bounds, 1);
  }
  return out;
}

MeshData MeshData::Parse(std::string_view bytes) {
  Reader reader{bytes};
  char found[4];
  reader.Take(found, 4);
  if (std::memcmp(found, meshMark, 4)) throw std::runtime_error("not a mesh");
  MeshData mesh;
  reader.List(mesh.vertices);
  reader.List(mesh.indices);
  for (const uint32_t i : mesh.indices)
    if (i >= mesh.vertices.size()) throw std::runtime_error("damaged mesh");
  for (uint32_t left = reader.Number(); left; --left) {
    MeshPart part;
    std::vector<char> name;
    reader.List(name);
    part.material.assign(name.begin(), name.end());
    part.first = reader.Number();
    part.count = reader.Number();
    reader.Take(&part.bounds, 1);
    if (uint64_t(part.first) + part.count > mesh.indices.size()) throw std::runtime_error("damaged mesh");
    mesh.parts.push_back(std::move(part));
  }
  return mesh;
}

}  // namespace engine
