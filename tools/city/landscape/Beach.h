#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"

// Builds the beach north of the last street: a promenade, sand down to the water, and visitors.
class Beach {
 public:
  Beach(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();

 private:
  // These build a stretch of the beach from `x0` to `x1`. The promenade reaches from `z0` to `z1`, where the sand
  // begins.
  void Stretch(float x0, float x1, SeededRandom& rng);
  void Sand(float x0, float x1, float z1);
  void Visitors(float x0, float x1, float z0, float z1, SeededRandom& rng);
  void Furnish(float x0, float x1, float z0, float z1, SeededRandom& rng);
  bool Free(float x, float z) const;
  engine::vec3 OnSand(float x, float z) const;
  void Promenade(float x0, float x1, float z0, float z1);
  void Hut(engine::vec3 position, engine::vec3 colour);
  void Volleyball(engine::vec3 position, SeededRandom& rng);
  void Surfboards(engine::vec3 position, SeededRandom& rng);
  void Kiosk(engine::vec3 position, SeededRandom& rng);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
