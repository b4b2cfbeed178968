#include "game/cards/store/chests/FreeChestTimer.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/NotificationsManager.h"

REGISTER(FreeChestTimer)
REGISTER(FreeChestDot)

namespace {
constexpr const char* lastFreeChestKey = "LastChestOpen";
constexpr const char* freeChestsKey = "numFreeChests";  // free baskets that are ready
}  // namespace

bool FreeChestTimer::IsChestAvailable() {
  // New players can open their first baskets at once, whatever `numMaxFreeChests` is.
  const bool isNew = !QvPrefs::HasKey(freeChestsKey);
  return isNew || QvPrefs::GetInt(freeChestsKey) > 0 || Renewal{LastChestOpen(), freeChestEvery}.Due();
}

int FreeChestTimer::NumFreeChests() const { return QvPrefs::GetInt(freeChestsKey, numMaxFreeChests); }

void FreeChestTimer::SetNumFreeChests(int count) {
  QvPrefs::SetInt(freeChestsKey, count);
  UpdateButtonImage();
}

// If no time is saved, the timer starts now, which is only saved if the time is trusted.
int64_t FreeChestTimer::LastChestOpen() {
  if (const std::optional<int64_t> stored = ParseInteger(QvPrefs::GetString(lastFreeChestKey))) return *stored;
  if (GameClock::IsTrusted()) SetLastChestOpen(GameClock::UtcNowTicks());
  return GameClock::UtcNowTicks();
}

void FreeChestTimer::SetLastChestOpen(int64_t ticks) { QvPrefs::SetString(lastFreeChestKey, std::to_string(ticks)); }

void FreeChestTimer::OnStart() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->freeChestTimer = this;
  ShowPart(vipEnabledContainer, vipEnabled);
  ShowPart(vipDisabledContainer, !vipEnabled);
  UpdateButtonImage();
}

void FreeChestTimer::OnUpdate() {
  if (NumFreeChests() < numMaxFreeChests) IsChestReady();
  if (chestButton) chestButton->interactable = NumFreeChests() > 0;
  if (NumFreeChests() < numMaxFreeChests) return;  // `timerText` shows the time left
  if (!vipEnabled) return SetText(timerText, SayTagged("txtOpen", "Open"));
  SetText(timerText, ThisRun().isVip ? Say("Collect Rewards") : Say("Pass Expired"));
}

void FreeChestTimer::IsChestReady() {
  const Renewal next{LastChestOpen(), freeChestEvery};
  const TimeSpan left = next.Left();
  if (!next.Due()) return SetText(timerText, Format("{0}h, {1}m", int(left.TotalHours()), left.Minutes()));
  SetNumFreeChests(NumFreeChests() + 1);
  SetLastChestOpen(GameClock::UtcNowTicks());
}

void FreeChestTimer::UpdateButtonImage() {
  const int chests = NumFreeChests();
  const auto tint = [&](const Ref<Image>& image, int minimum) {
    if (image) image->colour = chests >= minimum ? Colour{1, 1, 1, 1} : unavailableRewardTint;
  };
  if (vipEnabled) {
    for (const Ref<Image>& image : rewardImages) tint(image, 1);
    if (ThisRun().isVip) ShowPart(collectNotification, chests > 0);
    return;
  }
  tint(chest1Image, 1);
  tint(chest2Image, 2);
  ShowPart(collectNotification, chests > 0);
}

void FreeChestTimer::ChestClick() {
  if (NumFreeChests() < 1 || !ConnectionCheck()) return;
  if (vipEnabled && !ThisRun().isVip) {
    if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->BuyVipModePurchse();
    return;
  }
  if (!Chests::CanBeOpened()) return;
  const int arena = UserData::Instance->Arena();
  ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType::WoodenChest, arena);
  if (!chest) return LogError("[Chests] There is no free chest in the catalogue.");
  if (NumFreeChests() == 1) SetLastChestOpen(GameClock::UtcNowTicks());
  SetNumFreeChests(NumFreeChests() - 1);
  Chests::Instance()->OpenChest(*chest, arena, /*giveRuby*/ true, ChestOrigin::VIPChest);

  NotificationsManager* messages = NotificationsManager::OfGame();
  if (!messages) return;
  const bool tags = LocalizationManager::IsActive();
  messages->ScheduleNotification(minutesToWait * 60., tags ? "notifFreeChestTitle" : "Free chests available!",
                                 tags ? "notifFreeChestMessage" : "Come and open your free chest.",
                                 NOTIFICATION_ID_CHEST_FREE, "Chest");
}

Routine FreeChestDot::Watch() {
  for (;; co_await RealSeconds(1)) ShowPart(dot, FreeChestTimer::IsChestAvailable());
}
