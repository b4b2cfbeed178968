#include "game/driving/city/people/PedestrianWizard.h"

#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianSystem.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"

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
  ReadSegments(*wizardParent);
}

void PedestrianWizard::ConnectAllSegments() {
  const std::vector<TNode*> nodes = GetIntersectionNodes();
  for (auto& [name, segment] : wizardSystem) segment.ConnectToIntersections(nodes);
  Log("All segments connected.");
}

void PedestrianWizard::OnHierarchyChanged() {
  if (wizardParent) Log("{} : {} : {}", wizardParent->name, wizardParent->Children().size(), wizardSystem.size());
}

}  // namespace Qv::PedestriansSystem
