#pragma once
#include "engine/draw/Camera.h"
#include "game/Game.h"

// Not used so far.

// Draws what all other cameras of the loaded scenes see over the picture of the one beside it.
class CameraStacker : public Component {
 public:
  void RebuildStack();
  void OnCreate() override;
  MEMBERS(CameraStacker, Component)

 private:
  Ref<Camera> baseCamera;
};
