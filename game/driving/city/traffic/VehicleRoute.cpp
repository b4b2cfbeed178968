// Finds a route for a traffic car to a chosen node, one node per frame.
#include "engine/draw/MeshRenderer.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

void TrafficSystemVehicle::CalculatePathToTake(TrafficSystemNode* a_nodeToPathTo) {
  if (!m_nextNode || m_calculatingPathToTake) return;
  m_nodeToPathTo = a_nodeToPathTo;
  if (!a_nodeToPathTo) return;
  m_calculatingPathToTake = true;
  Run(PlanRoute());
}

bool TrafficSystemVehicle::WasVisited(const TrafficSystemNode* node) const {
  return std::ranges::any_of(m_nodeToPathToAllNodesEverUsed, [&](const auto& visited) { return visited == node; });
}

void TrafficSystemVehicle::Visit(TrafficSystemNode* node) {
  m_nodeToPathToRoute.push_back(node);
  m_nodeToPathToAllNodesEverUsed.push_back(node);
}

// Of the unvisited nodes that can follow, returns the target or the one closest to it in a straight line.
TrafficSystemNode* TrafficSystemVehicle::NextUnvisited(const TrafficSystemNode& from) const {
  const vec3 target = m_nodeToPathTo->transform->WorldPosition();
  TrafficSystemNode* best = nullptr;
  float nearest = INFINITY;
  for (const auto* nodes : {&from.m_connectedChangeLaneNodes, &from.m_connectedNodes})
    for (const auto& node : *nodes) {
      if (!node || WasVisited(node.Get())) continue;
      if (nodes == &from.m_connectedNodes && node == m_nodeToPathTo) return node.Get();
      const float distance = glm::distance(node->transform->WorldPosition(), target);
      if (distance >= nearest) continue;
      nearest = distance;
      best = node.Get();
    }
  return best;
}

// At a dead end, rebuilds the route from the visited nodes, up to the first one that leads to an unvisited node.
// Returns that node, or null if there is none.
TrafficSystemNode* TrafficSystemVehicle::Backtrack() {
  m_nodeToPathToRoute.clear();
  const auto isNew = [this](const auto& node) { return node && !WasVisited(node.Get()); };
  for (const auto& visited : m_nodeToPathToAllNodesEverUsed) {
    if (!visited) continue;
    m_nodeToPathToRoute.push_back(visited);
    if (isNew(visited->m_connectedLocalNode)) return visited->m_connectedLocalNode.Get();
    for (const auto& node : visited->m_connectedNodes)
      if (node && node == m_nodeToPathTo) return node.Get();
    for (const auto& node : visited->m_connectedNodes)
      if (isNew(node)) return node.Get();
    for (const auto& node : visited->m_connectedNodes)
      if (node)
        for (const auto& turn : node->m_connectedChangeLaneNodes)
          if (isNew(turn)) return turn.Get();
  }
  return nullptr;
}

Routine TrafficSystemVehicle::PlanRoute() {
  const Finally done([this] { m_calculatingPathToTake = false; });
  m_nodeToPathToRoute.clear();
  m_nodeToPathToAllNodesEverUsed.clear();
  m_nodeToPathToRouteIndex = 0;
  TrafficSystemNode* current = m_nextNode.Get();
  Visit(current);
  while (current && m_nodeToPathTo && current != m_nodeToPathTo.Get()) {
    while (current->m_connectedLocalNode && !WasVisited(current->m_connectedLocalNode.Get())) {
      current = current->m_connectedLocalNode.Get();
      Visit(current);
    }
    if (current == m_nodeToPathTo.Get()) break;
    TrafficSystemNode* next = NextUnvisited(*current);
    if (!next) next = Backtrack();
    if (next) Visit(next);
    current = next;
    co_await NextFrame();
  }
  constexpr vec4 yellow(1, 0.92156863f, 0.015686275f, 1);  // visible once ShowRenderers() shows the nodes
  for (const auto& node : m_nodeToPathToRoute)
    if (MeshRenderer* renderer = node ? node->Get<MeshRenderer>() : nullptr) renderer->values0 = yellow;
}
