#include "game/driving/city/traffic/TrafficSystemNode.h"

#include "engine/base/Format.h"
#include "engine/draw/MeshRenderer.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

REGISTER(TNode)
REGISTER(TrafficSystemNode)

using Nodes = std::vector<Ref<TrafficSystemNode>>;

namespace {

bool IsListed(const Nodes& nodes, const TrafficSystemNode* node) {
  return std::any_of(nodes.begin(), nodes.end(), [&](const auto& listed) { return listed == node; });
}

void AddTo(Nodes& nodes, TrafficSystemNode* node) {
  if (node && !IsListed(nodes, node)) nodes.push_back(node);
}

void RemoveFrom(Nodes& nodes, const TrafficSystemNode* node) {
  std::erase_if(nodes, [&](const auto& listed) { return listed == node; });
}

// Calls visit(node) in random order, each entry once, until it returns true.
template <class Visit>
void VisitShuffled(const Nodes& nodes, Visit&& visit) {
  std::vector<size_t> remaining(nodes.size());
  std::iota(remaining.begin(), remaining.end(), 0);
  while (!remaining.empty()) {
    const size_t drawn = size_t(Random::Range(0, int(remaining.size())));
    TrafficSystemNode* node = nodes[remaining[drawn]].Get();
    remaining.erase(remaining.begin() + std::ptrdiff_t(drawn));
    if (node && visit(node)) return;
  }
}

}  // namespace

int TNode::CompareTo(const TNode& other) const { return object->name.compare(other.object->name); }

void TrafficSystemNode::OnCreate() {
  std::erase(m_connectedNodes, nullptr);
  Parent = object->GetInParents<TrafficSystemPiece>(Inactive::Include);
  if (!object->Children().empty()) m_linkedIndicator = object->Children().front();
  ShowRenderers(false);
}

void TrafficSystemNode::ShowRenderers(bool a_show) {
  const auto show = [&](const SceneObject& of) {
    if (MeshRenderer* renderer = of.Get<MeshRenderer>()) renderer->SetEnabled(a_show);
  };
  show(*object);
  for (const SceneObject* child : object->Children()) show(*child);
}

// Returns a node on another lane or an off-ramp. If there is none, returns any node that isn't blocked.
TrafficSystemNode* TrafficSystemNode::GetRandomLane(const Nodes& blocked) const {
  TrafficSystemNode* drawn = nullptr;
  VisitShuffled(m_connectedNodes, [&](TrafficSystemNode* node) {
    if (IsListed(blocked, node)) return false;
    drawn = node;
    return node->m_lane != m_lane || node->m_roadType == RoadType::OFFRAMP;
  });
  return drawn;
}

// Cars keep to their lane, but sometimes choose an off-ramp, another lane or a turn at random.
TrafficSystemNode* TrafficSystemNode::GetNextNode(const TrafficSystemVehicle& vehicle, bool checkLocal,
                                                  const Nodes& blocked) const {
  if (!LeadsOn() && m_connectedChangeLaneNodes.empty()) return nullptr;
  if (checkLocal && m_connectedLocalNode) return m_connectedLocalNode.Get();

  const bool wantsRamp = Random::Value() <= vehicle.m_chanceOfUsingOfframp;
  const bool wantsTurn = Random::Value() <= vehicle.m_chanceOfDirChange;
  if (!m_connectedChangeLaneNodes.empty() && (wantsTurn || !LeadsOn()))
    if (TrafficSystemNode* node = GetRandomChangeLangeNode()) return node;

  const auto isRamp = [](const auto& node) { return node && node->m_roadType == RoadType::OFFRAMP; };
  const auto found = std::ranges::find_if(m_connectedNodes, isRamp);
  TrafficSystemNode* ramp = wantsRamp && found != m_connectedNodes.end() ? found->Get() : nullptr;
  const bool hasChoice = m_connectedNodes.size() >= 2;
  if (hasChoice && vehicle.m_randomLaneChange > 0) {
    if (Random::Value() <= vehicle.m_randomLaneChange) {
      if (TrafficSystemNode* node = GetRandomLane(blocked)) return node;
    } else if (ramp) {
      return ramp;
    }
  }

  // Prefers the car's own lane: the off-ramp if it wants one, otherwise a normal road. If there is neither, any link
  // will do.
  TrafficSystemNode *fallback = nullptr, *fallbackInLane = nullptr;
  for (const auto& node : m_connectedNodes) {
    if (!node || (hasChoice && IsListed(blocked, node.Get()))) continue;
    fallback = node.Get();
    if (node->m_lane != m_lane) continue;
    if (ramp) return ramp;
    if (node->IsNormalRoad()) return node.Get();
    fallbackInLane = node.Get();
  }
  return wantsRamp && fallbackInLane ? fallbackInLane : fallback;
}

