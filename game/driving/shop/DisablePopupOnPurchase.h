#pragma once
#include "engine/motion/Animator.h"
#include "game/shared/shop/Purchaser.h"

// Not used so far.

// Closes its popup after any purchase.
class DisablePopupOnPurchase : public Component {
 public:
  Ref<Animator> popupAnimator;  // none: the object is switched off
  std::string animatorDisableStateName;

  void OnEnable() override {
    if (Purchaser::instance) Hear(Purchaser::instance->onItemPurchased, &DisablePopupOnPurchase::OnItemPurchased);
  }
  MEMBERS(DisablePopupOnPurchase, Component, popupAnimator, animatorDisableStateName)

 private:
  void OnItemPurchased() {
    if (popupAnimator)
      popupAnimator->Play(animatorDisableStateName);
    else
      object->SetActive(false);
  }
};
