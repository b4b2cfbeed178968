#pragma once
#include "game/shared/core/Singleton.h"

// Queues windows that open by themselves in the garage, so that they appear one at a time and never over a guide.
class ScreenQueue : public Singleton<ScreenQueue> {
 public:
  // In the order in which they open. `Messages` asks whether the game may send notifications.
  enum Kind { NewZone, Messages, NewSeason, QuestRewards, RemoveAds, StarterPack, CrateGuide, OfferShop };

  // Calls `open` once the garage is shown and no other window is open. Each kind is queued only once, and a later call
  // replaces an earlier one. The welcome to a new zone also opens on the map.
  static void OpenWhenFree(Kind kind, Action<> open);
  static bool IsFree();

  // The welcome to a new zone, and the question whether the game may send notifications, stay due until the player has
  // answered them, even after a restart of the game.
  static void ScheduleWelcome(int zone);
  static void MarkWelcomeRead();
  static void QueueDueWindows();

  // In play scripts, offers and the reminder at the start don't open before the step "offers".
  static inline bool offersAllowed = false;
  static bool IsBlockedByScript();

  void OnUpdate() override;
  MEMBERS(ScreenQueue, Component)

 private:
  bool MayOpen(Kind kind) const;
  std::map<Kind, Action<>> waiting;
  float idleTime = 0;     // seconds for which the screen has been free for a waiting window
  bool offered = false;   // an offer has opened during this visit to the garage: no second one
  bool guided = false;    // the crate guide has run during this visit: the shop doesn't open by itself
  bool welcomed = false;  // the player was welcomed to a new zone: no offers until they have driven there
};
