#pragma once
#include "game/Game.h"

// A wall that breaks apart when the player's car hits it. Not used so far.
class TargetHit : public Component {
 public:
  std::vector<Ref<SceneObject>> Wallbreakthrough;  // its pieces

  void ResetTargets();  // restores the wall, with all pieces unrotated
  void OnStart() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TargetHit, Component, Wallbreakthrough, ResetTargets)

 private:
  std::vector<vec3> WallbreakthroughOriginalLocations;
};
