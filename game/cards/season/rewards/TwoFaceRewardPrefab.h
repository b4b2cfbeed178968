#pragma once
#include "game/cards/season/rewards/BaseRewardPrefab.h"

// A reward whose button looks different while it can be claimed.
class TwoFaceRewardPrefab : public BaseRewardPrefab {
 public:
  Tint normalButtonSprite{Colour{1, 1, 1, 1}}, claimableButtonSprite{Colour{1, 1, 1, 1}};  // of `buttonImage`
  Ref<Image> buttonImage;
  Ref<Group> aheadGroup;  // faded until the reward is reached

  void RedeemButtonClick() override;
  bool IsLocked() const override { return false; }
  MEMBERS(TwoFaceRewardPrefab, BaseRewardPrefab, normalButtonSprite, claimableButtonSprite, buttonImage, aheadGroup)

 protected:
  void UpdateButtonLook();
};
