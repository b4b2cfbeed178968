#pragma once
#include <set>

#include "engine/interface/Text.h"
#include "game/Game.h"

class SimpleRewardProgressBar;

// Invites people to the game, and pays for those who came: a legendary chest for each friend who joined through the
// player's link and has played a while.
class FriendShareButtons : public Component {
 public:
  static constexpr int trophiesToCount = 500;  // txtFreeLegendaryMsg in tools/cards/data/texts.tsv names them, too

  Ref<Text> pendingReferralClaims, totalReferrals;
  Ref<SceneObject> claimable;  // shown while something is ready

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
