#include "game/cards/season/events/EventRewardRoad.h"

#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/rewards/RewardRow.h"
#include "game/shared/core/text/Say.h"

REGISTER(EventRewardRoad)
REGISTER(EventRewardPrefab)

void EventRewardRoad::InitEventRewardRoad(const SpecialEventInfo& info,
                                          const std::vector<EventRewardInfo>& eventRewards) {
  eventInfo = info;
  rewards = eventRewards;
  const int maxWins = UserData::Instance ? UserData::Instance->SpecialEventMaxWins(info.eventTypeID) : 0;
  for (int i = int(rewards.size()); i < maxWins; ++i)  // the event has more wins than rewards
    LogError("ERROR - Cannot get reward {0} of {1} for eventId {2}", i, rewards.size(), int(info.eventTypeID));
  rewards.resize(size_t(std::clamp(maxWins, 0, int(rewards.size()))));
  initialized = true;
  UpdateRewardProgress();
  if (!scrollSnap) return;
  scrollSnap->OnSetupComplete.Add(this, &EventRewardRoad::ScrollToProgress);
  scrollSnap->Setup();
}

void EventRewardRoad::UpdateRewardProgress() {
  const UserData* player = UserData::Instance.Get();
  if (!initialized || !player || !rewardPrefab || !rewardContainer) return;
  const EventID kind = eventInfo.eventTypeID;
  const int wins = player->SpecialEventWins(kind), maxWins = std::max(1, player->SpecialEventMaxWins(kind));
  if (rewardProgressBarImage)  // the bar ends in the middle of the last reward reached
    rewardProgressBarImage->amount = wins > 0 ? std::min(1.f, (float(wins) - 0.5f) / float(maxWins)) : 0;

  int index = 0;
  ShowRows(tiles, rewards, rewardPrefab.Get(), rewardContainer->object,
           [&](EventRewardPrefab& tile, const EventRewardInfo& reward) {
             const int neededWins = index + 1;
             const bool claimable =
                 wins == neededWins && eventInfo.collectRewardsEachMatch && RewardLists::Exists(reward);
             tile.SetRewardInfo(reward, player->HasReceivedSpecialEventReward(kind, neededWins), claimable,
                                {this, &EventRewardRoad::OnRewardBtnClicked}, index, eventInfo);
             ++index;
           });
}

// Scrolls only once: later, the player may be looking at other rewards.
void EventRewardRoad::ScrollToProgress() {
  scrollSnap->OnSetupComplete.Remove(this, &EventRewardRoad::ScrollToProgress);
  ScrollView& view = *scrollSnap->Get<ScrollView>();
  // If all rewards fit, swipes and the mouse wheel turn the menu's pages.
  view.interactable = rewardContainer->Extent().x > view.GetRect().Extent().x;
  if (UserData::Instance)
    scrollSnap->LerpToPage(std::max(0, UserData::Instance->SpecialEventWins(eventInfo.eventTypeID) - 1));
}

void EventRewardRoad::OnLateUpdate() {
  if (rewardProgressBarContainer && rewardContainer && !tiles.empty())
    AlignBarWithRow(*rewardProgressBarContainer, *rewardContainer, *Rect::Of(tiles.front()->object));
}

void EventRewardRoad::OnRewardBtnClicked(int rewardIndex) {
  if (UserData::Instance && rewardIndex >= 0 && rewardIndex < int(rewards.size()))
    UserData::Instance->RequestEventReward(eventInfo.eventTypeID, rewards[rewardIndex], rewardIndex + 1);
}

// One reward

void EventRewardPrefab::SetRewardInfo(const EventRewardInfo& rewardInfo, bool received, bool receivable,
                                      EventRewardRoad::RequestRewardHandler requestListener, int index,
                                      const SpecialEventInfo& event) {
  rewardHandler = std::move(requestListener);
  collectRewardsEachMatch = event.collectRewardsEachMatch;
  kind = event.eventTypeID;
  const bool reached = UserData::Instance && UserData::Instance->SpecialEventWins(kind) > index;
  SetText(winsRequired, std::to_string(index + 1));
  if (winsRequired) winsRequired->colour = reached ? reachedText : aheadText;
  if (winMark) winMark->colour = reached ? reachedMark : aheadMark;
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena,
                   collectRewardsEachMatch && received, collectRewardsEachMatch && receivable, index,
                   /*showState*/ true);
  UpdateButtonLook();
}

void EventRewardPrefab::RequestReward() {
  if (collectRewardsEachMatch) TwoFaceRewardPrefab::RequestReward();
}

bool EventRewardPrefab::IsClaimSaved() const {
  return UserData::Instance && UserData::Instance->HasReceivedSpecialEventReward(kind, rewardIndex + 1);
}

std::string EventRewardPrefab::CannotReceive() const {
  return collectRewardsEachMatch
             ? SayTagged("EventCannotReceive", "Get more wins to unlock this reward!")
             : SayTagged("EventCannotReceive2",
                         "You will receive the reward equal to your wins when you finish the event.");
}
