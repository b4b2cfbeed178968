#include "game/cards/record/chests/ChestSaveContainer.h"

#include "game/cards/record/CardReport.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/chests/SkipChestOpening.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/GoalChest.h"  // up: opens the goal chests with the others
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/startup/NotificationsManager.h"

REGISTER(ChestSaveContainer)

using StandardModules::Utils::QvFiles::FileSerializer;

void ChestSaveContainer::OnCreate() {
  StrictSingleton::OnCreate();
  if (IfAvailable() == this) ReadChestDataFromMemory();
}

ChestSlotInfo* ChestSaveContainer::Slot(int slotId) {
  for (ChestSlotInfo& slot : chestSlotInfos.slots)
    if (slot.slotId == slotId && !slot.IsFree()) return &slot;
  return nullptr;
}

ChestSlotInfo ChestSaveContainer::CreateChestSlotInfo(ChestType chestId, int arenaID) {
  ChestSlotInfo chest;
  chest.chestId = int(chestId);
  chest.arenaId = arenaID;
  chest.InitializeAttributes();
  return chest;
}

bool ChestSaveContainer::AddChestToChestSlot(ChestSlotInfo chestSlotInfo) {
  if (chestSlotInfo.loadedFromSave) {
    OnPlaced.Raise(chestSlotInfo.slotId);
    return true;
  }
  if (!chestSlotInfo.IsFree() || chestSlotInfo.chestId < 0) return false;  // it already has a slot, or is no chest
  const auto cannotBeSaved = [] { return FileSerializer::FileLocks.IsFileLocked(Constants::FileType::Chests); };
  if (cannotBeSaved()) ReadChestDataFromMemory();  // the file may open by now
  if (cannotBeSaved()) return false;

  const auto target = std::ranges::find_if(chestSlotInfos.slots, &ChestSlotInfo::IsFree);
  if (target == chestSlotInfos.slots.end()) return false;
  chestSlotInfo.slotId = int(target - chestSlotInfos.slots.begin());
  chestSlotInfo.isNew = true;
  *target = chestSlotInfo;
  SaveChestSlots();

  CardReport::Send("Search",
                   {.counter = "currency_grant",
                    .type = "get_chest",
                    .game_mode = "0_0_0_0_0",
                    .currentLevel = chestSlotInfo.chestId},
                   chestSlotInfo.arenaId);
  OnPlaced.Raise(target->slotId);
  return true;
}

// The daily limit

bool ChestSaveContainer::CanClaimMoreChests() {
  CheckForDailyChestReset();
  return UserData::FinishedLoading() && UserData::Instance->userDataInfo.chestUnlocksToday < Remote().DailyChestUnlocks;
}

bool ChestSaveContainer::CheckForDailyChestReset() {
  if (!UserData::FinishedLoading()) return false;
  UserDataInfo& user = UserData::Instance->userDataInfo;
  if (!Renewal::Until(user.nextDailyChestResetTicks, TimeSpan::perDay).Due()) return false;
  user.chestUnlocksToday = 0;
  user.nextDailyChestResetTicks = GameClock::UtcNow().Date().AddDays(1).Ticks();
  UserData::Instance->SaveUserData(false);
  return true;
}

// Saving and loading

void ChestSaveContainer::PopulateStandardMenuChests() {
  ReadChestDataFromMemory();
  for (const ChestSlotInfo& slot : std::vector(chestSlotInfos.slots))  // a copy: listeners may change the slots
    if (!slot.IsFree()) AddChestToChestSlot(slot);
}

void ChestSaveContainer::ReadChestDataFromMemory() {
  const std::optional<std::string> stored = FileLoad::LoadStringWithLegacyChecks(Constants::FileType::Chests);
  if (stored)
    SetChestsFromJson(*stored);
  else
    chestSlotInfos = {};
}

