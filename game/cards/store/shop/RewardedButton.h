#pragma once
#include "game/Game.h"

// Gives some coins for watching an ad. Not used so far.
class RewardedButton : public Component {
 public:
  Ref<SceneObject> rewardedButton;
  bool shouldReward = false;

  void OnRewardedVideoClickedEvent(const std::string& adUnitId);
  void OnRewardedVideoFailedToPlayEvent(const std::string& adUnitId, const std::string& errorMsg);
  void OnRewardedVideoReceivedRewardEvent(const std::string& adUnitId, const std::string& label, float amount);
  void OnRewardedVideoClosedEvent(const std::string& adUnitId);
  void OnRewardedVideoLeavingApplicationEvent(const std::string& adUnitId);
  // "w2e" means "watch to earn".
  void w2eSuccess();
  void w2eFailed() { Log("w2e failed"); }

  void OnStart() override { ShowPart(rewardedButton, false); }
  MEMBERS(RewardedButton, Component, rewardedButton)
};
