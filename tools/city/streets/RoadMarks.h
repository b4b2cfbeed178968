#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Plan.h"
#include "tools/city/SeededRandom.h"

// Adds what is on the asphalt besides its lines: arrows before junctions, manhole covers, and patches.
class RoadMarks {
 public:
  RoadMarks(const PlanLayout& layout, CityMesh& mesh) : layout(layout), mesh(mesh) {}
  void Build();

 private:
  struct Directions {  // the directions that a lane leads to
    bool left, ahead, right;
  };
  void Arrows(const StreetPiece& piece, engine::vec3 ahead);
  void Arrow(engine::vec3 foot, engine::vec3 ahead, const Directions& directions);
  void Cover(engine::vec3 position);
  void Patch(engine::vec3 position, engine::vec3 half);
  engine::MeshBuilder& Paint(engine::vec3 position, uint32_t colour);

  const PlanLayout& layout;
  CityMesh& mesh;
  SeededRandom rng{12};
};
