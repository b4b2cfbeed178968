#pragma once
#include "game/Game.h"

// Checks what the player can see, so that cars and pedestrians don't appear or disappear in plain view.
struct PlayersView {
  // Whether an object as large as a car can be seen at a position: it is in the picture, and no building hides it.
  // False without a camera.
  static bool CanSee(vec3 position);
  // Whether the player would notice such an object appear or disappear. False far away, and behind the camera.
  static bool WouldNotice(vec3 position);
  static bool IsOnScreen(vec3 position);  // also true behind buildings
};
