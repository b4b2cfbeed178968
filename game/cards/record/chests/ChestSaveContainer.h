#pragma once
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/shared/core/Singleton.h"

enum class ChestType : int;

// The player's four places for chests. This component is on the object of the match controller, which adds the chests
// won in matches; the home page shows them. While the remote value `AutoOpenChests` is on, chests don't wait for the
// player: `DailyChestUnlocks` a day open by themselves.
class ChestSaveContainer : public StrictSingleton<ChestSaveContainer> {
 public:
  static inline Event<int> OnPlaced;  // there is a chest to be shown in this place
  ChestSlotInfos chestSlotInfos;
  ChestSlotInfo* Slot(int slotId);  // none while it is free

  ChestSaveContainer() { autoFlagDDOL = false; }

  static ChestSlotInfo CreateChestSlotInfo(ChestType chestId, int arenaID);
  // Gives a new chest a place. One that was loaded has its own, and is only shown there.
  bool AddChestToChestSlot(ChestSlotInfo chestSlotInfo);  // false: all places are taken
  bool CanClaimMoreChests();                              // today
  static bool CheckForDailyChestReset();                  // true when a new day has begun

  // Stored in a file of their own
  void PopulateStandardMenuChests();
  void ReadChestDataFromMemory();  // from that file, in place of the chests held here
  static void SetChestsFromJson(const std::string& json);
  static std::string GetChestsAsJson();
  // Writes only the file: without SetChestsFromJson() the chests held here soon replace it.
  static void SaveChestSlotsFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  void SaveChestSlots();
  void UpdateChest() { SaveChestSlots(); }
  void ClearChestSlots();

  // Opening
  bool OpenChest(int slotId, bool giveRuby);  // false, and it stays, when its contents are unknown
  void OpenWaitingChests();

  // The queue
  void BeginQueue();  // the first countdown, if it would begin later than now
  void SpeedUpQueueChests(const ChestSlotInfo& behind, int64_t ticks);
  int QueueNumber() const;
  int64_t QueueEnd() const;  // ticks at which the last countdown ends; now if there is none
  int QueueNextChestStartTimeSeconds() const;

  int NumEmptySlots() const { return int(ChestSlotInfos::places) - NumOccupiedSlots(); }
  int NumOccupiedSlots() const;
  bool IsEmpty() const { return NumOccupiedSlots() == 0; }
  bool SlotsFull() const;  // false: the player is told again once they are
  bool InCountdown() const;
  static bool HasAnyCountdown();
  bool ChestInSlot(int slot, int chestID) const;  // below 0: any

  // A player who leaves with a chest waiting and none counting down is reminded.
  void CheckAndSetNotification();
  void CheckAndRemoveNotification();

  void OnCreate() override;
  void OnFocus(bool focused) override;
  MEMBERS(ChestSaveContainer, Component)
};
