#pragma once
#include "engine/base/Json.h"
#include "tools/city/CityMesh.h"
#include "tools/city/Solids.h"

// Turns what has been built into scene objects, and saves their meshes. Colliders are numbered across the whole city,
// so that each name is unique.
class Objects {
 public:
  explicit Objects(std::filesystem::path out) : out(std::move(out)) {}

  engine::Json Ground(const Solids& solids, const std::string& mesh);  // one object per piece
  engine::Json Boxes(const Solids& solids);
  engine::Json Squares(const CityMesh& city);
  engine::Json Decoration(const CityMesh& city);
  engine::Json Backdrop(const CityMesh& city);
  // A child of the object at `path`, which is replaced as a whole by the simpler mesh `far` in the distance.
  engine::Json Cluster(const std::string& path, const std::string& name, const engine::MeshBuilder& near,
                       const engine::MeshBuilder& far) const;
  // Saves a mesh, and returns the detail level of a MeshRenderer that shows it between two distances, in metres.
  engine::Json Level(const std::string& name, const engine::MeshData& mesh, float from = 0, float until = 1100) const;

  static engine::Json Numbers(engine::vec3 v);
  static engine::Json MeshObject(const std::string& name, const engine::Json& levels);

 private:
  void AddSquares(const CityMesh::Squares& squares, const std::string& kind, const float* distances, float cell,
                  engine::Json& objects) const;
  std::filesystem::path out;
  std::map<std::string, int> numbers;             // the last one used for each stem
  mutable std::map<std::string, size_t> written;  // checksums of the saved meshes, by name
};
