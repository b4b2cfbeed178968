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
  // Where a closed street begins, for those who come along it.
  struct Gate {
    engine::vec2 middle, towards;  // the second: where they come from
    float half;                    // metres of carriageway on each side
  };
  std::vector<Gate> gates;  // of the walls that were built

  static constexpr float portalBefore = 0.9f;  // metres from the gate, towards those who come
  static constexpr float portalDepth = 0.7f;   // metres, also of the box that makes it solid

  // One mesh for each stretch; their boxes go to the solids.
  std::vector<engine::MeshData> Build(const ZoneWall& wall);
  engine::MeshData Portal(const Gate& gate, int zone);  // seen from far away, with the number of the zone behind it

 private:
  struct Stretch {
    engine::vec2 from, to;
  };
  bool Divides(const ZoneWall& wall, engine::vec2 a, engine::vec2 b) const;
  std::vector<Stretch> Stretches(const ZoneWall& wall);
  std::optional<Stretch> Across(const StreetPiece& street, bool atItsEnd, const ZoneWall& wall);
  void AddOpenGround(const Block& block, const ZoneWall& wall, std::vector<Stretch>& stretches) const;
  engine::MeshData Hoarding(const Stretch& stretch);

  const PlanLayout& layout;
  const SignAtlas& signs;
  Solids& solids;
};
