#pragma once
#include "game/Game.h"

// Creates and destroys objects for UI events. Not used so far.
class Instantiate : public Component {
 public:
  void InstatiatePrefab(const SceneObject* prefab) { CopyObject(prefab); }
  void DestroyThis(SceneObject* target) { Destroy(target); }
  MEMBERS(Instantiate, Component)
};
