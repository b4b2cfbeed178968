#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Builds the walls that close an area of the city until the player has unlocked it: a hoarding across each street that
// leads there, from house front to house front, and along open ground at its border.
class ZoneWalls {
 public:
  ZoneWalls(const PlanLayout& layout, const SignAtlas& signs, Solids& solids)
      : layout(layout), signs(signs), solids(solids) {}
  // Where a closed street begins.
  struct Gate {
    engine::vec2 middle, towards;  // `towards`: the direction from which players arrive
    float half;                    // metres of carriageway on each side
  };
  std::vector<Gate> gates;  // of the walls that were built

  static constexpr float portalDistance = 0.9f;  // metres from the gate to the portal, towards arriving players
  static constexpr float portalDepth = 0.7f;     // metres; also that of its collider

  // Returns one mesh for each stretch, and adds the colliders to the solids.
  std::vector<engine::MeshData> Build(const ZoneWall& wall);
  engine::MeshData Portal(const Gate& gate, int zone);  // visible from far away, with the number of the zone behind it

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
