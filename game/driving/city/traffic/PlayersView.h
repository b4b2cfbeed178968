#pragma once
#include "game/Game.h"

// What the player sees, so that nothing appears or disappears before his eyes.
struct PlayersView {
  // Whether something as large as a car can be seen at a place: in the picture, and no house in front of it. False
  // without a camera.
  static bool Sees(vec3 place);
  // Whether he would notice it appear or disappear: not from afar, nor right behind him.
  static bool Notices(vec3 place);
  static bool InPicture(vec3 place);  // also behind houses
};
