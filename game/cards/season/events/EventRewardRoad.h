#pragma once
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/season/rewards/TwoFaceRewardPrefab.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class EventRewardPrefab;

// Shows the reward for each win of an event, and a progress bar for the player's wins.
class EventRewardRoad : public Component {
 public:
  using RequestRewardHandler = Action<int>;  // index of the reward

  Ref<Image> rewardProgressBarImage;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<Rect> rewardProgressBarContainer, rewardContainer;
  Ref<EventRewardPrefab> rewardPrefab;

  void InitEventRewardRoad(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards);
  bool Initialized() const { return initialized; }
  void UpdateRewardProgress();
  void OnRewardBtnClicked(int rewardIndex);

  void OnLateUpdate() override;
  MEMBERS(EventRewardRoad, Component, rewardProgressBarImage, scrollSnap, rewardProgressBarContainer, rewardContainer,
          rewardPrefab)

 private:
  void ScrollToProgress();
  SpecialEventInfo eventInfo;
  std::vector<EventRewardInfo> rewards;
  std::vector<Ref<EventRewardPrefab>> tiles;
  bool initialized = false;
};

// One reward of the road.
class EventRewardPrefab : public TwoFaceRewardPrefab {
 public:
  Ref<Text> winsRequired;
  Ref<Image> winMark;                                   // around the number of wins
  Tint reachedMark, aheadMark, reachedText, aheadText;  // "ahead": not reached yet

  void SetRewardInfo(const EventRewardInfo& rewardInfo, bool received, bool receivable,
                     EventRewardRoad::RequestRewardHandler requestListener, int index, const SpecialEventInfo& event);
  void RequestReward() override;
  void RewardRequestHandler() override { rewardHandler(rewardIndex); }
  std::string CannotReceive() const override;
  MEMBERS(EventRewardPrefab, TwoFaceRewardPrefab, winsRequired, winMark, reachedMark, aheadMark, reachedText, aheadText)

 protected:
  bool IsClaimSaved() const override;

 private:
  EventRewardRoad::RequestRewardHandler rewardHandler;
  bool collectRewardsEachMatch = false;
  EventID kind = EventID::NoEvent;
};
