#pragma once
#include "game/shared/core/EventManager.h"

// A loose object that returns to its original position whenever the game state changes. Not used so far.
class ResetObject : public Component, public Tandrel::IEventNotifiable {
 public:
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnQuit() override;
  MEMBERS(ResetObject, Component)

 private:
  vec3 resetObjectTransformPosition{0};
  quat resetObjectTransformRotation{1, 0, 0, 0};
};
