#include "game/city/people/PedestrianWizard.h"

#include "game/city/people/PedestrianNode.h"
#include "game/city/people/PedestrianSystem.h"
#include "game/city/traffic/TrafficSystemPiece.h"

namespace Qv::PedestriansSystem {

REGISTER(PedestrianWizard)

void PedestrianSegment::ConnectToIntersections(const std::vector<TNode*>& intersectionNodes) {
  if (!intersectionNodes.empty()) TrafficSegment::ConnectToIntersections(intersectionNodes);
}

void PedestrianSegment::MakeLoop() {
  TNode *last = GetLastNode(), *first = GetFirstNode();
  if (!last) return LogError("No lastnode found which is not connected. Check if already looped/connected");
  if (!first) return LogError("No firstNode found check if is list empty.");
  last->AddNext(first);
}

void PedestrianWizard::OnCreate() {
  Setup();
  ConnectAllSegments();
}

void PedestrianWizard::Setup() {
  wizardParent = FindByName(wizardParentName);
  if (!wizardParent)
    if (const PedestrianSystem* people = PedestrianSystem::Instance())
      wizardParent = new SceneObject(wizardParentName, people->object);
  FindTrafficSegments();
}

void PedestrianWizard::FindTrafficSegments() {
  if (!wizardParent) return Log("Couldn't find Pedestrian Wizard parent.");
  wizardSystem.clear();
  for (SceneObject* child : wizardParent->Children()) wizardSystem.emplace(child->name, PedestrianSegment(child));
}

std::vector<TNode*> PedestrianWizard::GetIntersectionNodes() const {
  std::vector<TNode*> nodes;
  for (const auto& piece : intersections)
    if (piece)
      for (TNode* node : piece->object->AllInChildren<TNode>()) nodes.push_back(node);
  return nodes;
}

void PedestrianWizard::ConnectAllSegments() {
  const std::vector<TNode*> nodes = GetIntersectionNodes();
  for (auto& [name, segment] : wizardSystem) segment.ConnectToIntersections(nodes);
  Log("All segments connected.");
}

void PedestrianWizard::ConnectCurrentSegment() {
  const auto segment = wizardSystem.find(currentSegment);
  if (segment == wizardSystem.end() || segment->second.IsOf(PedestrianNode::StaticType()))
    return LogError("Segment does not exist.");
  segment->second.ConnectToIntersections(GetIntersectionNodes());
}

void PedestrianWizard::DoublyLinkSegment() {
  const auto segment = wizardSystem.find(currentSegment);
  if (segment == wizardSystem.end()) return LogError("Segment does not exist");
  segment->second.DoublyLinkNodes();
}

void PedestrianWizard::DoublyLinkAllSegments() {
  for (auto& [name, segment] : wizardSystem) segment.DoublyLinkNodes();
}

void PedestrianWizard::LoopSegment() {
  const auto segment = wizardSystem.find(currentSegment);
  if (segment == wizardSystem.end()) return LogError("Segment does not exist.");
  segment->second.MakeLoop();
}

void PedestrianWizard::OnHierarchyChanged() {
  if (wizardParent) Log("{} : {} : {}", wizardParent->name, wizardParent->Children().size(), wizardSystem.size());
}

}  // namespace Qv::PedestriansSystem
