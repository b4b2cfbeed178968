#pragma once
#include "game/Game.h"
#include "game/driving/city/traffic/RoadPlan.h"

class TrafficSystemNode;
class TrafficWizard;

// Creates the lanes, junctions and traffic lights of the city from their plan when the city is loaded. Objects in the
// scene file would take up most of the loading time.
class RoadNetwork : public Component {
 public:
  static constexpr int order = -10;  // after TrafficSystem, before TrafficWizard and the cars
  std::vector<PlannedLane> lanes;
  std::vector<PlannedJunction> junctions;
  Ref<SceneObject> lanesParent, junctionsParent;
  Ref<TrafficWizard> wizard;

  void OnCreate() override;
  MEMBERS(RoadNetwork, Component, lanes, junctions, lanesParent, junctionsParent, wizard)

 private:
  void AddLane(size_t number);
  void AddTurns(size_t number);
  void AddJunction(const PlannedJunction& plan, size_t number);
  std::vector<std::vector<TrafficSystemNode*>> laneNodes;  // the nodes of each lane
};
