#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Builds hilly blocks: the ground rises to the streets that climb through them, with meadows, trees and rocks in
// between.
class Heights {
 public:
  Heights(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build(const Block& block);

 private:
  struct KnownHeight {  // a position for which the height of the ground is given
    engine::vec2 position;
    float height;  // metres above CityPlan::ground
    float clear;   // metres around the position that belong to a street; 0 at the edge of the block
  };
  struct Grid {  // positions of the corners of square cells
    engine::ivec2 cells;
    std::vector<engine::vec3> points;
    engine::vec3 At(int i, int j) const { return points[j * (cells.x + 1) + i]; }
  };
  void CollectHeights(const Block& block);
  Grid MakeGrid(engine::vec2 low, engine::vec2 high, float cell) const;
  void Draw(const Grid& grid, Detail detail, SeededRandom& rng);
  void MakeSolid(const Grid& grid);
  // The height of the ground at a corner of cells of this size. Near a street it is so low that no cell covers the
  // street.
  float HeightAt(engine::vec2 position, float cell) const;
  float DistanceToStreet(engine::vec2 position) const;  // metres to the nearest pavement; negative on a street
  void AddPlants(engine::vec2 low, engine::vec2 high, SeededRandom& rng);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  std::vector<KnownHeight> known;  // of the current block
};
