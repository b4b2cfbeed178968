#pragma once
#include "engine/base/Json.h"
#include "tools/city/CityMesh.h"
#include "tools/city/Solids.h"

// Turns what has been built into scene objects, and writes the meshes that they show. Solid things are numbered through
// the whole city: no name comes twice.
class Objects {
 public:
  explicit Objects(std::filesystem::path out) : out(std::move(out)) {}
  // Fails if no collection has a material of the city: the game would stutter where it is first seen.
  static void CheckShaders(const engine::Json& collections);

  engine::Json Ground(const Solids& solids, const std::string& mesh);  // one object for each piece
  engine::Json Boxes(const Solids& solids);
  engine::Json Squares(const CityMesh& city);
  engine::Json Decoration(const CityMesh& city);
  engine::Json Backdrop(const CityMesh& city);
  // Below the object at that path: a coarse form takes the place of the whole thing when it is far away.
  engine::Json Cluster(const std::string& path, const std::string& name, const engine::MeshBuilder& near,
                       const engine::MeshBuilder& far) const;
  // A detail level of a MeshRenderer, seen between two distances.
  engine::Json Level(const std::string& name, const engine::MeshData& mesh, float from = 0, float until = sight) const;

  static constexpr float sight = 1100;  // metres
  static engine::Json Numbers(engine::vec3 v);
  static engine::Json Shown(const std::string& name, const engine::Json& levels);

 private:
  void AddSquares(const CityMesh::Squares& squares, const std::string& kind, const float* distances, float cell,
                  engine::Json& objects) const;
  std::filesystem::path out;
  std::map<std::string, int> numbers;             // the last one of each stem
  mutable std::map<std::string, size_t> written;  // a checksum of each level's mesh, by its name
};
