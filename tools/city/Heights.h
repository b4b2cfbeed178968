#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// A block that rises to the streets that climb through it: meadows, trees and rocks between their bends.
class Heights {
 public:
  Heights(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build(const Block& block);

 private:
  struct Known {  // a place whose height the ground must reach
    engine::vec2 place;
    float height, clear;  // metres from the place that belong to a street
  };
  struct Net {  // corners of square cells
    engine::ivec2 cells;
    std::vector<engine::vec3> points;
    engine::vec3 At(int i, int j) const { return points[size_t(j * (cells.x + 1) + i)]; }
  };
  void Gather(const Block& block);
  Net Cast(engine::vec2 low, engine::vec2 high, float cell) const;
  void Draw(const Net& net, Detail detail, Luck& luck);
  void MakeSolid(const Net& net);
  float HeightAt(engine::vec2 place, float cell) const;  // of a corner, so that no cell covers a street
  float FromStreet(engine::vec2 place) const;            // metres from the nearest pavement
  void Grow(engine::vec2 low, engine::vec2 high, Luck& luck);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  std::vector<Known> known;  // of the block that is being built
};
