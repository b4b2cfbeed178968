#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// A collectible in the open city. The player picks it up by driving through it.
class CollectibleObject : public Component {
 public:
  // The effect that is shown when it is collected. It also decides what has been found: "StarCollected",
  // "GemCollected", "CarPartCollected", or empty for a barrel.
  std::string effectName;
  Ref<SceneObject> Child;  // the visible part, which spins
  bool particleInstantiated = false, collected = false;

  void OnEnable() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(CollectibleObject, Component, effectName, Child)

 private:
  static bool IsLocalPlayersCar(const Collider& other);
  void ShowEffect();
  void Take();
};
