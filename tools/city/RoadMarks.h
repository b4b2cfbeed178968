#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Luck.h"
#include "tools/city/Plan.h"

// What lies on the asphalt besides its lines: arrows before crossings, covers, patches.
class RoadMarks {
 public:
  RoadMarks(const PlanLayout& layout, CityMesh& mesh) : layout(layout), mesh(mesh) {}
  void Build();

 private:
  struct Ways {  // that can be taken from a lane
    bool left, ahead, right;
  };
  void Arrows(const StreetPiece& piece, engine::vec3 ahead);
  void Arrow(engine::vec3 foot, engine::vec3 ahead, const Ways& ways);
  void Cover(engine::vec3 place);
  void Patch(engine::vec3 place, engine::vec3 half);
  engine::MeshBuilder& Paint(engine::vec3 place, uint32_t colour);

  const PlanLayout& layout;
  CityMesh& mesh;
  Luck luck{12};
};
