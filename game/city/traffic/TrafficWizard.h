#pragma once
#include "game/city/traffic/TNode.h"

class TrafficSystem;
class TrafficSystemNode;
class TrafficSystemPiece;

// A chain of nodes between two crossings, in the order of their names.
class TrafficSegment {
 public:
  std::string name;
  Ref<SceneObject> parent;
  std::vector<Ref<TNode>> nodes;

  TrafficSegment() = default;
  explicit TrafficSegment(SceneObject* parent);
  TNode* GetFirstNode() const;  // none in an empty one
  TNode* GetLastNode() const;   // the first without a way on
  bool IsOf(const Type& type) const;
  void ConnectToIntersections(const std::vector<TNode*>& intersectionNodes);
  void DoublyLinkNodes();
  void MakeLoop();
};
using WizardSystem = std::map<std::string, TrafficSegment>;

// Joins the lanes to the crossings when the city is loaded: the nearest node of a crossing leads into each lane, and
// the lane's end to the nearest one there. The other operations are for those who lay out the roads.
class TrafficWizard : public Component {
 public:
  static constexpr int order = 10;  // after the nodes
  Ref<SceneObject> trafficRoadsParent, pedestrianParent, wizardParent;
  Ref<TrafficSystem> trafficSystem;
  Ref<SceneObject> trafficNodePrefab, pedestrianNodePrefab;
  std::vector<Ref<TrafficSystemPiece>> intersections;
  std::string currentSegment;
  bool pedestrianMode = false;
  WizardSystem wizardSystem;

  void Setup();
  void FindTrafficSegments();
  std::vector<TNode*> GetIntersectionNodes() const;
  void ConnectAllSegments();
  static TrafficSystemNode* GetNearestIntersectionNode(const Transform& from, const std::vector<TNode*>& nodes);
  void ConnectCurrentSegment();
  void DoublyLinkSegment();
  void DoublyLinkAllSegments();
  void LoopSegment();

  void OnCreate() override;
  MEMBERS(TrafficWizard, Component, trafficRoadsParent, pedestrianParent, trafficNodePrefab, pedestrianNodePrefab,
          intersections, currentSegment, pedestrianMode)
};

// Switches the traffic on that content keeps off.
class TrafficSystemEnabler : public Component {
 public:
  Ref<SceneObject> trafficSystem;
  void OnCreate() override {
    if (trafficSystem) trafficSystem->SetActive(true);
  }
  MEMBERS(TrafficSystemEnabler, Component, trafficSystem)
};

// A mark of the tools that lay out roads.
class NodeGen : public Component {
 public:
  std::string roadName;
  MEMBERS(NodeGen, Component, roadName)
};
