#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Builds what belongs to no block: the big wheel, the towers of the bridge, boats, balloons, and the edge of the city.
class Landmarks {
 public:
  Landmarks(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();
  // Something that is visible from half the city. `far` is a simpler mesh.
  struct Landmark {
    std::string name;
    engine::MeshBuilder near, far;
  };
  std::vector<Landmark> built;

 private:
  void BridgeTowers();
  void Tower(engine::MeshBuilder& mesh, float x, const std::vector<engine::vec3>& deck, bool coarse) const;
  void BigWheel(engine::MeshBuilder& mesh, engine::vec3 position, float radius, engine::vec3 axis, bool coarse) const;
  void Boat(engine::vec3 position, float yaw, float length, engine::vec3 sail);
  void Balloon(engine::MeshBuilder& mesh, engine::vec3 position, float radius, engine::vec3 a, engine::vec3 b,
               bool coarse) const;
  void Border(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, SeededRandom& rng);
  void Hedge(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, SeededRandom& rng);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