void ChestSaveContainer::SetChestsFromJson(const std::string& json) {
  ChestSaveContainer* chests = IfAvailable();
  if (!chests) return;
  chests->chestSlotInfos = {};
  ChestSlotInfos read;
  try {
    FromText(json, "user_chests", read);
  } catch (const std::exception& error) {
    return LogError("[Chests] The chests that were won cannot be read: {}", error.what());
  }
  for (const ChestSlotInfo& slot : read.slots) {
    if (slot.slotId < 0 || slot.slotId >= int(ChestSlotInfos::slotCount) || slot.chestId < 0) continue;
    ChestSlotInfo& target = chests->chestSlotInfos.slots[slot.slotId];
    target = slot;
    target.loadedFromSave = true;
    target.InitializeAttributes();  // as this version defines them
  }
}

std::string ChestSaveContainer::GetChestsAsJson() {
  if (!Available()) throw std::runtime_error("Cannot get chests as json because Instance is null");
  return JsonText(ToJson(Instance()->chestSlotInfos));
}

void ChestSaveContainer::SaveChestSlotsFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud) {
  FileSave::Save(Constants::FileType::Chests, json, saveEvenIfDownloadingFromCloud);
}

void ChestSaveContainer::SaveChestSlots() {
  FileSave::Save(
      Constants::FileType::Chests, [slots = chestSlotInfos] { return JsonText(ToJson(slots)); },
      FileSave::WriteIntent::BackgroundSync);
}

void ChestSaveContainer::ClearChestSlots() {
  chestSlotInfos = {};
  SaveChestSlots();
}

// Opening

bool ChestSaveContainer::OpenChest(int slotId, bool giveRuby) {
  const ChestSlotInfo* slot = Slot(slotId);
  if (!slot) return false;
  const ChestSlotInfo won = *slot;
  const ChestInfo* definition = Chests::Instance()->GetChestInfo(ChestType(won.chestId), won.arenaId);
  if (!definition || !Chests::CanBeOpened()) {
    LogError("[Chests] This chest cannot be opened now: {}", won.ToString());
    return false;
  }
  ChestInfo chest = *definition;  // a copy, because only this chest contains the special card
  if (won.specialCardGrantId >= 0 && won.specialCardGrantQuantity > 0) {
    chest.specialCardGrantId = {won.specialCardGrantId};
    chest.specialCardGrantQuantity = {won.specialCardGrantQuantity};
  }
  won.CancelReadyNotification();
  // Empty the slot first. Otherwise code that is triggered by the opening could find the chest and open it again.
  chestSlotInfos.slots[slotId] = {};
  SaveChestSlots();
  Chests::Instance()->OpenChest(chest, won.arenaId, giveRuby, ChestOrigin::ChestSlot);
  return true;
}

void ChestSaveContainer::OpenWaitingChests() {
  if (!Chests::CanBeOpened()) return;
  CheckForDailyChestReset();
  ReadChestDataFromMemory();
  UserDataInfo& user = UserData::Instance->userDataInfo;
  std::vector<int> toOpen;
  for (const ChestSlotInfo& slot : chestSlotInfos.slots) {
    if (slot.IsFree()) continue;
    if (user.chestUnlocksToday >= Remote().DailyChestUnlocks) break;
    toOpen.push_back(slot.slotId);
    ++user.chestUnlocksToday;
  }
  if (!toOpen.empty()) UserData::Instance->SaveUserData(false);

  const bool several = int(toOpen.size()) + GoalChest::RedeemableChests() > 1;
  std::optional<SkipChestOpening> skipOpeningScreen;
  if (several) skipOpeningScreen.emplace();
  for (const int slotId : toOpen) OpenChest(slotId, true);
  GoalChest::RedeemAllGoalChests(several);
}

// The queue

