#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// The chest that playing together fills: points pay for it, and after an opening it rests for some hours.
class GoalChest : public Component {
 public:
  Ref<Text> progressText, goalChestText;  // the points; its name, or when it is there again
  Ref<Image> progressBar, chestImage;
  Ref<SceneObject> progressCompleteImage;
  Ref<Button> button;

  void ClickChest();
  static int RedeemableChests();  // that the points pay for
  // All at once with `skipChestOpen`, else one.
  static void RedeemAllGoalChests(bool skipChestOpen);
  static int64_t LastChestOpen();            // ticks; 0: never
  static std::string TimeText(int seconds);  // until it can be opened again

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(GoalChest, Component, progressText, goalChestText, progressBar, chestImage, progressCompleteImage, button,
          ClickChest)

 private:
  void UpdateGoalDisplay(int newAmount);
  void IsChestReady();  // shows whether it is
};
