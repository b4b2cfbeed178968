#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Builds the harbour: quays with ships in the north-east of the city, and the port in the bay, with streets between
// containers.
class Harbour {
 public:
  Harbour(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();

 private:
  void Quay(engine::vec2 from, engine::vec2 to, engine::vec2 outwards);
  void Railing(engine::vec3 from, engine::vec3 to);
  void Fence(engine::vec3 from, engine::vec3 to);
  void Yard(const Block& block);
  void Containers(engine::vec3 low, bool alongX, int count, SeededRandom& rng);
  void Crane(engine::vec3 position, engine::vec3 overWater);
  void Ship(engine::vec3 position, engine::vec3 ahead, uint32_t paint, SeededRandom& rng);
  void Ferry(engine::vec3 position, engine::vec3 ahead);
  void Yacht(engine::vec3 position, engine::vec3 ahead, SeededRandom& rng);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
