#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A chest that the player has won, in one of his four places. It waits, counts down, counts down later (queued behind
// another one), or is ready. All times are those of the trusted clock.
struct ChestSlotInfo {
  static constexpr const char* NOTIFICATION_ID_CHEST_UNLOCK = "ChestUnlock";  // and the number of the place
  static constexpr const char* NOTIFICATION_ID_CHEST_REMINDER = "ChestReminder";
  static constexpr float NOTIFICATION_SECONDS_CHEST_REMINDER = 300;
  static constexpr int NOTIFICATION_MIN_TIME_TO_OPEN = 10;  // seconds; what opens sooner sends no message
  static constexpr int speedUpSeconds = 1800;               // for watching an advertisement

  int slotId = -1;              // 0 to 3; −1: no chest here
  int chestId = -1;             // its kind
  int arenaId = -1;             // the arena whose definition applies
  bool loadedFromSave = false;  // not won just now
  bool readyToOpen = false;
  bool inCountdown = false;        // also while queued
  int inQueue = -1;                // its place in the queue; −1: it was not queued
  bool isNew = false;              // nobody has seen it yet
  int64_t countdownStartTime = 0;  // ticks; in the future while it is queued
  std::string pathToSprite;
  int costToOpen = 0;  // gems, before the countdown begins
  int timeToOpen = 0;  // seconds
  int specialCardGrantId = -1, specialCardGrantQuantity = -1;

  bool IsFree() const { return slotId < 0; }
  bool IsSmall() const { return timeToOpen < NOTIFICATION_MIN_TIME_TO_OPEN; }  // it takes seconds, not hours
  bool IsCounting() const { return !IsFree() && inCountdown && !readyToOpen; }  // now or later
  bool IsQueued() const;                                                        // its countdown has not begun
  void InitializeAttributes();                                                  // time, price and picture, by its kind
  int64_t CountdownEnd() const { return countdownStartTime + timeToOpen * TimeSpan::perSecond; }  // ticks
  TimeSpan TimeRemaining() const;                                                                 // below 0: it is over
  int TimeRemainingInSeconds() const { return int(TimeRemaining().ticks / TimeSpan::perSecond); }

  // From one state to the next; each is stored.
  void StartCountdown();
  void QueueChest();
  void FinishCountdown();  // also before its time
  void SpeedUpCountdown();

  // The message that tells the player when it is ready.
  void PlanMessage() const;
  void CancelMessage() const;

  std::string ToString() const;
};
FIELDS(ChestSlotInfo, slotId, chestId, arenaId, loadedFromSave, readyToOpen, inCountdown, inQueue, isNew,
       countdownStartTime, pathToSprite, costToOpen, timeToOpen, specialCardGrantId, specialCardGrantQuantity)

struct ChestSlotInfos {
  static constexpr size_t places = 4;
  std::vector<ChestSlotInfo> slots = std::vector<ChestSlotInfo>(places);
};
FIELDS(ChestSlotInfos, slots)
