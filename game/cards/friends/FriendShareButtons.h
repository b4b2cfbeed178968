#pragma once
#include <set>

#include "engine/interface/Text.h"
#include "game/Game.h"

class SimpleRewardProgressBar;

// Lets the player invite people to the game, and pays a legendary chest for each friend who has named this player as
// their referrer and has played for a while.
class FriendShareButtons : public Component {
 public:
  // The trophies that an invited friend needs. txtFreeLegendaryMsg in tools/cards/data/texts.tsv mentions them, too.
  static constexpr int trophiesToCount = 500;

  Ref<Text> pendingReferralClaims, totalReferrals;
  Ref<SceneObject> claimable;  // shown while there is a reward to claim

  void OnShareClick();
  void OnClaimReferralsClicked();
  void OnSetReferrerClicked();
  static std::string GetDeeplinkFriendInviteString();
  static void CopyLink();  // and shows a message

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(FriendShareButtons, Component, pendingReferralClaims, totalReferrals, claimable, OnShareClick,
          OnClaimReferralsClicked, OnSetReferrerClicked)

 private:
  void CalculateUnclaimedReferrals();
  static void DisplayReferralInfo();
  std::set<std::string> _unclaimedReferrals;  // ids
  double _lastUnclaimedReferralCheckTime = -1;
};
