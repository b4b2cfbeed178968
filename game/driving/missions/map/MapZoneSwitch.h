#pragma once
#include "game/shared/core/EventManager.h"

// Covers the zones on the map that the player may not enter yet.
class MapZoneSwitch : public Component, public Tandrel::IEventNotifiable {
 public:
  int currentPlayerZone = 0;                   // at the last update
  std::vector<Ref<SceneObject>> zoneOverlays;  // one per zone

  void UpdateMap();
  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(MapZoneSwitch, Component, zoneOverlays)
};
