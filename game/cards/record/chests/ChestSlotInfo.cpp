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

// How long a chest takes in one of the player's places, and what it costs to open it at once.
Unlocking UnlockingOf(ChestType type) {
  constexpr int hour = 3600;
  switch (type) {
    case ChestType::WoodenChest:
    case ChestType::TutorialLightningChestFirst:
    case ChestType::TutorialLightningChest:
      return {5, 1};  // FirstChestGuide.cpp needs less than a minute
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

void Keep() {
  if (ChestSaveContainer* chests = ChestSaveContainer::IfAvailable()) chests->SaveChestSlots();
}

// Chests that are queued behind one that is ready earlier begin earlier by the same time.
void MoveUpBehind(const ChestSlotInfo& chest, int64_t ticks) {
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
  PlanMessage();
  Keep();
}

void ChestSlotInfo::QueueChest() {
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (inCountdown || readyToOpen || inQueue >= 0 || !chests) return;
  const int place = chests->QueueNumber();
  countdownStartTime = chests->QueueEnd();
  inCountdown = true;
  inQueue = place;
  PlanMessage();
  Keep();
}

void ChestSlotInfo::FinishCountdown() {
  CancelMessage();
  const int64_t notCounted = CountdownEnd() - std::max(countdownStartTime, GameClock::UtcNowTicks());
  if (notCounted > 0) MoveUpBehind(*this, notCounted);
  readyToOpen = true;
  inCountdown = false;
  Keep();
}

void ChestSlotInfo::SpeedUpCountdown() {
  if (!IsCounting() || IsQueued()) return;
  CancelMessage();  // it would come too late; none is planned for the earlier time
  const int64_t saved = std::clamp<int64_t>(TimeRemaining().ticks, 0, speedUpSeconds * TimeSpan::perSecond);
  MoveUpBehind(*this, saved);  // first: it looks for those that begin after the present end
  countdownStartTime -= speedUpSeconds * TimeSpan::perSecond;
  Keep();
}

void ChestSlotInfo::PlanMessage() const {
  NotificationsManager* messages = NotificationsManager::OfGame();
  const int seconds = TimeRemainingInSeconds();
  if (!messages) return;
  messages->CancelNotification(NOTIFICATION_ID_CHEST_REMINDER);  // he has not forgotten it
  CancelMessage();
  if (seconds < NOTIFICATION_MIN_TIME_TO_OPEN) return;
  const bool tags = LocalizationManager::IsActive();
  messages->ScheduleNotification(double(seconds), tags ? "notifChestAvailableTitle" : "Chest available to open!",
                                 tags ? "notifChestAvailableMessage" : "Come and open your chest.",
                                 NOTIFICATION_ID_CHEST_UNLOCK + std::to_string(slotId), "Chest");
}

void ChestSlotInfo::CancelMessage() const {
  if (NotificationsManager* messages = NotificationsManager::OfGame())
    messages->CancelNotification(NOTIFICATION_ID_CHEST_UNLOCK + std::to_string(slotId));
}

std::string ChestSlotInfo::ToString() const {
  return Format(
      "slotId: {0} - chestId: {1} - arenaId: {2} - loadedFromSave: {3} - readyToOpen: {4} - inCountdown: {5} - isNew: "
      "{6} - countdownStartTime: {7} - pathToSprite: {8} - costToOpen: {9} - timeToOpen: {10} - specialCardGrantId: "
      "{11} - specialCardGrantQuantity: {12}",
      slotId, chestId, arenaId, loadedFromSave, readyToOpen, inCountdown, isNew, countdownStartTime, pathToSprite,
      costToOpen, timeToOpen, specialCardGrantId, specialCardGrantQuantity);
}
