#pragma once
#include "game/city/traffic/TrafficSystemNode.h"

// A piece of road with its lanes.
class TrafficSystemPiece : public Component {
 public:
  enum class RoadPieceType { NORMAL, T_INTERSECTION, CROSS_INTERSECTION, ROUNDABOUT };
  RoadPieceType m_roadPieceType = RoadPieceType::NORMAL;
  int m_speedLimit = -1;  // m/s; −1: that of the whole city
  std::vector<Ref<TrafficSystemNode>> m_primaryRightLaneNodes;

  MEMBERS(TrafficSystemPiece, Component, m_roadPieceType, m_speedLimit, m_primaryRightLaneNodes)
};
