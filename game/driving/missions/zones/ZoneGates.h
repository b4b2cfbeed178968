#pragma once
#include "engine/interface/Pointer.h"
#include "game/shared/core/EventManager.h"

// Raises the wall before the first land that the player may not enter.
class ZoneGates : public Component, public Tandrel::IEventNotifiable {
 public:
  std::vector<Ref<SceneObject>> zoneWalls;  // by the number of the first closed zone; several may share a wall

  void UpdateGates();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(ZoneGates, Component, zoneWalls)
};

// A gate in such a wall: says which zone lies behind it. A player who taps it, or stops before it in free roam, may
// open the zone for this ride by watching an advertisement.
class ZoneGateDisplay : public Component, public PointerTarget, public Tandrel::IEventNotifiable {
 public:
  std::vector<Ref<SceneObject>> zoneQuads;  // by zone: only that of the zone behind it is shown
  int displayedZone = 0;
  std::vector<Ref<SceneObject>> freeRoamObjects;
  bool rewardedUnlockPending = false;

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

// The ground before a gate: a car that stops on it is made the offer, once until it leaves.
class ZoneUnlockTrigger : public Component {
 public:
  Ref<ZoneGateDisplay> gateScript;
  std::vector<Ref<Transform>> checkLock;  // colliders that have been offered it and are still here

  void OnTriggerStay(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(ZoneUnlockTrigger, Component, gateScript)
};
