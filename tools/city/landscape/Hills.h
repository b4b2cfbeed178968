#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Plan.h"
#include "tools/city/SeededRandom.h"
#include "tools/city/Solids.h"

// Builds wooded slopes and a ring of ridges around the city, and hills that separate its districts.
class Hills {
 public:
  Hills(const PlanLayout& layout, CityMesh& mesh, Solids& solids) : layout(layout), mesh(mesh), solids(solids) {}
  void Build();

 private:
  void Ridges();
  void Slopes();
  void Mound(const Block& block);
  void Tree(engine::vec3 foot, bool seenFromFar, SeededRandom& rng);
  void AddMesh(engine::vec3 position, const engine::MeshBuilder& what, bool seenFromFar);
  engine::MeshBuilder Villa(engine::vec3 position, engine::vec2 outwards, SeededRandom& rng);

  const PlanLayout& layout;
  CityMesh& mesh;
  Solids& solids;
};
