#pragma once
#include "game/Game.h"

namespace engine {
class Camera;
}

// Turns with the camera of the player's car, so that it is always seen from the front. With a Group beside it, it fades
// away as the camera comes close, and stays whole at the side of the picture.
class FaceCamera : public Component {
 public:
  float shrinksUntil = INFINITY;  // metres from the camera; farther away it looks as large as there

  void OnStart() override { usualScale = transform->Scale(); }
  void OnLateUpdate() override;
  void OnSeen(bool nowSeen) override { seen = nowSeen; }
  MEMBERS(FaceCamera, Component, shrinksUntil)

 private:
  bool KeepInPicture(const Camera& eye);  // false while its car is outside
  vec3 usualScale{1};
  double signalRead = 0;  // when "Let's Go" no longer covers it
  bool seen = true;       // what nobody sees need not turn
};
