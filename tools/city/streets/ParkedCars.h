#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Plan.h"
#include "tools/city/SeededRandom.h"
#include "tools/city/Solids.h"

// Places parked cars along the kerbs. On race courses, they keep away from the middle of the road. Up close, the game
// shows the same models as in races. The simple models that are built here are hidden inside those. They are visible
// from far away, and cast the shadows.
class ParkedCars {
 public:
  struct ParkedCar {
    std::string body;
    engine::vec3 position, paint;
    float angle;  // degrees
  };
  std::vector<ParkedCar> parkedCars;

  ParkedCars(const PlanLayout& layout, CityMesh& mesh, Solids& solids) : layout(layout), mesh(mesh), solids(solids) {}
  void Build();

 private:
  void Along(engine::vec2 from, engine::vec2 to, engine::vec2 kerbside);
  bool Free(engine::vec2 position) const;
  void Car(engine::vec3 position, engine::vec2 ahead);

  const PlanLayout& layout;
  CityMesh& mesh;
  Solids& solids;
  SeededRandom rng{88};
};
