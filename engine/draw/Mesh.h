#pragma once
#include <memory>

#include "engine/assets/MeshData.h"

namespace engine {

// Triangles to draw. They reach the graphics side when first drawn. While nothing is drawn, files are left unread until
// somebody asks for what is in them.
class Mesh {
 public:
  std::string path;  // under content/meshes, without ".mesh"; empty when made by code

  explicit Mesh(MeshData data);
  ~Mesh();
  Mesh(const Mesh&) = delete;
  Mesh& operator=(const Mesh&) = delete;
  static std::shared_ptr<Mesh> Load(std::string_view path);  // shared while somebody holds it; throws when absent

  const std::vector<MeshPart>& Parts() const { return Read(), data.parts; }
  const MeshData& Data() const;  // all of it: read again when only the graphics side has it
  const Bounds& GetBounds() const { return Read(), bounds; }
  void Set(MeshData changed);                   // cheap enough to do each frame for small ones
  uint32_t Version() const { return version; }  // of its shape; no two meshes share one

  void Bind() const;  // vertices, triangles, and places for instances
 private:
  void Read() const {
    if (data.parts.empty() && !path.empty()) ReadFile();
  }
  void ReadFile() const;
  mutable MeshData data;
  mutable Bounds bounds;
  uint32_t version = 0;
  mutable unsigned array = 0, vertices = 0, indices = 0;
  mutable bool changed = true;
};

// One copy of a mesh in an instanced call: its transform by rows, and two sets of values for its shader.
struct DrawInstance {
  vec4 row0, row1, row2, values0, values1;
  static DrawInstance From(const mat4& world, vec4 values0 = vec4(0), vec4 values1 = vec4(0));
};

// The instances of the next call, in one buffer that all meshes share.
void SendInstances(const std::vector<DrawInstance>& instances);

}  // namespace engine
