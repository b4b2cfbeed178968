#pragma once
#include "engine/interface/Slider.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class TrophyRewardPrefab;

// A horizontal list of the rewards for trophies and the arenas between them, with a progress bar. No menu shows it so
// far: players see the ArenaRoad instead.
class TrophyReward : public Component {
 public:
  using requestRewardHandler = Action<int>;  // index of the reward

  Ref<Rect> rewardContainer, rewardProgressBarContainer;  // the bar moves with the items
  Ref<Slider> rewardProgressBarImage;
  Ref<KxScrollSnapBehaviour> hss;  // scrolls the list
  Ref<TrophyRewardPrefab> rewardPrefab;
  Ref<Rect> maskArea;
  Ref<SceneObject> nextArenaContainer, prevArenaContainer;
  Ref<Text> nextArenaText, prevArenaText;
  Ref<Image> nextArenaIcon, prevArenaIcon;
  Ref<Text> trophyCount;
  Ref<SceneObject> goToTrophiesNext, goToTrophiesPrev;  // buttons that lead back to the last item reached

  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards() { return ArenaRoadData::GetCurrentRewards(); }
  // Adds an entry (uniqueID −1) for each arena without a reward at its threshold, up to the first arena beyond all
  // rewards, and sorts the list by trophies.
  static std::vector<TrophyRewardInfo> WithArenas(std::vector<TrophyRewardInfo> rewards,
                                                  const std::vector<ArenaInfo>& arenas);
  // Returns the index of the last entry that the player has reached, or −1.
  static int Reached(const std::vector<TrophyRewardInfo>& entries, int trophies);
  static float BarValue(const std::vector<TrophyRewardInfo>& entries, int trophies);  // 0 to 1

  void OnRewardBtnClicked(int index);
  void GoToNextArenaButtonClicked() { GoToArena(nextArena); }
  void GoToPrevArenaButtonClicked() { GoToArena(prevArena); }
  void GoToCurrentTrophies();
  int GetHighestRewardLevel() const;
  void PageChanged(int page);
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
  void SetNextArena(int page, int extraVisible);
  void SetPreviousArena(int page, int extraVisible);
  void GoToArena(int arena);

  std::vector<TrophyRewardInfo> rewards, rewardsAndArenas;
  std::vector<Ref<TrophyRewardPrefab>> items;
  int nextArena = 0, prevArena = 0;
};

// A reward or an arena in that list.
class TrophyRewardPrefab : public BaseRewardPrefab {
 public:
  Ref<SceneObject> availableRewardIcon, availableRewardGradient;  // bob and turn while the reward can be claimed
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
  bool IsClaimSaved() const override;

 private:
  void ShowClaimable();
  TrophyReward::requestRewardHandler rewardHandler;
  int uniqueID = -1, trophy = 0;
  std::optional<vec2> startingPos;  // position of the icon without the bobbing
};
