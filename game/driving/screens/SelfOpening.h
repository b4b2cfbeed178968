#pragma once
#include "game/shared/core/Singleton.h"

// Windows that open in the garage by themselves wait here for each other, so that the player meets one at a time and
// none over a guide.
class SelfOpening : public Singleton<SelfOpening> {
 public:
  // In the order in which waiting windows open
  enum Kind { NewZone, Messages, NewSeason, QuestRewards, RemoveAds, StarterPack, CrateGuide, OfferShop };

  // Calls `open` as soon as the garage is shown and no other window is open. One of each kind can wait. The welcome to
  // a new zone also opens on the map.
  static void WhenFree(Kind kind, Action<> open);
  static bool Free();

  // Two windows that the player must answer, after a restart of the game if need be: the welcome to a zone, and the
  // question whether the game may send messages.
  static void OweWelcome(int zone);
  static void WelcomeIsRead();
  static void QueueOwed();

  // A play script meets offers, and what waits for the player at the start, only after its step "offers".
  static inline bool welcome = false;
  static bool InScriptsWay();

  void OnUpdate() override;
  MEMBERS(SelfOpening, Component)

 private:
  std::map<Kind, Action<>> waiting;
  float calm = 0;  // seconds for which nothing has stood above the garage
  // One offer is enough for a visit, and the shop does not open by itself after a guide.
  bool offered = false, guided = false;
  bool greeted = false;  // to a new zone: nothing is offered until he has driven there
};
