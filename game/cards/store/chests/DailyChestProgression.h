#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows whether one of today's chests has been opened.
class DailyChestProgressItem : public Component {
 public:
  Ref<SceneObject> unclaimedVisuals, claimedVisuals;
  void SetClaimed(bool claimed);
  MEMBERS(DailyChestProgressItem, Component, unclaimedVisuals, claimedVisuals)
};

// Shown instead of the chest slots if chests open automatically: how many of today's openings are used, and when the
// next day begins.
class DailyChestProgression : public Component {
 public:
  Ref<DailyChestProgressItem> rewardPrefab;
  Ref<Text> timerText;
  Ref<SceneObject> timerContainer;

  void UpdateVisuals();
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(DailyChestProgression, Component, rewardPrefab, timerText, timerContainer)

 private:
  std::vector<Ref<DailyChestProgressItem>> items;
};
