#pragma once
#include "game/Game.h"

// What the player has before his eyes, so that nothing comes or goes there.
struct PlayersView {
  // Whether something as large as a car can be seen at a place: in the picture, and no house before it. Nobody sees
  // anything without a camera.
  static bool Sees(vec3 place);
  // Whether he would notice it come or go: not from afar, nor right behind him.
  static bool Notices(vec3 place);
  static bool InPicture(vec3 place);  // houses count for nothing
};
