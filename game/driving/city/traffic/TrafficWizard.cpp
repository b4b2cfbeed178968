#include "game/driving/city/traffic/TrafficWizard.h"

#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"

REGISTER(TrafficWizard)
REGISTER(TrafficSystemEnabler)
REGISTER(NodeGen)

std::vector<TNode*> NodesOf(const std::vector<Ref<TrafficSystemPiece>>& pieces) {
  std::vector<TNode*> nodes;
  for (const auto& piece : pieces)
    if (piece)
      for (TNode* node : piece->object->AllInChildren<TNode>()) nodes.push_back(node);
  return nodes;
}

TrafficSegment::TrafficSegment(SceneObject* parent) : name(parent->name), parent(parent) {
  for (TNode* node : parent->AllInChildren<TNode>()) nodes.push_back(node);
  std::ranges::stable_sort(nodes, [](const auto& a, const auto& b) { return a->CompareTo(*b) < 0; });
}

TNode* TrafficSegment::GetFirstNode() const { return nodes.empty() ? nullptr : nodes.front().Get(); }

TNode* TrafficSegment::GetLastNode() const {
  if (nodes.empty()) Log("(TrafficWizard) There are no nodes in this segment: {}", name);
  for (const auto& node : nodes)
    if (node && node->GetConnectedNodes().empty()) return node.Get();
  return nullptr;
}

bool TrafficSegment::IsOf(const Type& type) const {
  const TNode* first = GetFirstNode();
  return first && &first->GetType() == &type;
}

bool TrafficSegment::IsForPeople() const { return IsOf(PedestrianNode::StaticType()); }

void TrafficSegment::ConnectToIntersections(const std::vector<TNode*>& intersectionNodes) {
  if (intersectionNodes.empty()) return Log("Intersection Nodes count is 0");
  if (!IsOf(TrafficSystemNode::StaticType())) return Log("Skipped non-traffic system node");
  TNode *last = GetLastNode(), *first = GetFirstNode();
  TrafficSystemNode* entry = TrafficWizard::GetNearestIntersectionNode(*first->transform, intersectionNodes);
  if (entry && !entry->IsConnected()) entry->AddNext(first);
  if (!last || !last->GetConnectedNodes().empty()) return;
  if (TrafficSystemNode* next = TrafficWizard::GetNearestIntersectionNode(*last->transform, intersectionNodes))
    last->AddNext(next);
}

void TrafficSegment::DoublyLinkNodes() {
  if (!IsForPeople()) return;
  TNode* current = GetFirstNode();
  for (size_t i = 0; i < nodes.size(); ++i) {
    const std::vector<TNode*> onwards = current->GetConnectedNodes();
    if (onwards.empty() || !onwards.front()) return;
    const std::vector<TNode*> back = onwards.front()->GetConnectedNodes();
    if (Contains(back, current)) return Log("Already doubly linked.");
    onwards.front()->AddNext(current);
    current = onwards.front();
  }
}

void TrafficSegment::MakeLoop() {
  TNode *last = GetLastNode(), *first = GetFirstNode();
  if (!last || !first) return Log("Cannot make loop with this segment, no empty last node");
  last->AddNext(first);
}

void TrafficWizard::OnCreate() {
  Setup();
  ConnectAllSegments();
}

void TrafficWizard::Setup() {
  trafficSystem = Find<TrafficSystem>();
  wizardParent = pedestrianMode ? pedestrianParent : trafficRoadsParent;
  FindTrafficSegments();
}

void TrafficWizard::FindTrafficSegments() {
  if (!wizardParent) return Log("Couldn't find TrafficWizard parent.");
  ReadSegments(*wizardParent);
}

// Goes through the lanes in the order of the parent's children, because a junction node only leads on to the first lane
// whose start it is nearest to.
void TrafficWizard::ConnectAllSegments() {
  const std::vector<TNode*> nodes = GetIntersectionNodes();
  // If all roads are linked already, skips the search for nodes, which would take long.
  const auto isOpen = [](const TNode* node) { return node && node->GetConnectedNodes().empty(); };
  const bool hasOpenEnd = std::ranges::any_of(nodes, isOpen);
  if (wizardParent)
    for (const SceneObject* child : wizardParent->Children())
      if (const auto segment = wizardSystem.find(child->name); segment != wizardSystem.end())
        if (hasOpenEnd || segment->second.GetLastNode()) segment->second.ConnectToIntersections(nodes);
  Log("All segments connected.");
}

TrafficSystemNode* TrafficWizard::GetNearestIntersectionNode(const Transform& from, const std::vector<TNode*>& nodes) {
  const vec3 position = from.WorldPosition();
  TNode* nearest = nullptr;
  float leastSqr = INFINITY;
  for (TNode* node : nodes) {
    if (!node || &node->GetType() != &TrafficSystemNode::StaticType()) continue;
    const vec3 offset = node->transform->WorldPosition() - position;
    const float distanceSqr = glm::dot(offset, offset);
    if (distanceSqr >= leastSqr) continue;
    leastSqr = distanceSqr;
    nearest = node;
  }
  return static_cast<TrafficSystemNode*>(nearest);
}
