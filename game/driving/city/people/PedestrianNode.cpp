#include "game/driving/city/people/PedestrianNode.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/people/PedestrianSystem.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

REGISTER(PedestrianNode)
REGISTER(PedestrianVehicleCheckTrigger)

namespace {

// Whether neither the boards of a race nor the spectators behind them are in the way.
bool IsFree(vec3 from, vec3 to) {
  constexpr vec3 hips(0, 0.8f, 0);
  const vec3 way = to - from;
  const float length = glm::length(way);
  if (length < 0.01f) return true;
  return std::ranges::none_of(PedestrianNode::Closures(), [&](const auto& closure) {
    return bool(Physics::Sphere(from + hips, closure.clearance, way / length, length, closure.layers));
  });
}

}  // namespace

std::span<const PedestrianNode::Closure> PedestrianNode::Closures() {
  static const Closure all[] = {{Layers::Mask({"TrafficPassableWall"}), 1.2f}, {Layers::Mask({"ClosedRoad"}), 0.3f}};
  return all;
}

void PedestrianNode::OnCreate() {
  for (MeshRenderer* renderer : object->AllInChildren<MeshRenderer>()) renderer->SetEnabled(false);
  std::erase(m_nodes, nullptr);
}

PedestrianNode* PedestrianNode::NextNode(const PedestrianObject& pedestrian) const {
  if (pedestrian.m_pathingStatus != PedestrianObject::PathingStatus::RANDOM) return nullptr;
  const vec3 position = transform->WorldPosition();
  std::vector<Ref<PedestrianNode>> candidates = m_nodes;
  const bool isClosed =
      std::erase_if(candidates, [=](const auto& node) { return node && !node->IsOpenFrom(position); }) > 0;
  PedestrianNode* back = isClosed && !candidates.empty() ? candidates.front().Get() : nullptr;
  while (!candidates.empty()) {
    const size_t drawn = size_t(PedestrianRandom().Range(0, int(candidates.size())));
    if (PedestrianNode* node = candidates[drawn].Get(); node && !pedestrian.HasVisitedNode(node)) return node;
    candidates.erase(candidates.begin() + std::ptrdiff_t(drawn));
  }
  return back;
}

bool PedestrianNode::IsOpenFrom(vec3 position) const {
  const vec3 here = transform->WorldPosition();
  return IsFree(position, here) && (m_nodes.empty() || std::ranges::any_of(m_nodes, [=](const auto& next) {
                                      return next && IsFree(here, next->transform->WorldPosition());
                                    }));
}

void PedestrianNode::AddNext(TNode* node) {
  if (PedestrianNode* next = dynamic_cast<PedestrianNode*>(node)) m_nodes.push_back(next);
}

std::vector<TNode*> PedestrianNode::GetConnectedNodes() const {
  std::vector<TNode*> nodes;
  for (const auto& node : m_nodes) nodes.push_back(node.Get());
  return nodes;
}

void PedestrianVehicleCheckTrigger::OnCreate() {
  if (!m_node) m_node = Get<PedestrianNode>();
  if (RigidBody* body = Get<RigidBody>()) body->useGravity = false;
  if (Collider* collider = Get<Collider>(); collider && !collider->isTrigger) {
    collider->isTrigger = true;
    if (collider->Active()) {  // the change takes effect when the collider is enabled again
      collider->SetEnabled(false);
      collider->SetEnabled(true);
    }
  }
}

void PedestrianVehicleCheckTrigger::OnTriggerEnter(Collider& other) {
  if (!m_node) return;
  if (other.object->Get<TrafficSystemVehicle>()) inside.insert(other.Id());
  m_vehiclesWithinReach = int(inside.size());
  m_node->m_waitAtNode = true;
}

void PedestrianVehicleCheckTrigger::OnTriggerExit(Collider& other) {
  if (!m_node) return;
  inside.erase(other.Id());
  m_vehiclesWithinReach = int(inside.size());
  if (inside.empty()) m_node->m_waitAtNode = false;
}
