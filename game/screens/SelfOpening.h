#pragma once
#include "game/core/Singleton.h"

// Windows that open in the garage by themselves wait here for each other, so that the player meets one at a time and
// none over a guide.
class SelfOpening : public Singleton<SelfOpening> {
 public:
  enum Kind { NewZone, Messages, RemoveAds, StarterPack, CrateGuide, OfferShop };  // who comes first

  // Calls `open` as soon as the garage is there and nothing stands above it. One of each kind can wait.
  static void WhenFree(Kind kind, Action<> open);
  static bool Free();
  static inline bool welcome = false;  // a play script meets them only after its step "offers"

  void OnUpdate() override;
  MEMBERS(SelfOpening, Component)

 private:
  std::map<Kind, Action<>> waiting;
  float calm = 0;  // seconds for which nothing has stood above the garage
  // One offer is enough for a visit, and the shop does not open by itself after a guide.
  bool offered = false, guided = false;
};
