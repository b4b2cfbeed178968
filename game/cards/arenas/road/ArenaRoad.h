#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/ui/scrolling/ScrollRectOccludeCanvasGroups.h"

class ArenaRoadSection;
class ArenaRoadSectionReward;
class ArenaRoadSectionThreshold;

// The window that shows the road: its lowest step lies at the foot. When it opens it glides to the player's place, and
// one tap takes all that he has reached.
class ArenaRoad : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // the reward's place in the list of rewards

  // What content sets
  Ref<ScrollView> scrollRect;
  Ref<ScrollRectOccludeCanvasGroups> scrollRectOcclusion;
  Ref<Rect> arenaContainer;                    // the steps go there
  Ref<Rect> progressBar, progressBarSlider;    // behind the steps; the second one is the part that is done
  Ref<Rect> progressBar2, progressBarSlider2;  // the same for critical levels
  Ref<Text> trophyCount, upgradeCount;
  Ref<ArenaRoadSectionThreshold> thresholdPrefab;  // templates of the steps
  Ref<ArenaRoadSectionReward> rewardPrefab;
  Ref<SceneObject> scrollUpContainer, scrollDownContainer;  // lead back to the player's place
  float showScrollButtonBuffer = 0.06f;                     // of the road's length
  // The player's arena and the next one, beside the road
  Ref<Image> arenaPicture, nextArenaPicture;
  Ref<Text> arenaNumber, arenaName, nextArena;

  static ::ArenaRoadData& ArenaRoadData() { return ::ArenaRoadData::Shared(); }
  static int GetNextClaimableRewardIndex();  // -1: nothing waits
  void OnRewardBtnClicked(int rewardIndex);  // takes all that waits
  ArenaRoadSection* FindReward(int uniqueID) const;

  void UpdateRoad();
  void UpdateSections();
  void UpdateProgressBar();
  void ScrollToHighestRewardLevel();
  ScrollRectOccludeCanvasGroups* ScrollRectOcclusion() const { return scrollRectOcclusion.Get(); }
  ScrollView* ScrollRect() const { return scrollRect.Get(); }

  // How far up the road a bar reaches, 0 to 1, when `level` is the last step that was reached. That step asked for
  // `from`, the next one asks for `to`, and the player has `value`.
  static float BarShare(const std::vector<float>& heights, int level, int value, int from, int to);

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
  void TellGuides() const;
  void ShowArenas();
  static void GrowBar(Tween& growth, const Ref<Rect>& bar, float share);
  Routine ScrollToSection(int index, bool savePos);

  std::vector<Ref<ArenaRoadSection>> sections;  // from the foot up
  std::vector<float> sectionHeights;
  float savedScrollPos = -1;  // where the road last went by itself
  Tween growth, growth2;      // of the bars
  bool building = false, scrolling = false, firstLaunch = true;
};
