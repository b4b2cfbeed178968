#pragma once
#include "engine/motion/Animator.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"

// Animates a touch control while it is pressed, by the flag "Pressed" of its animator.
class HudAnimationController : public Component {
 public:
  Ref<Animator> buttonAnimator;
  Ref<VKX_UIController> uiController;

  void Pressing(bool pressed);
  void OnCreate() override;
  MEMBERS(HudAnimationController, Component, uiController)
};
