#pragma once
#include "game/Game.h"
#include "game/driving/city/people/WalkPlan.h"

// Creates the paths of pedestrians from their plan when the city is loaded, as RoadNetwork does for cars.
class WalkNetwork : public Component {
 public:
  static constexpr int order = -5;  // after the junctions
  std::vector<PlannedStep> nodes;
  Ref<SceneObject> nodesParent, junctionsParent;

  void OnCreate() override;
  MEMBERS(WalkNetwork, Component, nodes, nodesParent, junctionsParent)
};
