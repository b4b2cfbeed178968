#include "game/cardgame/store/chests/ChestSaveContainer.h"

REGISTER(ChestSaveContainer)

ChestSlotInfo ChestSaveContainer::CreateChestSlotInfo(ChestType, int) {
  NotBuilt("ChestSaveContainer::CreateChestSlotInfo");
  return {};
}
bool ChestSaveContainer::AddChestToChestSlot(ChestSlotInfo) {
  NotBuilt("ChestSaveContainer::AddChestToChestSlot");
  return {};
}
bool ChestSaveContainer::CanClaimMoreChests() {
  NotBuilt("ChestSaveContainer::CanClaimMoreChests");
  return {};
}
bool ChestSaveContainer::CheckForDailyChestReset() {
  NotBuilt("ChestSaveContainer::CheckForDailyChestReset");
  return {};
}
void ChestSaveContainer::PopulateStandardMenuChests() { NotBuilt("ChestSaveContainer::PopulateStandardMenuChests"); }
void ChestSaveContainer::ReadChestDataFromMemory() { NotBuilt("ChestSaveContainer::ReadChestDataFromMemory"); }
void ChestSaveContainer::SetChestsFromJson(const std::string&) { NotBuilt("ChestSaveContainer::SetChestsFromJson"); }
std::string ChestSaveContainer::GetChestsAsJson() {
  NotBuilt("ChestSaveContainer::GetChestsAsJson");
  return {};
}
void ChestSaveContainer::SaveChestSlotsFromJson(const std::string&, bool) {
  NotBuilt("ChestSaveContainer::SaveChestSlotsFromJson");
}
void ChestSaveContainer::SaveChestSlots() { NotBuilt("ChestSaveContainer::SaveChestSlots"); }
void ChestSaveContainer::ClearChestSlots() { NotBuilt("ChestSaveContainer::ClearChestSlots"); }
void ChestSaveContainer::OpenChest(int, bool) { NotBuilt("ChestSaveContainer::OpenChest"); }
void ChestSaveContainer::OpenWaitingChests() { NotBuilt("ChestSaveContainer::OpenWaitingChests"); }
void ChestSaveContainer::SpeedUpQueueChests(int) { NotBuilt("ChestSaveContainer::SpeedUpQueueChests"); }
int ChestSaveContainer::QueueNumber() const {
  NotBuilt("ChestSaveContainer::QueueNumber");
  return {};
}
int ChestSaveContainer::QueueNextChestStartTimeSeconds() const {
  NotBuilt("ChestSaveContainer::QueueNextChestStartTimeSeconds");
  return {};
}
int ChestSaveContainer::NumEmptySlots() const {
  NotBuilt("ChestSaveContainer::NumEmptySlots");
  return {};
}
int ChestSaveContainer::NumOccupiedSlots() const {
  NotBuilt("ChestSaveContainer::NumOccupiedSlots");
  return {};
}
bool ChestSaveContainer::SlotsFull() const {
  NotBuilt("ChestSaveContainer::SlotsFull");
  return {};
}
bool ChestSaveContainer::InCountdown() const {
  NotBuilt("ChestSaveContainer::InCountdown");
  return {};
}
bool ChestSaveContainer::HasAnyCountdown() {
  NotBuilt("ChestSaveContainer::HasAnyCountdown");
  return {};
}
bool ChestSaveContainer::ChestInSlot(int, int) const {
  NotBuilt("ChestSaveContainer::ChestInSlot");
  return {};
}
void ChestSaveContainer::CheckAndSetNotification() { NotBuilt("ChestSaveContainer::CheckAndSetNotification"); }
void ChestSaveContainer::CheckAndRemoveNotification() { NotBuilt("ChestSaveContainer::CheckAndRemoveNotification"); }
