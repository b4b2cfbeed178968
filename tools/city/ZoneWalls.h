#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Keeps a land closed: a hoarding from house front to house front across each street that leads there, and along open
// ground at its borders.
class ZoneWalls {
 public:
  ZoneWalls(const PlanLayout& layout, const SignAtlas& signs, Solids& solids)
      : layout(layout), signs(signs), solids(solids) {}
  // One mesh for each stretch; their boxes go to the solids.
  std::vector<engine::MeshData> Build(const ZoneWall& wall);

 private:
  struct Stretch {
    engine::vec2 from, to;
  };
  std::vector<Stretch> Stretches(const std::string& area) const;
  std::optional<Stretch> Across(const StreetPiece& street, bool atItsEnd, const std::string& area) const;
  void AddOpenGround(const Block& block, const std::string& area, std::vector<Stretch>& stretches) const;
  engine::MeshData Hoarding(const Stretch& stretch);

  const PlanLayout& layout;
  const SignAtlas& signs;
  Solids& solids;
};
