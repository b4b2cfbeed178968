#pragma once
#include "game/Game.h"
#include "game/driving/city/traffic/RoadPlan.h"

class TrafficSystemNode;
class TrafficWizard;

// Lays out the lanes, junctions and lights of the city from their plan when it is loaded. Written as objects in the
// scene's text, they would take up most of the loading time.
class RoadNetwork : public Component {
 public:
  static constexpr int order = -10;  // after the registry, before the wizard and the cars
  std::vector<PlannedLane> lanes;
  std::vector<PlannedJunction> junctions;
  Ref<SceneObject> lanesParent, junctionsParent;
  Ref<TrafficWizard> wizard;

  void OnCreate() override;
  MEMBERS(RoadNetwork, Component, lanes, junctions, lanesParent, junctionsParent, wizard)

 private:
  void LayLane(size_t number);
  void LayTurns(size_t number);
  void Build(const PlannedJunction& plan, size_t number);
  std::vector<std::vector<TrafficSystemNode*>> laid;  // the nodes of each lane
};
