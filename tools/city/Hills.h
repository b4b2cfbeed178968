#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Luck.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Green heights: wooded slopes and a ring of ridges round the city, mounds that keep its districts apart.
class Hills {
 public:
  Hills(const PlanLayout& layout, CityMesh& mesh, Solids& solids) : layout(layout), mesh(mesh), solids(solids) {}
  void Build();

 private:
  void Ridges();
  void Slopes();
  void Mound(const Block& block);
  void Tree(engine::vec3 foot, bool seenFromFar, Luck& luck);
  void Grow(engine::vec3 place, const engine::MeshBuilder& what, bool seenFromFar);
  engine::MeshBuilder Villa(engine::vec3 place, engine::vec2 uphill, Luck& luck);

  const PlanLayout& layout;
  CityMesh& mesh;
  Solids& solids;
};
