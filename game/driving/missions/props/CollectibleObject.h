#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// Something to find in the open city: the player's car drives through it, and it is gone.
class CollectibleObject : public Component {
 public:
  // The effect shown when it is taken, which also tells what it is: "StarCollected", "GemCollected",
  // "CarPartCollected", or none for a barrel.
  std::string effectName;
  Ref<SceneObject> Child;  // what can be seen of it; turns
  bool particleInstantiated = false, collected = false;

  void OnEnable() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(CollectibleObject, Component, effectName, Child)

 private:
  static bool IsHisOwnCar(const Collider& other);
  void ShowEffect();
  void Take();
};
