#pragma once
#include "engine/motion/Animator.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"

// Moves a touch control while a finger holds it: its animator knows "Pressed".
class HudAnimationController : public Component {
 public:
  Ref<Animator> buttonAnimator;
  Ref<VKX_UIController> uiController;

  void Pressing(bool pressed);
  void OnCreate() override;
  MEMBERS(HudAnimationController, Component, uiController)
};
