#pragma once
#include "game/Game.h"

namespace engine {
class Camera;
}

// Turns an object towards the camera, so that it is always seen from the front: the name signs above cars. Keeps signs
// between the left and right edges of the screen, and fades them out when the camera comes close.
class FaceCamera : public Component {
 public:
  float shrinksUntil = INFINITY;  // metres; beyond this distance it keeps its size on the screen

  void OnStart() override { initialScale = transform->Scale(); }
  void OnLateUpdate() override;
  void OnSeen(bool nowSeen) override { isVisible = nowSeen; }
  MEMBERS(FaceCamera, Component, shrinksUntil)

 private:
  bool KeepOnScreen(const Camera& eye);  // returns false while the sign's position is outside the screen
  vec3 initialScale{1};
  double startTextGoneAt = 0;  // when "Let's Go" no longer covers the sign
  bool isVisible = true;       // a sign that isn't visible doesn't need to turn
};
