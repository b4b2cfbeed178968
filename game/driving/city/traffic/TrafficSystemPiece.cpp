#include "game/driving/city/traffic/TrafficSystemPiece.h"

#include "engine/draw/MeshRenderer.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TrafficSystemPiece)

void TrafficSystemPiece::OnCreate() {
  Refresh();
  if (m_speedLimit == -1)
    if (const TrafficSystem* traffic = TrafficSystem::Instance()) m_speedLimit = traffic->m_globalSpeedLimit;
  if (SceneObject* models = object->Child("Models")) m_meshObject = models;
}

void TrafficSystemPiece::Refresh() {
  if (!m_ignoreChildren && !m_renderer) m_renderer = object->GetInChildren<MeshRenderer>(Inactive::Include);
}

vec3 TrafficSystemPiece::Centre() const {
  return m_renderer ? m_renderer->WorldBounds().Centre() : transform->WorldPosition();
}

// Tries the primary lanes first. Which side comes first is random.
TrafficSystemNode* TrafficSystemPiece::GetRandomNode() const {
  const Lane* lanes[] = {&m_primaryLeftLaneNodes, &m_primaryRightLaneNodes, &m_secondaryLeftLaneNodes,
                         &m_secondaryRightLaneNodes};
  const int order = Random::Range(0, 4);
  if (order % 2 == 1) std::swap(lanes[0], lanes[1]);
  if (order >= 2) std::swap(lanes[2], lanes[3]);
  for (const Lane* lane : lanes)
    for (const auto& node : *lane)
      if (node) return node.Get();
  return nullptr;
}

void TrafficSystemPiece::SpawnRandomVehicle(TrafficSystemVehicle& vehicle) {
  constexpr float clearOfPlayer = 25;  // metres
  const TrafficSystem* traffic = TrafficSystem::Instance();
  TrafficSystemNode* node = traffic ? GetRandomNode() : nullptr;
  if (!node) return;
  const VKX_CarControllerV3* player = ThisDrive().currentCar.Get();
  const vec3 position = node->transform->WorldPosition() - vehicle.m_offsetPosVal;
  if (player && glm::distance(position, player->transform->WorldPosition()) < clearOfPlayer) {
    vehicle.vehicleState = TrafficSystemVehicle::VehicleState::NoNodeAssigned;
    return;
  }
  vehicle.PlaceOn(*node);
  vehicle.m_nextNode = node;  // reached at once; then the car chooses where to go
}
