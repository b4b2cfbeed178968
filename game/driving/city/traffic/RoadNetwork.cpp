#include "game/driving/city/traffic/RoadNetwork.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"
#include "game/driving/city/traffic/TrafficWizard.h"

REGISTER(RoadNetwork)

using RoadType = TrafficSystem::RoadType;
using DriveSide = TrafficSystem::DriveSide;

namespace {

DriveSide SideOf(const PlannedLane& lane) { return lane.right ? DriveSide::RIGHT : DriveSide::LEFT; }

// Activate the object once it is complete, because its components look for each other as soon as they are created.
SceneObject* CreateInactive(const std::string& name, SceneObject& parent, vec3 position) {
  SceneObject* created = new SceneObject(name, &parent);
  created->SetActive(false);
  created->transform->SetWorldPosition(position);
  return created;
}

// TrafficSegment sorts nodes by name, so the number is padded with zeros.
TrafficSystemNode* AddNode(SceneObject& piece, size_t number, vec3 position, const PlannedLane& lane) {
  SceneObject* object = new SceneObject(fmt::format("N{:03}", number), &piece);
  object->transform->SetWorldPosition(position);
  TrafficSystemNode* node = object->Add<TrafficSystemNode>();
  node->m_driveSide = SideOf(lane);
  return node;
}

}  // namespace

void RoadNetwork::OnCreate() {
  if (!lanesParent || !junctionsParent) return LogError("[RoadNetwork] has nowhere to lay the roads");
  for (size_t i = 0; i < lanes.size(); ++i) AddLane(i);
  for (size_t i = 0; i < lanes.size(); ++i) AddTurns(i);
  for (size_t i = 0; i < junctions.size(); ++i) AddJunction(junctions[i], i);
  lanes.clear();
  junctions.clear();
  laneNodes.clear();
}

// Each lane is a separate piece of road, with a chain of nodes below it. Only the last node, where cars choose their
// direction, belongs to the junction.
void RoadNetwork::AddLane(size_t number) {
  const PlannedLane& plan = lanes[number];
  const size_t count = plan.nodes.size();
  std::vector<TrafficSystemNode*>& nodes = laneNodes.emplace_back();
  const auto addPiece = [&](const char* stem, SceneObject& parent, size_t from, size_t to) {
    SceneObject* object = CreateInactive(fmt::format("{}_{}", stem, number + 1), parent, plan.nodes[(from + to) / 2]);
    TrafficSystemPiece* piece = object->Add<TrafficSystemPiece>();
    piece->m_ignoreChildren = true;
    for (size_t i = from; i < to; ++i) {
      TrafficSystemNode* node = AddNode(*object, i, plan.nodes[i], plan);
      if (i > 0) nodes.back()->m_connectedNodes.push_back(node);
      if (int(i) < plan.places) piece->m_primaryRightLaneNodes.push_back(node);
      nodes.push_back(node);
    }
    return object;
  };
  SceneObject* lane = count > 1 ? addPiece("Lane", *lanesParent, 0, count - 1) : nullptr;
  addPiece("Entry", *junctionsParent, count - 1, count)->SetActive(true);
  if (lane) lane->SetActive(true);
}

// Connects the end of a lane to the lane straight ahead, and adds the turns across the junction.
void RoadNetwork::AddTurns(size_t number) {
  constexpr int turnSpeed = 5;  // m/s
  const PlannedLane& plan = lanes[number];
  TrafficSystemNode& entry = *laneNodes[number].back();
  for (const int next : plan.ahead) entry.m_connectedNodes.push_back(laneNodes[next].front());
  if (plan.turns.empty()) return;
  SceneObject* object =
      CreateInactive(fmt::format("Turns_{}", number + 1), *junctionsParent, plan.turns.front().arc.front());
  TrafficSystemPiece* piece = object->Add<TrafficSystemPiece>();
  piece->m_ignoreChildren = true;
  piece->m_speedLimit = turnSpeed;
  size_t count = 0;
  for (const PlannedTurn& turn : plan.turns) {
    TrafficSystemNode* last = nullptr;
    for (const vec3& position : turn.arc) {
      TrafficSystemNode* node = AddNode(*object, count++, position, plan);
      if (last) {
        last->m_connectedNodes.push_back(node);
      } else {
        node->m_roadType = RoadType::CHANGE_LANE;
        node->m_driveSide = turn.left ? DriveSide::LEFT : DriveSide::RIGHT;
        entry.m_connectedChangeLaneNodes.push_back(node);
      }
      last = node;
    }
    last->m_connectedNodes.push_back(laneNodes[turn.to].front());
  }
  if (wizard) wizard->intersections.push_back(piece);
  object->SetActive(true);
}

void RoadNetwork::AddJunction(const PlannedJunction& plan, size_t number) {
  constexpr float walkFraction = 0.25f;  // of the time that pedestrians have to cross
  SceneObject* object = CreateInactive(fmt::format("Junction_{}", number + 1), *junctionsParent, plan.position);
  TrafficSystemIntersection* junction = object->Add<TrafficSystemIntersection>();
  junction->m_intersectionSystem = plan.dual ? TrafficSystemIntersection::IntersectionSystem::DUAL
                                             : TrafficSystemIntersection::IntersectionSystem::SINGLE;
  junction->m_walkDuration = plan.walk;
  junction->m_dontWalkPercentage = walkFraction;
  for (const PlannedLight& planned : plan.lights) {
    SceneObject* post = new SceneObject(fmt::format("Light_{}", object->Children().size()), object);
    post->transform->SetWorldPose(planned.foot, FromEuler({0, planned.heading, 0}));
    BoxCollider* trigger = post->Add<BoxCollider>();
    trigger->isTrigger = true;
    trigger->centre = planned.triggerCentre;
    trigger->size = planned.trigger;
    TrafficSystemTrafficLight* light = post->Add<TrafficSystemTrafficLight>();
    light->m_greenDuration = plan.green;
    light->line = planned.line;
    const auto addLamp = [&](const char* colour) {
      SceneObject* lamp = new SceneObject(colour, post);
      lamp->SetActive(false);
      MeshRenderer* renderer = lamp->Add<MeshRenderer>();
      renderer->levels = {{Mesh::Load(planned.lamps + "_" + colour), 0, PlannedLight::seenUntil, nullptr}};
      renderer->castsShadow = false;
      return lamp;
    };
    light->m_lightRed = addLamp("red");
    light->m_lightYellow = addLamp("yellow");
    light->m_lightGreen = addLamp("green");
    const bool northSouth = std::abs(std::cos(glm::radians(planned.heading))) > 0.7f;
    (northSouth ? junction->m_lightsA : junction->m_lightsB).push_back(light);
  }
  junction->m_lightsAGreen = number % 2;  // every other junction begins with group A
  object->SetActive(true);
}
