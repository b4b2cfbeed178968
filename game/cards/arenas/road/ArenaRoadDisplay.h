#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

class MiniArenaRoadReward;

// The menu's way into the road: the player's arena, how far the next one is, and the next reward.
class ArenaRoadDisplay : public Component {
 public:
  Ref<Text> arenaName, arenaNumber, trophyCount, winsToReward;
  Ref<Image> arenaPicture;
  Ref<Image> progressBar, nextRewardProgressBar;
  Ref<MiniArenaRoadReward> nextReward;
  Ref<Rect> nextRewardBarRT, nextRewardRT;  // the reward moves along the bar
  Ref<SceneObject> unclaimedCountContainer;
  Ref<Image> baseButtonImage;
  Tint highArenaBaseButtonSprite, normalBaseButtonSprite;  // from `mostTrophiesKept` on, and below
  bool afterMatch = false;                                 // in the result, where the match's trophies stand beside it

  void UpdateDisplay();
  static void DisplayProgress(Image& bar, int trophies, int currentTrophyThreshold, int nextTrophyThreshold);
  void OnArenaDisplayClick();
  virtual void FingerPoint(bool) {}  // the menu's guide points here

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(ArenaRoadDisplay, Component, arenaName, arenaNumber, trophyCount, winsToReward, arenaPicture, progressBar,
          nextRewardProgressBar, nextReward, nextRewardBarRT, nextRewardRT, unclaimedCountContainer, baseButtonImage,
          highArenaBaseButtonSprite, normalBaseButtonSprite, afterMatch, OnArenaDisplayClick)

 private:
  Tween rising;  // of the bar, after a win
};
