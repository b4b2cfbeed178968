#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// What belongs to no block: the big wheel, the bridge's towers, boats, balloons, and how the city ends.
class Landmarks {
 public:
  Landmarks(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();
  // What is seen from half the city; `far` has fewer faces.
  struct Tall {
    std::string name;
    engine::MeshBuilder near, far;
  };
  std::vector<Tall> tall;

 private:
  void BridgeTowers();
  void Tower(engine::MeshBuilder& mesh, float x, const std::vector<engine::vec3>& deck, bool coarse) const;
  void BigWheel(engine::MeshBuilder& mesh, engine::vec3 place, float radius, engine::vec3 axis, bool coarse) const;
  void Boat(engine::vec3 place, float yaw, float length, engine::vec3 sail);
  void Balloon(engine::MeshBuilder& mesh, engine::vec3 place, float radius, engine::vec3 a, engine::vec3 b,
               bool coarse) const;
  void Border(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, Luck& luck);
  void Hedge(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, Luck& luck);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
