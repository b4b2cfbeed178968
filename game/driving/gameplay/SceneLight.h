#pragma once
#include "engine/draw/View.h"
#include "game/shared/core/EventManager.h"

// The light of a scene. In menus and on loading screens its shadows aren't updated, which saves time. Otherwise they
// follow the camera.
class SceneLight : public Component, public Tandrel::IEventNotifiable {
 public:
  MEMBERS(SceneLight, Component)

  void OnCreate() override { initialShadows = View::shadows; }
  void OnStart() override;
  void OnDestroy() override { View::shadows = initialShadows; }
  void OnEventHappend(Tandrel::EventType type) override;

 private:
  void Apply();
  bool initialShadows = true;
};
