#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A chest that the player has won, in one of the four chest slots. It is locked, counting down, queued behind another
// countdown, or ready to open. All times are trusted times.
struct ChestSlotInfo {
  static constexpr const char* NOTIFICATION_ID_CHEST_UNLOCK = "ChestUnlock";  // followed by the number of the slot
  static constexpr const char* NOTIFICATION_ID_CHEST_REMINDER = "ChestReminder";
  static constexpr float NOTIFICATION_SECONDS_CHEST_REMINDER = 300;
  static constexpr int NOTIFICATION_MIN_TIME_TO_OPEN = 10;  // seconds; chests that open sooner send no notification
  static constexpr int speedUpSeconds = 1800;               // saved by watching an ad

  int slotId = -1;   // 0 to 3; −1: the slot is empty
  int chestId = -1;  // a ChestType
  int arenaId = -1;  // the arena whose definition applies
  bool loadedFromSave = false;
  bool readyToOpen = false;
  bool inCountdown = false;        // also while queued
  int inQueue = -1;                // its number in the queue; −1: it was not queued
  bool isNew = false;              // the player hasn't seen it yet
  int64_t countdownStartTime = 0;  // ticks; in the future while it is queued
  std::string pathToSprite;
  int costToOpen = 0;  // gems for opening it without a countdown
  int timeToOpen = 0;  // seconds
  int specialCardGrantId = -1, specialCardGrantQuantity = -1;

  bool IsFree() const { return slotId < 0; }
  bool IsSmall() const { return timeToOpen < NOTIFICATION_MIN_TIME_TO_OPEN; }   // it takes seconds, not hours
  bool IsCounting() const { return !IsFree() && inCountdown && !readyToOpen; }  // running or queued
  bool IsQueued() const;                                                        // its countdown hasn't started
  void InitializeAttributes();  // sets time, price and picture by its type
  int64_t CountdownEnd() const { return countdownStartTime + timeToOpen * TimeSpan::perSecond; }  // ticks
  TimeSpan TimeRemaining() const;  // below 0 when it is over
  int TimeRemainingInSeconds() const { return int(TimeRemaining().ticks / TimeSpan::perSecond); }

  // State changes. Each one is saved.
  void StartCountdown();
  void QueueChest();
  void FinishCountdown();  // even if there is time left
  void SpeedUpCountdown();

  // The notification that tells the player that the chest is ready.
  void ScheduleReadyNotification() const;
  void CancelReadyNotification() const;

  std::string ToString() const;
};
FIELDS(ChestSlotInfo, slotId, chestId, arenaId, loadedFromSave, readyToOpen, inCountdown, inQueue, isNew,
       countdownStartTime, pathToSprite, costToOpen, timeToOpen, specialCardGrantId, specialCardGrantQuantity)

struct ChestSlotInfos {
  static constexpr size_t slotCount = 4;
  std::vector<ChestSlotInfo> slots = std::vector<ChestSlotInfo>(slotCount);
};
FIELDS(ChestSlotInfos, slots)
