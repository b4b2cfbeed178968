#include "engine/draw/Mesh.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

unsigned InstanceBuffer() {
  static const unsigned buffer = [] {
    unsigned name;
    glGenBuffers(1, &name);
    return name;
  }();
  return buffer;
}

std::string FileOf(std::string_view path) { return Resources::FileOf(path, "mesh"); }

}  // namespace

Mesh::Mesh(MeshData data) { Set(std::move(data)); }

Mesh::~Mesh() {
  if (!array || !Window::IsOpen()) return;
  glDeleteVertexArrays(1, &array);
  glDeleteBuffers(1, &vertices);
  glDeleteBuffers(1, &indices);
}

std::shared_ptr<Mesh> Mesh::Load(std::string_view path) {
  static SharedAssets<Mesh> loaded;
  return loaded.Get(path, [](std::string_view meshPath) {
    auto mesh = std::make_shared<Mesh>(MeshData());
    mesh->path = meshPath;
    if (!App::headless)
      mesh->ReadFile();
    else if (!Content::Has(FileOf(meshPath)))
      throw std::runtime_error("no such mesh: " + std::string(meshPath));
    return mesh;
  });
}

void Mesh::ReadFile() const {
  data = MeshData::Parse(Content::ReadOrThrow(FileOf(path)));
  bounds = data.GetBounds();
}

const MeshData& Mesh::Data() const {
  Read();
  if (!data.vertices.empty() || path.empty()) return data;
  MeshData file = MeshData::Parse(Content::ReadOrThrow(FileOf(path)));
  data.vertices = std::move(file.vertices);
  data.indices = std::move(file.indices);  // but not the parts, since a caller may be iterating over them
  return data;
}

void Mesh::Set(MeshData newData) {
  static std::atomic<uint32_t> versions = 0;
  version = ++versions;
  data = std::move(newData);
  path.clear();
  bounds = data.GetBounds();
  changed = true;
}

void Mesh::Bind() const {
  const bool first = !array;
  if (first) {
    glGenVertexArrays(1, &array);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &indices);
  }
  glBindVertexArray(array);
  if (changed) {
    Read();
    const GLenum use = first ? GL_STATIC_DRAW : GL_STREAM_DRAW;  // what has changed once may change every frame
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBufferData(GL_ARRAY_BUFFER, long(data.vertices.size() * sizeof(Vertex)), data.vertices.data(), use);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, long(data.indices.size() * sizeof(uint32_t)), data.indices.data(), use);
    changed = false;
    if (!path.empty()) {  // Data() reads them again
      data.vertices = std::vector<Vertex>();
      data.indices = std::vector<uint32_t>();
    }
  }
  if (!first) return;
  // The locations match the inputs in content/shaders/common.glsl.
  const auto attribute = [](unsigned location, int count, GLenum type, bool normalised, size_t stride, size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, normalised, int(stride), reinterpret_cast<const void*>(offset));
  };
  attribute(0, 3, GL_FLOAT, false, sizeof(Vertex), offsetof(Vertex, position));
  attribute(1, 4, GL_SHORT, true, sizeof(Vertex), offsetof(Vertex, normal));
  attribute(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), offsetof(Vertex, colour));
  attribute(3, 4, GL_UNSIGNED_BYTE, false, sizeof(Vertex), offsetof(Vertex, data));
  attribute(4, 2, GL_FLOAT, false, sizeof(Vertex), offsetof(Vertex, uv));
  glBindBuffer(GL_ARRAY_BUFFER, InstanceBuffer());
  static_assert(sizeof(DrawInstance) == 5 * sizeof(vec4));
  for (unsigned i = 0; i < 5; ++i) {
    attribute(5 + i, 4, GL_FLOAT, false, sizeof(DrawInstance), i * sizeof(vec4));
    glVertexAttribDivisor(5 + i, 1);
  }
}

DrawInstance DrawInstance::From(const mat4& world, vec4 values0, vec4 values1) {
  const mat4 rows = glm::transpose(world);
  return {rows[0], rows[1], rows[2], values0, values1};
}

void SendInstances(const std::vector<DrawInstance>& instances) {
  glBindBuffer(GL_ARRAY_BUFFER, InstanceBuffer());
  glBufferData(GL_ARRAY_BUFFER, long(instances.size() * sizeof(DrawInstance)), instances.data(), GL_STREAM_DRAW);
}

}  // namespace engine
