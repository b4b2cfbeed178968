#pragma once
#include "engine/draw/Camera.h"
#include "game/Game.h"

// Not used so far.

// Draws the pictures of all other cameras in the loaded scenes on top of the camera on this object.
class CameraStacker : public Component {
 public:
  void RebuildStack();
  void OnCreate() override;
  MEMBERS(CameraStacker, Component)

 private:
  Ref<Camera> baseCamera;
};
