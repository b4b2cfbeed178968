#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// What there is one of: the big wheel, the bridge's towers, boats, balloons, and how the city ends.
class Landmarks {
 public:
  Landmarks(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();

 private:
  void BridgeTowers();
  void BigWheel(engine::vec3 place, float radius, engine::vec3 axis);
  void Boat(engine::vec3 place, float yaw, float length, engine::vec3 sail);
  void Balloon(engine::vec3 place, float radius, engine::vec3 a, engine::vec3 b);
  void Border(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, Luck& luck);
  void Hedge(engine::vec2 from, engine::vec2 to, engine::vec2 outwards, Luck& luck);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
