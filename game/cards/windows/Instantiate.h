#pragma once
#include "game/Game.h"

// Lets UI events create and destroy objects.
class Instantiate : public Component {
 public:
  void InstatiatePrefab(const SceneObject* prefab) { CopyObject(prefab); }
  void DestroyThis(SceneObject* target) { Destroy(target); }
  MEMBERS(Instantiate, Component)
};
