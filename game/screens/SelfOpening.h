#pragma once
#include "game/core/Singleton.h"

// Windows that open in the garage by themselves wait here for each other, so that the player meets one at a time and
// none over a guide.
class SelfOpening : public Singleton<SelfOpening> {
 public:
  // Who comes first
  enum Kind { NewZone, Messages, NewSeason, QuestRewards, RemoveAds, StarterPack, CrateGuide, OfferShop };

  // Calls `open` as soon as the garage is there and nothing stands above it. One of each kind can wait. A new zone also
  // greets on the map.
  static void WhenFree(Kind kind, Action<> open);
  static bool Free();

  // A player who closes the game before he has seen it meets it the next time: the welcome to that zone, and the
  // question whether the game may send messages.
  static void OweWelcome(int zone);
  static void OweMessages();
  static void QueueOwed();

  static inline bool welcome = false;  // a play script meets them only after its step "offers"

  void OnUpdate() override;
  MEMBERS(SelfOpening, Component)

 private:
  static bool NothingAbove();
  std::map<Kind, Action<>> waiting;
  float calm = 0;  // seconds for which nothing has stood above the garage
  // One offer is enough for a visit, and the shop does not open by itself after a guide.
  bool offered = false, guided = false;
};
