#include "game/driving/screens/hud/controls/HudAnimationController.h"

REGISTER(HudAnimationController)

void HudAnimationController::OnCreate() {
  buttonAnimator = Get<Animator>();
  if (!uiController) uiController = Get<VKX_UIController>();
  if (uiController) uiController->isPressed.Add(this, &HudAnimationController::Pressing);
}

void HudAnimationController::Pressing(bool pressed) {
  if (buttonAnimator) buttonAnimator->SetFlag("Pressed", pressed);
}
