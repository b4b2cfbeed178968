#pragma once
#include "game/driving/city/traffic/TNode.h"

class TrafficSystem;
class TrafficSystemNode;
class TrafficSystemPiece;

std::vector<TNode*> NodesOf(const std::vector<Ref<TrafficSystemPiece>>& pieces);

// A chain of nodes between two junctions, sorted by name.
class TrafficSegment {
 public:
  std::string name;
  Ref<SceneObject> parent;
  std::vector<Ref<TNode>> nodes;

  TrafficSegment() = default;
  explicit TrafficSegment(SceneObject* parent);
  TNode* GetFirstNode() const;  // null if there are no nodes
  TNode* GetLastNode() const;   // the first one that leads nowhere; null if there is none
  bool IsOf(const Type& type) const;
  bool IsForPeople() const;
  void ConnectToIntersections(const std::vector<TNode*>& intersectionNodes);
  void DoublyLinkNodes();
  void MakeLoop();
};

// Shared by the wizards for lanes and for pavements: segments by name, and the one being edited.
template <class Segment>
class SegmentWizard : public Component {
 public:
  std::vector<Ref<TrafficSystemPiece>> intersections;
  std::string currentSegment;
  std::map<std::string, Segment> wizardSystem;

  std::vector<TNode*> GetIntersectionNodes() const { return NodesOf(intersections); }
  void ConnectCurrentSegment() {  // only for lanes
    Segment* segment = Lookup(wizardSystem, currentSegment);
    if (!segment || segment->IsForPeople()) return LogError("Segment does not exist.");
    segment->ConnectToIntersections(GetIntersectionNodes());
  }
  void DoublyLinkSegment() {
    if (Segment* segment = Lookup(wizardSystem, currentSegment)) return segment->DoublyLinkNodes();
    LogError("Segment does not exist");
  }
  void DoublyLinkAllSegments() {
    for (auto& [name, segment] : wizardSystem) segment.DoublyLinkNodes();
  }
  void LoopSegment() {
    if (Segment* segment = Lookup(wizardSystem, currentSegment)) return segment->MakeLoop();
    LogError("Segment does not exist.");
  }

 protected:
  void ReadSegments(const SceneObject& parent) {
    wizardSystem.clear();
    for (SceneObject* child : parent.Children()) wizardSystem.emplace(child->name, Segment(child));
  }
};
using WizardSystem = std::map<std::string, TrafficSegment>;

// Connects both ends of lanes without links to the nearest junction nodes when the city is loaded. The city has no such
// lanes, because RoadNetwork links them all. The other functions are for tools that lay out roads.
class TrafficWizard : public SegmentWizard<TrafficSegment> {
 public:
  static constexpr int order = 10;  // after the nodes
  Ref<SceneObject> trafficRoadsParent, pedestrianParent, wizardParent;
  Ref<TrafficSystem> trafficSystem;
  Ref<SceneObject> trafficNodePrefab, pedestrianNodePrefab;
  bool pedestrianMode = false;

  void Setup();
  void FindTrafficSegments();
  void ConnectAllSegments();
  static TrafficSystemNode* GetNearestIntersectionNode(const Transform& from, const std::vector<TNode*>& nodes);

  void OnCreate() override;
  MEMBERS(TrafficWizard, Component, trafficRoadsParent, pedestrianParent, trafficNodePrefab, pedestrianNodePrefab,
          intersections, currentSegment, pedestrianMode)
};

// Activates the traffic, which is inactive in content.
class TrafficSystemEnabler : public Component {
 public:
  Ref<SceneObject> trafficSystem;
  void OnCreate() override {
    if (trafficSystem) trafficSystem->SetActive(true);
  }
  MEMBERS(TrafficSystemEnabler, Component, trafficSystem)
};

// A marker of the tools that lay out roads.
class NodeGen : public Component {
 public:
  std::string roadName;
  MEMBERS(NodeGen, Component, roadName)
};
