#include "game/cards/record/chests/ChestSlotInfo.h"

#include "engine/base/Format.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/NotificationsManager.h"

namespace {

struct Unlocking {
  int seconds, gems;
};

// How long a chest takes to unlock, and the price for opening it at once.
Unlocking UnlockingOf(ChestType type) {
  constexpr int hour = 3600;
  switch (type) {
    case ChestType::WoodenChest:
    case ChestType::TutorialLightningChestFirst:
    case ChestType::TutorialLightningChest:
      return {5, 1};  // FirstChestGuide.cpp relies on less than a minute
    case ChestType::SilverChest:
      return {3 * hour, 18};
    case ChestType::GoldChest:
      return {8 * hour, 48};
    case ChestType::GiantChest:
    case ChestType::MagicalChest:
      return {12 * hour, 72};
    case ChestType::LegendaryChest:
      return {24 * hour, 144};
    default:
      return {12 * hour, 52};
  }
}

void SaveSlots() {
  if (ChestSaveContainer* chests = ChestSaveContainer::IfAvailable()) chests->SaveChestSlots();
}

// When a chest is ready earlier, those queued behind it start earlier by the same time.
void AdvanceQueueAfter(const ChestSlotInfo& chest, int64_t ticks) {
  if (ChestSaveContainer* chests = ChestSaveContainer::IfAvailable()) chests->SpeedUpQueueChests(chest, ticks);
}

}  // namespace

bool ChestSlotInfo::IsQueued() const { return IsCounting() && countdownStartTime > GameClock::UtcNowTicks(); }

void ChestSlotInfo::InitializeAttributes() {
  const Unlocking unlocking = UnlockingOf(ChestType(chestId));
  timeToOpen = unlocking.seconds;
  costToOpen = unlocking.gems;
  pathToSprite = Chests::GetChestSprite(ChestType(chestId));
}

TimeSpan ChestSlotInfo::TimeRemaining() const { return {CountdownEnd() - GameClock::UtcNowTicks()}; }

void ChestSlotInfo::StartCountdown() {
  if (inCountdown || readyToOpen) return;
  countdownStartTime = GameClock::UtcNowTicks();
  inCountdown = true;
  ScheduleReadyNotification();
  SaveSlots();
}

void ChestSlotInfo::QueueChest() {
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (inCountdown || readyToOpen || inQueue >= 0 || !chests) return;
  countdownStartTime = chests->QueueEnd();
  inCountdown = true;
  inQueue = chests->QueueNumber();
  ScheduleReadyNotification();
  SaveSlots();
}

void ChestSlotInfo::FinishCountdown() {
  CancelReadyNotification();
  const int64_t skipped = CountdownEnd() - std::max(countdownStartTime, GameClock::UtcNowTicks());
  if (skipped > 0) AdvanceQueueAfter(*this, skipped);
  readyToOpen = true;
  inCountdown = false;
  SaveSlots();
}

void ChestSlotInfo::SpeedUpCountdown() {
  if (!IsCounting() || IsQueued()) return;
  CancelReadyNotification();  // it would come too late; none is scheduled for the earlier time
  const int64_t saved = std::clamp<int64_t>(TimeRemaining().ticks, 0, speedUpSeconds * TimeSpan::perSecond);
  AdvanceQueueAfter(*this, saved);  // must come first: it looks for chests that start after the current end
  countdownStartTime -= speedUpSeconds * TimeSpan::perSecond;
  SaveSlots();
}

void ChestSlotInfo::ScheduleReadyNotification() const {
  NotificationsManager* notifications = NotificationsManager::OfGame();
  const int seconds = TimeRemainingInSeconds();
  if (!notifications) return;
  notifications->CancelNotification(NOTIFICATION_ID_CHEST_REMINDER);  // the player hasn't forgotten the chest
  CancelReadyNotification();
  if (seconds < NOTIFICATION_MIN_TIME_TO_OPEN) return;
  const bool localized = LocalizationManager::IsActive();
  notifications->ScheduleNotification(double(seconds),
                                      localized ? "notifChestAvailableTitle" : "Chest available to open!",
                                      localized ? "notifChestAvailableMessage" : "Come and open your chest.",
                                      NOTIFICATION_ID_CHEST_UNLOCK + std::to_string(slotId), "Chest");
}

void ChestSlotInfo::CancelReadyNotification() const {
  if (NotificationsManager* notifications = NotificationsManager::OfGame())
    notifications->CancelNotification(NOTIFICATION_ID_CHEST_UNLOCK + std::to_string(slotId));
}

std::string ChestSlotInfo::ToString() const {
  return Format(
      "slotId: {0} - chestId: {1} - arenaId: {2} - loadedFromSave: {3} - readyToOpen: {4} - inCountdown: {5} - isNew: "
      "{6} - countdownStartTime: {7} - pathToSprite: {8} - costToOpen: {9} - timeToOpen: {10} - specialCardGrantId: "
      "{11} - specialCardGrantQuantity: {12}",
      slotId, chestId, arenaId, loadedFromSave, readyToOpen, inCountdown, isNew, countdownStartTime, pathToSprite,
      costToOpen, timeToOpen, specialCardGrantId, specialCardGrantQuantity);
}
