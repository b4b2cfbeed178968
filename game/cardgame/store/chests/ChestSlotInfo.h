#pragma once
#include "game/Game.h"

enum class ChestType : int;

// A chest that the player has won, in one of his four places. It waits, counts down, counts down later (queued behind
// another one), or is ready.
struct ChestSlotInfo {
  static constexpr const char* NOTIFICATION_ID_CHEST_UNLOCK = "ChestUnlock";
  static constexpr const char* NOTIFICATION_ID_CHEST_REMINDER = "ChestReminder";
  static constexpr float NOTIFICATION_SECONDS_CHEST_REMINDER = 300;
  static constexpr int NOTIFICATION_MIN_TIME_TO_OPEN = 10;  // seconds; what opens sooner sends no message

  int slotId = -1;              // 0 to 3; −1: no chest here
  int chestId = -1;             // its kind
  int arenaId = -1;             // whose definition holds
  bool loadedFromSave = false;  // not won just now
  bool readyToOpen = false;
  bool inCountdown = false;        // also while queued
  int inQueue = -1;                // its place there; −1: not queued
  bool isNew = false;              // nobody has seen it yet
  int64_t countdownStartTime = 0;  // ticks; of a queued one in the future
  std::string pathToSprite;
  int costToOpen = 0;  // gems, before the countdown begins
  int timeToOpen = 0;  // seconds
  int specialCardGrantId = -1, specialCardGrantQuantity = -1;

  bool IsFree() const { return slotId < 0; }
  bool IsCounting() const { return inCountdown && !readyToOpen; }
  void InitializeAttributes();  // time, price and picture, by its kind
  int64_t TimeRemainingInSeconds() const;

  // From one state to the next; each is stored at once.
  void StartCountdown();
  void QueueChest();
  void FinishCountdown();
  void SpeedUpCountdown();  // by half an hour

  std::string ToString() const;
};
FIELDS(ChestSlotInfo, slotId, chestId, arenaId, loadedFromSave, readyToOpen, inCountdown, inQueue, isNew,
       countdownStartTime, pathToSprite, costToOpen, timeToOpen, specialCardGrantId, specialCardGrantQuantity)

struct ChestSlotInfos {
  std::vector<ChestSlotInfo> slots = std::vector<ChestSlotInfo>(4);
};
FIELDS(ChestSlotInfos, slots)
