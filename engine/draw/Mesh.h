#pragma once
#include <memory>

#include "engine/assets/MeshData.h"

namespace engine {

// A triangle mesh. It is uploaded to the GPU when first drawn. In headless mode, files are only read when needed.
class Mesh {
 public:
  std::string path;  // under content/meshes, without ".mesh"; empty if created by code

  explicit Mesh(MeshData data);
  ~Mesh();
  Mesh(const Mesh&) = delete;
  Mesh& operator=(const Mesh&) = delete;
  static std::shared_ptr<Mesh> Load(std::string_view path);  // shared while in use; throws if it doesn't exist

  const std::vector<MeshPart>& Parts() const { return Read(), data.parts; }
  const MeshData& Data() const;  // reads the file again if only the GPU still has the data
  const Bounds& GetBounds() const { return Read(), bounds; }
  void Set(MeshData newData);                   // fast enough for every frame if the mesh is small
  uint32_t Version() const { return version; }  // changes with the shape; no two meshes have the same

  void Bind() const;  // binds the vertices, indices and instance attributes
 private:
  void Read() const {  // only if that hasn't been done yet
    if (data.parts.empty() && !path.empty()) ReadFile();
  }
  void ReadFile() const;
  mutable MeshData data;  // for files, only the parts are kept after the upload
  mutable Bounds bounds;
  uint32_t version = 0;
  mutable unsigned array = 0, vertices = 0, indices = 0;  // names of OpenGL objects
  mutable bool changed = true;                            // since the last upload
};

// One instance of a mesh in a draw call: the rows of its transform, and two sets of values for the shader.
struct DrawInstance {
  vec4 row0, row1, row2, values0, values1;
  static DrawInstance From(const mat4& world, vec4 values0 = vec4(0), vec4 values1 = vec4(0));
};

// Uploads the instances for the next draw call, to a buffer that all meshes share.
void SendInstances(const std::vector<DrawInstance>& instances);

}  // namespace engine
