#pragma once
#include "game/cards/friends/SocialPageController.h"
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/season/rewards/SimpleRewardPrefab.h"

// Rewards the player for inviting friends: each time that `minimumReferrals` of them have joined, one reward can be
// claimed.
class ReferralController : public Component {
 public:
  Ref<SocialPageController> socialPageController;
  Ref<SimpleRewardProgressBar> simpleProgressBar;
  Ref<SceneObject> claimReferralButton;
  ReferralRewardInfo referralReward;

  static int ReferredFriends();
  static void SetReferredFriends(int count);
  static inline Event<> OnReferredFriendsChanged;

  void EmailReferral();
  void TextReferral();
  void ShareReferral();
  void ClaimReferralReward();
  void UpdateReferralProgress();

  void OnEnable() override;
  void OnStart() override { UpdateReferralProgress(); }
  MEMBERS(ReferralController, Component, socialPageController, simpleProgressBar, claimReferralButton, referralReward,
          EmailReferral, TextReferral, ShareReferral, ClaimReferralReward)
};
