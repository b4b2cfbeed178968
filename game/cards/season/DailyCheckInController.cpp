#include "game/cards/season/DailyCheckInController.h"

#include "engine/base/Format.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(DailyCheckInController)
REGISTER(DailyCheckInRewardPrefab)
REGISTER(DailyCheckInButton)

bool DailyCheckInController::IsEnabled() { return Arena::instance && Arena::instance->showDailyCheckIn; }

DailyCheckInRewardsHandler& DailyCheckInController::RewardsHandler() {
  static std::optional<DailyCheckInRewardsHandler> handler;
  if (!handler || !handler->Rewards()) handler.emplace();  // the bundles may have been loaded since
  return *handler;
}

// The window

void DailyCheckInController::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(UserData::OnNewSeason, &DailyCheckInController::PopulateContainer);
}

void DailyCheckInController::OnStart() {
  RewardsHandler() = {};  // reload them: chests depend on the player's current arena
  PopulateContainer();
  SetDisplayInfo();
  UpdateKeyFocus();
}

// A new day may begin while the window is open.
void DailyCheckInController::OnUpdate() {
  QvWindow::OnUpdate();
  const bool wasAvailable = std::exchange(rewardAvailable, RewardsHandler().IsDailyRewardAvailable());
  if (wasAvailable || !rewardAvailable) return;
  PopulateContainer();
  UpdateKeyFocus();
}

// Once today's reward has been claimed, keyboard focus starts at the close button.
void DailyCheckInController::UpdateKeyFocus() {
  if (popupControl && popupControl->CloseButton)
    popupControl->CloseButton->next = !RewardsHandler().IsDailyRewardAvailable();
}

void DailyCheckInController::PopulateContainer() {
  const DailyCheckInRewardsHandler& handler = RewardsHandler();
  if (!handler.Rewards() || !UserData::Instance || !rewardPrefab) return;
  const std::vector<DailyCheckInRewardInfo>& rewards = handler.Rewards()->rewards;
  const int today = handler.CurrentDay();
  if (today < int(rewards.size()))
    CardReport::Send("Tutorial Complete",
                     {.counter = "menu", .type = "daily_check_in", .type_2 = std::to_string(today)});

  const bool available = handler.IsDailyRewardAvailable();
  int day = 0;
  ShowRows(days, rewards, rewardPrefab.Get(), rewardContainer.Get(),
           [&](DailyCheckInRewardPrefab& tile, const DailyCheckInRewardInfo& reward) {
             tile.SetRewardInfo(reward, UserData::Instance->HasReceivedCheckInReward(reward.uniqueID),
                                available && day <= today, {this, &DailyCheckInController::OnRewardBtnClicked}, day);
             ++day;
           });
}

void DailyCheckInController::SetDisplayInfo() {
  const DailyCheckInRewards* rewards = RewardsHandler().Rewards();
  SetText(checkInDescription,
          SayTagged("txtCheckInDescription", "Check back every day for {0} days to get a new reward!",
                    rewards ? rewards->rewards.size() : 0));
  SetText(checkInResetText, SayTagged("txtCheckInReset", "Check In will reset each season."));
}

void DailyCheckInController::OnRewardBtnClicked(int index) {
  const DailyCheckInRewards* rewards = RewardsHandler().Rewards();
  if (!rewards || index < 0 || index >= int(rewards->rewards.size())) return;
  if (!RewardsHandler().RequestReward(rewards->rewards[index].uniqueID, index)) return;
  UpdateKeyFocus();
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->SetNotification(NotifyOption::DailyCheckIn, false);
}

// A day

void DailyCheckInRewardPrefab::SetRewardInfo(const DailyCheckInRewardInfo& rewardInfo, bool received, bool receivable,
                                             DailyCheckInController::RequestRewardHandler requestListener, int index) {
  rewardHandler = std::move(requestListener);
  uniqueID = rewardInfo.uniqueID;
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena, received,
                   receivable, index, true);
  SetText(dayNumber, SayTagged("txtCheckInDay", "Day {0}", index + 1));
  UpdateButtonLook();
}

std::string DailyCheckInRewardPrefab::CannotReceive() const {
  return SayTagged("DailyCheckInCannotReceive", "Come back later to receive this reward!");
}

bool DailyCheckInRewardPrefab::IsClaimSaved() const {
  return UserData::Instance && UserData::Instance->HasReceivedCheckInReward(uniqueID);
}

void DailyCheckInRewardPrefab::OnEnable() { Subscribe(OnClaimed, &DailyCheckInRewardPrefab::Claimed); }
void DailyCheckInRewardPrefab::Claimed() { GameStatTracker::DailyCheckInClaimed(uniqueID); }

// The home page's button

void DailyCheckInButton::OnEnable() {
  Subscribe(QvWindow::anyClosed, &DailyCheckInButton::Show);
  Subscribe(UserData::OnFinishedLoading, &DailyCheckInButton::Show);
  Subscribe(UserData::OnNewSeason, &DailyCheckInButton::Show);
}

void DailyCheckInButton::Show() {
  const DailyCheckInRewardsHandler& handler = DailyCheckInController::RewardsHandler();
  const bool enabled = DailyCheckInController::IsEnabled() && handler.Rewards();
  object->SetActive(enabled);
  if (!enabled) return;
  const bool rewardAvailable = handler.IsDailyRewardAvailable();
  const int days = int(handler.Rewards()->rewards.size());
  // The day of today's reward. Once that is claimed, CurrentDay() is already the next one.
  const int shown = rewardAvailable ? handler.CurrentDay() + 1 : std::max(1, handler.CurrentDay());
  SetText(day, SayTagged("txtCheckInDay", "Day {0}", std::min(shown, days)));
  ShowPart(alert, rewardAvailable);
}

// A new day may begin while the page is open.
void DailyCheckInButton::OnUpdate() {
  if (alert && alert->ActiveSelf() != DailyCheckInController::RewardsHandler().IsDailyRewardAvailable()) Show();
}

void DailyCheckInButton::Open() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->OpenDailyCheckInPopup();
}