// The first countdown can only start in the future if the clock was ahead. The others follow it, so move them as well.
void ChestSaveContainer::BeginQueue() {
  if (!GameClock::IsTrusted()) return;
  std::optional<int64_t> firstStart;
  for (const ChestSlotInfo& slot : chestSlotInfos.slots)
    if (slot.IsCounting()) firstStart = std::min(firstStart.value_or(slot.countdownStartTime), slot.countdownStartTime);
  const int64_t ahead = firstStart ? *firstStart - GameClock::UtcNowTicks() : 0;
  if (ahead <= 0) return;
  for (ChestSlotInfo& slot : chestSlotInfos.slots) {
    if (!slot.IsCounting()) continue;
    slot.countdownStartTime -= ahead;
    slot.ScheduleReadyNotification();
  }
  SaveChestSlots();
}

void ChestSaveContainer::SpeedUpQueueChests(const ChestSlotInfo& spedUp, int64_t ticks) {
  for (ChestSlotInfo& slot : chestSlotInfos.slots) {
    if (&slot == &spedUp || !slot.IsCounting() || slot.countdownStartTime < spedUp.CountdownEnd()) continue;
    slot.countdownStartTime -= ticks;
    slot.ScheduleReadyNotification();
  }
  SaveChestSlots();
}

int ChestSaveContainer::QueueNumber() const {
  return int(std::ranges::count_if(chestSlotInfos.slots, [](const auto& slot) { return slot.inQueue >= 0; }));
}

int64_t ChestSaveContainer::QueueEnd() const {
  int64_t end = GameClock::UtcNowTicks();
  for (const ChestSlotInfo& slot : chestSlotInfos.slots)
    if (slot.IsCounting()) end = std::max(end, slot.CountdownEnd());
  return end;
}

int ChestSaveContainer::QueueNextChestStartTimeSeconds() const {
  return int((QueueEnd() - GameClock::UtcNowTicks()) / TimeSpan::perSecond);
}

// Queries

int ChestSaveContainer::NumOccupiedSlots() const {
  return int(std::ranges::count_if(chestSlotInfos.slots, [](const auto& slot) { return !slot.IsFree(); }));
}

bool ChestSaveContainer::SlotsFull() const {
  if (NumEmptySlots() == 0) return true;
  Chests::chestsFullReminderShown = false;
  return false;
}

bool ChestSaveContainer::InCountdown() const {
  return std::ranges::any_of(chestSlotInfos.slots, [](const auto& slot) { return !slot.IsFree() && slot.inCountdown; });
}

bool ChestSaveContainer::HasAnyCountdown() { return Available() && Instance()->InCountdown(); }

bool ChestSaveContainer::ChestInSlot(int slot, int chestID) const {
  if (slot < 0 || slot >= int(ChestSlotInfos::slotCount)) return false;
  const ChestSlotInfo& chest = chestSlotInfos.slots[slot];
  return chestID < 0 ? !chest.IsFree() : chest.chestId == chestID;
}

// The reminder

void ChestSaveContainer::CheckAndSetNotification() {
  if (NotificationsManager* notifications = NotificationsManager::OfGame(); notifications && !InCountdown()) {
    const bool localized = LocalizationManager::IsActive();
    notifications->ScheduleNotification(ChestSlotInfo::NOTIFICATION_SECONDS_CHEST_REMINDER,
                                        localized ? "notifForgotChestTitle" : "Oops! You forgot to unlock a chest!",
                                        localized ? "notifForgotChestMessage" : "Come and unlock your chest.",
                                        ChestSlotInfo::NOTIFICATION_ID_CHEST_REMINDER, "Chest");
  }
  CheckAndRemoveNotification();  // cancels it at once if no chest is locked
}

void ChestSaveContainer::CheckAndRemoveNotification() {
  const auto isLocked = [](const ChestSlotInfo& slot) { return !slot.IsFree() && !slot.readyToOpen; };
  if (std::ranges::any_of(chestSlotInfos.slots, isLocked)) return;
  if (NotificationsManager* notifications = NotificationsManager::OfGame())
    notifications->CancelNotification(ChestSlotInfo::NOTIFICATION_ID_CHEST_REMINDER);
}

void ChestSaveContainer::OnFocus(bool focused) {
  if (IfAvailable() != this) return;
  if (focused) return CheckAndRemoveNotification();
  SaveChestSlots();
  CheckAndSetNotification();
}
