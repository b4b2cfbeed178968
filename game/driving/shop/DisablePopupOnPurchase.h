#pragma once
#include "engine/motion/Animator.h"
#include "game/shared/shop/Purchaser.h"

// Closes its popup after any purchase. Not used so far.
class DisablePopupOnPurchase : public Component {
 public:
  Ref<Animator> popupAnimator;  // if missing, the object is deactivated
  std::string animatorDisableStateName;

  void OnEnable() override {
    if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &DisablePopupOnPurchase::OnItemPurchased);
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
