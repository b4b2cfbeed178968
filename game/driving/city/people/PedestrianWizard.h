#pragma once
#include "game/driving/city/traffic/TrafficWizard.h"

namespace Qv::PedestriansSystem {

// A chain of nodes for pedestrians.
class PedestrianSegment : public TrafficSegment {
 public:
  using TrafficSegment::TrafficSegment;
  void ConnectToIntersections(const std::vector<TNode*>& intersectionNodes);
  void MakeLoop();
};
using PedestrianWizardSystem = std::map<std::string, PedestrianSegment>;

// The counterpart of TrafficWizard for pavements: connects chains of nodes to junctions. The city doesn't use it,
// because WalkNetwork creates the nodes with all their links.
class PedestrianWizard : public SegmentWizard<PedestrianSegment> {
 public:
  static constexpr int order = 10;  // after the nodes
  static constexpr const char* wizardParentName = "PedestrianWizard";
  Ref<SceneObject> wizardParent, pedestrianNodePrefab;

  void Setup();
  void FindTrafficSegments();
  void ConnectAllSegments();
  void OnHierarchyChanged();

  void OnCreate() override;
  MEMBERS(PedestrianWizard, Component, pedestrianNodePrefab, intersections, currentSegment)
};

}  // namespace Qv::PedestriansSystem
