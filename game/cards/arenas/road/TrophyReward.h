#pragma once
#include "engine/interface/Slider.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class TrophyRewardPrefab;

// The rewards for trophies and the arenas between them, side by side, with a bar that shows how far the player has
// come. No menu shows this row so far: players see the ArenaRoad.
class TrophyReward : public Component {
 public:
  using requestRewardHandler = Action<int>;  // the reward's place in the list of rewards

  Ref<Rect> rewardContainer, rewardProgressBarContainer;  // the bar moves with the items
  Ref<Slider> rewardProgressBarImage;
  Ref<KxScrollSnapBehaviour> hss;
  Ref<TrophyRewardPrefab> rewardPrefab;
  Ref<Rect> maskArea;
  Ref<SceneObject> nextArenaContainer, prevArenaContainer;
  Ref<Text> nextArenaText, prevArenaText;
  Ref<Image> nextArenaIcon, prevArenaIcon;
  Ref<Text> trophyCount;
  Ref<SceneObject> goToTrophiesNext, goToTrophiesPrev;  // lead back to the player's place

  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards() { return ArenaRoadData::GetCurrentRewards(); }
  // The rewards and, for each arena without a reward at its threshold, a mark (uniqueID −1), in order of trophies. The
  // arena after that of the last reward is the last one.
  static std::vector<TrophyRewardInfo> WithArenas(std::vector<TrophyRewardInfo> rewards,
                                                  const std::vector<ArenaInfo>& arenas);
  static int Reached(const std::vector<TrophyRewardInfo>& entries, int trophies);     // the last one, −1 for none
  static float BarValue(const std::vector<TrophyRewardInfo>& entries, int trophies);  // 0 to 1

  void OnRewardBtnClicked(int index);
  void GoToNextArenaButtonClicked() { GoToArena(nextArena); }
  void GoToPrevArenaButtonClicked() { GoToArena(prevArena); }
  void GoToCurrentTrophies();
  int GetHighestRewardLevel() const;
  void PageChanged(int reward);
  void UpdateRewardProgress();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(TrophyReward, Component, rewardContainer, rewardProgressBarContainer, rewardProgressBarImage, hss,
          rewardPrefab, maskArea, nextArenaContainer, prevArenaContainer, nextArenaText, prevArenaText, nextArenaIcon,
          prevArenaIcon, trophyCount, goToTrophiesNext, goToTrophiesPrev, GoToNextArenaButtonClicked,
          GoToPrevArenaButtonClicked, GoToCurrentTrophies)

 private:
  void PopulateRewardContainer();
  void SetNextArena(int reward, int extraVisible);
  void SetPreviousArena(int reward, int extraVisible);
  void GoToArena(int arena);

  std::vector<TrophyRewardInfo> rewards, rewardsAndArenas;
  std::vector<Ref<TrophyRewardPrefab>> items;
  int nextArena = 0, prevArena = 0;
};

// One reward or arena of that row.
class TrophyRewardPrefab : public BaseRewardPrefab {
 public:
  Ref<SceneObject> availableRewardIcon, availableRewardGradient;  // bobs and turns while it can be claimed
  Ref<Text> trophyCount;
  Ref<SceneObject> lockedBanner;
  Ref<Group> rewardNameCanvasGroup;
  Ref<SceneObject> arenaLevelContainer;  // the badge of a reward at an arena's threshold
  Ref<Text> arenaLevel;
  Ref<SceneObject> rewardBG, arenaBG;
  Ref<Text> arenaNumberText;
  Ref<Image> arenaImage;

  void SetRewardPrefabInfo(const TrophyRewardInfo& rewardInfo, bool received, bool receivable,
                           TrophyReward::requestRewardHandler requestListener, int index,
                           KxScrollSnapBehaviour* scrollSnap);
  void SetAsArenaThreshold(int arena, int trophies);
  void RewardRequestHandler() override { rewardHandler(rewardIndex); }
  bool IsLocked() const override { return false; }
  std::string CannotReceive() const override;
  std::string AlreadyReceived() const override { return {}; }

  void OnUpdate() override;
  MEMBERS(TrophyRewardPrefab, BaseRewardPrefab, availableRewardIcon, availableRewardGradient, trophyCount, lockedBanner,
          rewardNameCanvasGroup, arenaLevelContainer, arenaLevel, rewardBG, arenaBG, arenaNumberText, arenaImage)

 protected:
  bool RecordHoldsClaim() const override;

 private:
  void ShowClaimable();
  TrophyReward::requestRewardHandler rewardHandler;
  int uniqueID = -1, trophy = 0;
  std::optional<vec2> startingPos;  // of the bobbing icon
};
