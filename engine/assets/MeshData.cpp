#include "engine/assets/MeshData.h"

#include <zstd.h>

#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

// File format: meshMark, followed by compressed data. To compress well, vertices are stored as columns of 4 bytes, and
// each index as the difference to the one six before it, since most triangles are halves of a rectangle.
//
// Vertices and bounds are stored exactly as they are in memory. If you change them, raise the number in the mark, so
// that older files are rejected instead of misread.
constexpr std::string_view meshMark = "RVM2";
static_assert(sizeof(Bounds) == 24 && sizeof(MeshPart) == 64, "see above, and raise the number in the mark");
constexpr size_t columns = sizeof(Vertex) / 4, indicesPerQuad = 6;
constexpr size_t maxUnpackedSize = 1 << 30;  // bytes

template <class T>
void Put(std::string& out, const T& item) {
  out.append(reinterpret_cast<const char*>(&item), sizeof item);
}

std::string Packed(std::string_view text) {
  constexpr int level = 15;  // of 19; the highest four take four times as long and only save a twentieth of the size
  std::string packed(ZSTD_compressBound(text.size()), '\0');
  packed.resize(ZSTD_compress(packed.data(), packed.size(), text.data(), text.size(), level));
  return packed;
}

std::string Unpacked(std::string_view packed) {
  const unsigned long long size = ZSTD_getFrameContentSize(packed.data(), packed.size());
  // Also rejects ZSTD's codes for errors and unknown sizes, which are even larger numbers.
  if (size > maxUnpackedSize) throw std::runtime_error("damaged mesh");
  std::string text(size, '\0');
  if (ZSTD_decompress(text.data(), size, packed.data(), packed.size()) != size)
    throw std::runtime_error("damaged mesh");
  return text;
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
  void Vertices(std::vector<Vertex>& vertices) {
    const size_t count = Number();
    if (count > rest.size() / sizeof(Vertex)) throw std::runtime_error("damaged mesh");
    vertices.resize(count);
    for (size_t i = 0; i < count; ++i)
      for (size_t k = 0; k < columns; ++k)
        std::memcpy(reinterpret_cast<char*>(&vertices[i]) + 4 * k, rest.data() + 4 * (k * count + i), 4);
    rest.remove_prefix(count * sizeof(Vertex));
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
  std::string out;
  const auto number = [&](size_t n) { Put(out, uint32_t(n)); };
  number(vertices.size());
  for (size_t k = 0; k < columns; ++k)
    for (const Vertex& vertex : vertices) out.append(reinterpret_cast<const char*>(&vertex) + 4 * k, 4);
  number(indices.size());
  for (size_t i = 0; i < indices.size(); ++i)
    number(indices[i] - (i < indicesPerQuad ? 0 : indices[i - indicesPerQuad]));
  number(parts.size());
  for (const auto& [material, first, count, bounds] : parts) {
    number(material.size());
    out += material;
    number(first);
    number(count);
    Put(out, bounds);
  }
  return std::string(meshMark) + Packed(out);
}

MeshData MeshData::Parse(std::string_view bytes) {
  if (!bytes.starts_with(meshMark)) throw std::runtime_error("not a mesh");
  const std::string text = Unpacked(bytes.substr(meshMark.size()));
  Reader reader{text};
  MeshData mesh;
  reader.Vertices(mesh.vertices);
  reader.List(mesh.indices);
  for (size_t i = indicesPerQuad; i < mesh.indices.size(); ++i) mesh.indices[i] += mesh.indices[i - indicesPerQuad];
  for (const uint32_t i : mesh.indices)
    if (i >= mesh.vertices.size()) throw std::runtime_error("damaged mesh");
  for (uint32_t remaining = reader.Number(); remaining; --remaining) {
    auto& [material, first, count, bounds] = mesh.parts.emplace_back();
    std::vector<char> name;
    reader.List(name);
    material.assign(name.begin(), name.end());
    first = reader.Number();
    count = reader.Number();
    reader.Take(&bounds, 1);
    if (uint64_t(first) + count > mesh.indices.size()) throw std::runtime_error("damaged mesh");
  }
  return mesh;
}

}  // namespace engine
