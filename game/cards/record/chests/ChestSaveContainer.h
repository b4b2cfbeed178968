#pragma once
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/shared/core/Singleton.h"

enum class ChestType : int;

// Keeps the chests in the player's four chest slots. The object of the match controller has this component and adds the
// chests won in matches; the home page shows them. While the remote value `AutoOpenChests` is on, up to
// `DailyChestUnlocks` chests a day open automatically.
class ChestSaveContainer : public StrictSingleton<ChestSaveContainer> {
 public:
  static inline Event<int> OnPlaced;  // a chest must now be shown in this slot
  ChestSlotInfos chestSlotInfos;
  ChestSlotInfo* Slot(int slotId);  // null if the slot is empty

  ChestSaveContainer() { autoFlagDDOL = false; }

  static ChestSlotInfo CreateChestSlotInfo(ChestType chestId, int arenaID);
  // Puts a new chest into a free slot. A loaded chest already has a slot and is only shown there.
  bool AddChestToChestSlot(ChestSlotInfo chestSlotInfo);  // false: it can't be added now
  bool CanClaimMoreChests();                              // today
  static bool CheckForDailyChestReset();                  // on a new day, resets the count and returns true

  // Saving and loading. The chests have a file of their own.
  void PopulateStandardMenuChests();  // reads the file, and raises OnPlaced for each chest
  void ReadChestDataFromMemory();     // from the file, despite the name; replaces the current chests
  static void SetChestsFromJson(const std::string& json);
  static std::string GetChestsAsJson();
  // Only writes the file. Call SetChestsFromJson() as well, or the next save overwrites it with the current chests.
  static void SaveChestSlotsFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  void SaveChestSlots();
  void UpdateChest() { SaveChestSlots(); }
  void ClearChestSlots();

  // Opening
  // `giveRuby` includes the chest's gems. Returns false if the chest can't be opened now; it then stays in its slot.
  bool OpenChest(int slotId, bool giveRuby);
  void OpenWaitingChests();

  // The queue: the countdown of a queued chest starts when that of the chest before it ends.
  void BeginQueue();  // starts the first countdown now if it was to start later
  // Starts the countdowns after that of `spedUp` earlier by `ticks`.
  void SpeedUpQueueChests(const ChestSlotInfo& spedUp, int64_t ticks);
  int QueueNumber() const;                     // for the next chest that is queued
  int64_t QueueEnd() const;                    // ticks at which the last countdown ends; now if there is none
  int QueueNextChestStartTimeSeconds() const;  // the same, in seconds from now

  int NumEmptySlots() const { return int(ChestSlotInfos::slotCount) - NumOccupiedSlots(); }
  int NumOccupiedSlots() const;
  bool IsEmpty() const { return NumOccupiedSlots() == 0; }
  bool SlotsFull() const;                         // if one is free, the reminder may be shown again
  bool InCountdown() const;                       // whether any chest is counting down or queued
  static bool HasAnyCountdown();                  // the same; false if there is no container
  bool ChestInSlot(int slot, int chestID) const;  // a `chestID` below 0: any chest

  // The reminder for players who leave while a chest is locked and no countdown is running.
  void CheckAndSetNotification();
  void CheckAndRemoveNotification();  // if no chest is locked

  void OnCreate() override;
  void OnFocus(bool focused) override;
  MEMBERS(ChestSaveContainer, Component)
};