TrafficSystemNode* TrafficSystemNode::GetNextNodeHighway() const {
  for (const auto& node : m_connectedNodes)
    if (node && node->IsHighway() && node->m_lane > m_lane) return node.Get();
  return nullptr;
}

bool TrafficSystemNode::IsHighwayChangeLaneAccepted() const {
  return m_isPrimary && IsConnected() && !m_connectedLocalNode;
}

TrafficSystemNode* TrafficSystemNode::GetRandomChangeLangeNode() const {
  TrafficSystemNode* drawn = nullptr;
  VisitShuffled(m_connectedChangeLaneNodes, [&](TrafficSystemNode* node) {
    drawn = node;
    return true;
  });
  return drawn;
}

float TrafficSystemNode::GetSpeedLimit() const {
  if (Parent) return float(Parent->m_speedLimit);
  return float(TrafficSystem::Instance()->m_globalSpeedLimit);
}

bool TrafficSystemNode::IsNormalRoad() const {
  switch (m_roadType) {
    case RoadType::LANES_1:
    case RoadType::LANES_2:
    case RoadType::LANES_MULTI:
      return true;
    case RoadType::LANES_0:
    case RoadType::OFFRAMP:
    case RoadType::CHANGE_LANE:
      return false;
  }
}

bool TrafficSystemNode::IsRoundabout() const {
  if (!Parent) return false;
  const SceneObject* outerObject = Parent->object->Parent();
  const TrafficSystemPiece* outerPiece =
      outerObject ? outerObject->GetInParents<TrafficSystemPiece>(Inactive::Include) : nullptr;
  return (outerPiece ? outerPiece : Parent.Get())->m_roadPieceType == TrafficSystemPiece::RoadPieceType::ROUNDABOUT;
}

bool TrafficSystemNode::IsDirectionStraightOnly() const { return IsOneOf(m_directionListing, {NONE, STRAIGHT}); }
bool TrafficSystemNode::IsDirectionStraight() const { return ContainsAny(NameOf(m_directionListing), {"STRAIGHT"}); }
bool TrafficSystemNode::IsDirectionLeft() const { return ContainsAny(NameOf(m_directionListing), {"LEFT"}); }
bool TrafficSystemNode::IsDirectionRight() const { return ContainsAny(NameOf(m_directionListing), {"RIGHT"}); }
bool TrafficSystemNode::IsDirectionUTurn() const { return ContainsAny(NameOf(m_directionListing), {"UTURN"}); }

void TrafficSystemNode::AddConnectedNode(TrafficSystemNode* a_node) { AddTo(m_connectedNodes, a_node); }
void TrafficSystemNode::RemoveConnectedNode(TrafficSystemNode* a_node) { RemoveFrom(m_connectedNodes, a_node); }
void TrafficSystemNode::AddChangeLaneNode(TrafficSystemNode* a_node) { AddTo(m_connectedChangeLaneNodes, a_node); }
void TrafficSystemNode::RemoveChangeLangeNode(TrafficSystemNode* a_node) {
  RemoveFrom(m_connectedChangeLaneNodes, a_node);
}
void TrafficSystemNode::AddNext(TNode* node) { AddConnectedNode(dynamic_cast<TrafficSystemNode*>(node)); }

std::vector<TNode*> TrafficSystemNode::GetConnectedNodes() const {
  std::vector<TNode*> nodes;
  for (const auto& node : m_connectedNodes) nodes.push_back(node.Get());
  return nodes;
}
