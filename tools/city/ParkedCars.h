#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Luck.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Cars at the kerbs of streets, clear of every race course. Near by the models that also race are drawn; the plain ones
// inside them are what is seen from afar, and what throws the shadow.
class ParkedCars {
 public:
  struct Stand {
    std::string body;
    engine::vec3 place, paint;
    float angle;
  };
  std::vector<Stand> stands;

  ParkedCars(const PlanLayout& layout, CityMesh& mesh, Solids& solids) : layout(layout), mesh(mesh), solids(solids) {}
  void Build();

 private:
  void Along(engine::vec2 from, engine::vec2 to, engine::vec2 kerbside);
  bool Free(engine::vec2 place) const;
  void Car(engine::vec3 place, engine::vec2 ahead);

  const PlanLayout& layout;
  CityMesh& mesh;
  Solids& solids;
  Luck luck{88};
};
