#pragma once
#include "game/Game.h"

namespace Qv::City {

// For testers: teleports the player's car. The constants are five positions by the sea.
struct RiziRodTeleport {
  static constexpr vec3 ArtDecoStripPosition{24, 85.65f, 1022}, BayfrontBoulevardPosition{310, 85.65f, 1054},
      CausewayCrestPosition{232, 89.45f, 1154}, WestJoinPosition{-30.1f, 85.55f, 904},
      EastJoinPosition{421.4f, 85.55f, 902};
  static bool TeleportActiveVehicle(vec3 position, float yawDegrees);
};

}  // namespace Qv::City
