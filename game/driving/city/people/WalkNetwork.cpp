#include "game/driving/city/people/WalkNetwork.h"

#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"

REGISTER(WalkNetwork)

void WalkNetwork::OnCreate() {
  if (!nodesParent) return LogError("[WalkNetwork] has nowhere to lay the ways");
  std::vector<TrafficSystemIntersection*> junctions;
  if (junctionsParent) junctions = junctionsParent->AllInChildren<TrafficSystemIntersection>(Inactive::Include);
  SceneObject* pavements = new SceneObject("Pavements", nodesParent.Get());
  std::vector<PedestrianNode*> created;
  for (const PlannedStep& step : nodes) {
    SceneObject* object = new SceneObject(fmt::format("N{:04}", created.size()), pavements);
    object->transform->SetWorldPosition(step.position);
    created.push_back(object->Add<PedestrianNode>());
  }
  for (size_t i = 0; i < nodes.size(); ++i) {
    for (const int next : nodes[i].next) created[i]->m_nodes.push_back(created[next]);
    if (nodes[i].junction < 0 || nodes[i].junction >= int(junctions.size())) continue;
    created[i]->m_waitAtNode = true;
    junctions[nodes[i].junction]->m_pedestrianNodes.push_back(created[i]);
  }
  nodes.clear();
}
