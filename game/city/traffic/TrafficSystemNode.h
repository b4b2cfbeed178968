#pragma once
#include "game/city/traffic/TrafficSystem.h"

class TrafficSystemPiece;

// A point of a lane, and where one may drive on from there.
class TrafficSystemNode : public Component {
 public:
  TrafficSystem::RoadType m_roadType = TrafficSystem::RoadType::LANES_2;
  TrafficSystem::DriveSide m_driveSide = TrafficSystem::DriveSide::LEFT;
  std::vector<Ref<TrafficSystemNode>> m_connectedNodes, m_connectedChangeLaneNodes;

  MEMBERS(TrafficSystemNode, Component, m_roadType, m_driveSide, m_connectedNodes, m_connectedChangeLaneNodes)
};
