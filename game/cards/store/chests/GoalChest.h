#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// The chest that co-op matches fill: their points pay for it, and each opening starts a cooldown of some hours.
class GoalChest : public Component {
 public:
  Ref<Text> progressText, goalChestText;  // goalChestText: the name of the chest, or the remaining cooldown
  Ref<Image> progressBar, chestImage;
  Ref<SceneObject> progressCompleteImage;
  Ref<Button> button;

  void ClickChest();
  static int RedeemableChests();  // how many chests the player's points pay for
  // Opens all of them if `skipChestOpen` is set, otherwise one.
  static void RedeemAllGoalChests(bool skipChestOpen);
  static int64_t LastChestOpen();            // ticks; 0: never
  static std::string TimeText(int seconds);  // the remaining cooldown

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(GoalChest, Component, progressText, goalChestText, progressBar, chestImage, progressCompleteImage, button,
          ClickChest)

 private:
  void UpdateGoalDisplay(int newAmount);
  void IsChestReady();  // updates the display, and saves whether the chest is cooling down
};
