#pragma once
#include "game/shared/core/EventManager.h"

// Veils the lands of the city that the player may not enter yet.
class MapZoneSwitch : public Component, public Tandrel::IEventNotifiable {
 public:
  int currentPlayerZone = 0;                   // at the last update
  std::vector<Ref<SceneObject>> zoneOverlays;  // one for each zone, in their order

  void UpdateMap();
  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(MapZoneSwitch, Component, zoneOverlays)
};
