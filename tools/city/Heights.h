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
  void Gather(const Block& block);
  float HeightAt(engine::vec2 place) const;
  float FromStreet(engine::vec2 place) const;  // metres from the nearest pavement
  void Grow(engine::vec2 low, engine::vec2 high, Luck& luck);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  std::vector<Known> known;  // of the block that is being built
};
