#pragma once
#include "game/Game.h"

// The races that others in the room offer.
class LiveEventsScreen : public Component {
 public:
  void UpdateSetActive(bool isActive);
  void CreateLiveEvent();
  MEMBERS(LiveEventsScreen, Component, CreateLiveEvent)
};
