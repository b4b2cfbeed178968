#pragma once
#include "engine/draw/Camera.h"
#include "game/Game.h"

// Draws all other cameras on top of the camera on this object, except for those that draw into a texture.
// Not used so far.
class CameraStacker : public Component {
 public:
  void RebuildStack();
  void OnCreate() override;
  MEMBERS(CameraStacker, Component)

 private:
  Ref<Camera> baseCamera;
};
