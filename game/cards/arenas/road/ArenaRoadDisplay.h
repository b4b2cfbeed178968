#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

class MiniArenaRoadReward;

// The part of the menu that opens the trophy road. Shows the player's arena, the progress towards the next one, and the
// next reward.
class ArenaRoadDisplay : public Component {
 public:
  Ref<Text> arenaName, arenaNumber, trophyCount, winsToReward;
  Ref<Image> arenaPicture;
  Ref<Image> progressBar, nextRewardProgressBar;
  Ref<MiniArenaRoadReward> nextReward;
  Ref<Rect> nextRewardBarRT, nextRewardRT;  // the reward moves along the bar
  Ref<SceneObject> unclaimedCountContainer;
  Ref<Image> baseButtonImage;
  Tint highArenaBaseButtonSprite, normalBaseButtonSprite;  // from `maxTrophiesKept` trophies on, and below
  bool afterMatch = false;  // on the result screen, which also shows the trophies of the match

  void UpdateDisplay();
  static void DisplayProgress(Image& bar, int trophies, int currentTrophyThreshold, int nextTrophyThreshold);
  void OnArenaDisplayClick();
  virtual void FingerPoint(bool) {}  // not called so far

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(ArenaRoadDisplay, Component, arenaName, arenaNumber, trophyCount, winsToReward, arenaPicture, progressBar,
          nextRewardProgressBar, nextReward, nextRewardBarRT, nextRewardRT, unclaimedCountContainer, baseButtonImage,
          highArenaBaseButtonSprite, normalBaseButtonSprite, afterMatch, OnArenaDisplayClick)

 private:
  // The thresholds are the ends of the bar, in trophies.
  void ShowTrophies(int trophies, int currentThreshold, int nextThreshold);
  void ShowReward(int trophies, int currentThreshold, int nextThreshold, int trophiesPerWin);
  Tween rising;  // animation of the bar after a win
};
