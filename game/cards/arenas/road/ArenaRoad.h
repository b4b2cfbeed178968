#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/ui/scrolling/ScrollRectOccludeCanvasGroups.h"

class ArenaRoadSection;
class ArenaRoadSectionReward;
class ArenaRoadSectionThreshold;

// The window of the trophy road: a column of rewards and arenas that the player reaches by winning trophies, with its
// start at the bottom. Each reward and each arena is one step (ArenaRoadSection). When the window opens, it scrolls to
// the last step that the player has reached. One tap claims all rewards that are ready.
class ArenaRoad : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // index of the reward

  // Set by content
  Ref<ScrollView> scrollRect;
  Ref<ScrollRectOccludeCanvasGroups> scrollRectOcclusion;
  Ref<Rect> arenaContainer;                    // parent of the steps
  Ref<Rect> progressBar, progressBarSlider;    // behind the steps; the slider is the filled part
  Ref<Rect> progressBar2, progressBarSlider2;  // the same for the critical level, see ArenaRoadData.h
  Ref<Text> trophyCount, upgradeCount;
  Ref<ArenaRoadSectionThreshold> thresholdPrefab;  // templates for the steps
  Ref<ArenaRoadSectionReward> rewardPrefab;
  Ref<SceneObject> scrollUpContainer, scrollDownContainer;  // buttons that lead back to the player's last step
  // How far from that step the road has to be scrolled for the buttons to appear, as a fraction of the road.
  float showScrollButtonBuffer = 0.06f;
  // The player's arena and the next one, beside the road
  Ref<Image> arenaPicture, nextArenaPicture;
  Ref<Text> arenaNumber, arenaName, nextArena;

  static ::ArenaRoadData& ArenaRoadData() { return ::ArenaRoadData::Shared(); }
  static int GetNextClaimableRewardIndex();  // −1 = none
  void OnRewardBtnClicked(int rewardIndex);  // claims all rewards that are ready
  ArenaRoadSection* FindReward(int uniqueID) const;

  void UpdateRoad();
  void UpdateSections();
  void UpdateProgressBar();
  void ScrollToHighestRewardLevel();
  ScrollRectOccludeCanvasGroups* ScrollRectOcclusion() const { return scrollRectOcclusion.Get(); }
  ScrollView* ScrollRect() const { return scrollRect.Get(); }

  // How far up the road a bar reaches, from 0 to 1. `level` is the index of the last step that the player has reached.
  // It required `from`, the next step requires `to`, and the player has `value`.
  static float BarFraction(const std::vector<float>& heights, int level, int value, int from, int to);

  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(ArenaRoad, QvWindow, scrollRect, scrollRectOcclusion, arenaContainer, progressBar, progressBarSlider,
          progressBar2, progressBarSlider2, trophyCount, upgradeCount, thresholdPrefab, rewardPrefab, scrollUpContainer,
          scrollDownContainer, showScrollButtonBuffer, arenaPicture, nextArenaPicture, arenaNumber, arenaName,
          nextArena, ScrollToHighestRewardLevel)

 private:
  void LayOutRoad();
  Routine BuildSections();
  Routine CloseAfterRewards();
  void NotifyGuides() const;
  void ShowArenas();
  static void GrowBar(Tween& growth, const Ref<Rect>& bar, float fraction);
  Routine ScrollToSection(int index, bool savePos);

  std::vector<Ref<ArenaRoadSection>> sections;  // from the bottom up
  std::vector<float> sectionHeights;
  float savedScrollPos = -1;  // where the road last scrolled to by itself; −1 = not yet
  Tween growth, growth2;      // animations of the two progress bars
  bool building = false, scrolling = false, firstLaunch = true;
};
