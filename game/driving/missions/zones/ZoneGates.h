#pragma once
#include "engine/interface/Pointer.h"
#include "game/shared/core/EventManager.h"

// Shows the wall in front of the first zone that the player may not enter.
class ZoneGates : public Component, public Tandrel::IEventNotifiable {
 public:
  std::vector<Ref<SceneObject>> zoneWalls;  // by the number of the first locked zone; several zones may share a wall

  void UpdateGates();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(ZoneGates, Component, zoneWalls)
};

// A gate in such a wall, which shows the zone behind it. In free roaming, a player who taps it or stops in front of it
// can unlock the zone by watching an ad. The zone is locked again when the player returns to the garage. With the
// season pass, all zones are open in free roaming, so no gate is shown.
class ZoneGateDisplay : public Component, public PointerTarget, public Tandrel::IEventNotifiable {
 public:
  std::vector<Ref<SceneObject>> zoneQuads;  // by zone; only the one for `displayedZone` is shown
  int displayedZone = 0;
  std::vector<Ref<SceneObject>> freeRoamObjects;  // only shown in free roaming
  bool rewardedUnlockPending = false;             // an ad was requested, but hasn't unlocked the zone yet

  void UpdateGate();
  void WatchAdForUnlock();
  bool TakesPress() const override { return true; }
  void OnClick(const PointerEvent&) override { WatchAdForUnlock(); }
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(ZoneGateDisplay, Component, zoneQuads, displayedZone, freeRoamObjects, WatchAdForUnlock)

 private:
  void AskForAd(const std::string& roomCode);
};

// The ground in front of a gate. A car that stops there triggers the offer, but only once until it leaves.
class ZoneUnlockTrigger : public Component {
 public:
  Ref<ZoneGateDisplay> gateScript;
  std::vector<Ref<Transform>> checkLock;  // colliders that have triggered the offer and are still inside

  void OnTriggerStay(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(ZoneUnlockTrigger, Component, gateScript)
};
