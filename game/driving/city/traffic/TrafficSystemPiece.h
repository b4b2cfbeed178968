#pragma once
#include "game/driving/city/traffic/TrafficSystemNode.h"

namespace engine {
class MeshRenderer;
}

// A piece of road with its lanes.
class TrafficSystemPiece : public Component {
 public:
  using Lane = std::vector<Ref<TrafficSystemNode>>;
  enum class RoadPieceType { NORMAL, T_INTERSECTION, CROSS_INTERSECTION, ROUNDABOUT };

  RoadPieceType m_roadPieceType = RoadPieceType::NORMAL;
  int m_speedLimit = -1;  // m/s; −1: the city's limit
  Lane m_primaryRightLaneNodes, m_primaryLeftLaneNodes, m_secondaryRightLaneNodes, m_secondaryLeftLaneNodes;
  Lane m_leftLaneChangeNodes, m_rightLaneChangeNodes;
  bool m_ignoreChildren = false;  // doesn't search for `m_renderer`
  Ref<SceneObject> m_meshObject;  // the visible road: its child "Models"
  Ref<MeshRenderer> m_renderer;   // the first one of this object and its children

  TrafficSystemNode* GetRandomNode() const;  // the first one of a random lane; null without lanes
  // Places the car on one of the lanes, unless the player is too close.
  void SpawnRandomVehicle(TrafficSystemVehicle& a_vehicle);
  void Refresh();
  vec3 Centre() const;  // of its renderer; if there is none, its own position

  void OnCreate() override;
  MEMBERS(TrafficSystemPiece, Component, m_roadPieceType, m_speedLimit, m_primaryRightLaneNodes, m_primaryLeftLaneNodes,
          m_secondaryRightLaneNodes, m_secondaryLeftLaneNodes, m_leftLaneChangeNodes, m_rightLaneChangeNodes,
          m_ignoreChildren, m_meshObject, m_renderer)
};
