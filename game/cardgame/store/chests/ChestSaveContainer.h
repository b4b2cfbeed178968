#pragma once
#include "game/cardgame/store/chests/ChestSlotInfo.h"
#include "game/core/Singleton.h"

// The player's four places for chests. It lives beside the match controller, so that a match can put in what was won.
class ChestSaveContainer : public StrictSingleton<ChestSaveContainer> {
 public:
  ChestSlotInfos chestSlotInfos;

  static ChestSlotInfo CreateChestSlotInfo(ChestType chestId, int arenaID);
  bool AddChestToChestSlot(ChestSlotInfo chestSlotInfo);  // false: all places are taken
  bool CanClaimMoreChests();                              // today, where chests open by themselves
  bool CheckForDailyChestReset();                         // true when a new day has begun

  void PopulateStandardMenuChests();
  void ReadChestDataFromMemory();
  static void SetChestsFromJson(const std::string& json);
  static std::string GetChestsAsJson();
  static void SaveChestSlotsFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  void SaveChestSlots();
  void UpdateChest() { SaveChestSlots(); }
  void ClearChestSlots();

  void OpenChest(int slotId, bool giveRuby);
  void OpenWaitingChests();
  void SpeedUpQueueChests(int seconds);
  int QueueNumber() const;
  int QueueNextChestStartTimeSeconds() const;

  int NumEmptySlots() const;
  int NumOccupiedSlots() const;
  bool IsEmpty() const { return NumOccupiedSlots() == 0; }
  bool SlotsFull() const;
  bool InCountdown() const;
  static bool HasAnyCountdown();
  bool ChestInSlot(int slot, int chestID) const;  // below 0: any

  void CheckAndSetNotification();
  void CheckAndRemoveNotification();

  MEMBERS(ChestSaveContainer, Component)
};
