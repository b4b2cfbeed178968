#pragma once
#include "game/driving/city/traffic/TNode.h"
#include "game/driving/city/traffic/TrafficSystem.h"

// A point of a lane, and where cars may drive on from there.
class TrafficSystemNode : public TNode {
 public:
  enum class DirectionListing {  // the names say which directions it allows
    NONE,
    LEFT,
    RIGHT,
    STRAIGHT,
    LEFT_RIGHT,
    LEFT_STRAIGHT,
    RIGHT_STRAIGHT,
    LEFT_RIGHT_STRAIGHT,
    LEFT_RIGHT_STRAIGHT_UTURN,
    LEFT_STRAIGHT_UTURN
  };
  using enum DirectionListing;
  enum class RoundaboutExit { NONE, EXIT_1, EXIT_2, EXIT_3, EXIT_4 };
  using RoadType = TrafficSystem::RoadType;
  using DriveSide = TrafficSystem::DriveSide;

  RoadType m_roadType = RoadType::LANES_2;
  DriveSide m_driveSide = DriveSide::LEFT;  // on CHANGE_LANE nodes: the way that the car turns
  bool m_isPrimary = true;                  // on a highway: cars may begin to overtake here
  int m_lane = 0;  // cars mostly keep it, and overtake on a higher one; all our roads have only 0
  std::vector<Ref<TrafficSystemNode>> m_connectedNodes, m_connectedChangeLaneNodes;
  Ref<TrafficSystemNode> m_connectedLocalNode;                   // always taken when there is one
  DirectionListing m_directionListing = DirectionListing::NONE;  // no car asks for this or the next one so far
  RoundaboutExit m_roundaboutExit = RoundaboutExit::NONE;
  Ref<TrafficSystemPiece> Parent;      // the piece of road that it belongs to
  Ref<SceneObject> m_linkedIndicator;  // its first child

  // Where a car goes on from here, chosen at random; none at a dead end.
  TrafficSystemNode* GetNextNode(const TrafficSystemVehicle& a_vehicle, bool a_checkLocalConnectedNode,
                                 const std::vector<Ref<TrafficSystemNode>>& a_blockedNodes = {}) const;
  TrafficSystemNode* GetNextNodeHighway() const;  // to overtake on
  bool IsHighwayChangeLaneAccepted() const;
  TrafficSystemNode* GetRandomChangeLangeNode() const;
  float GetSpeedLimit() const;  // m/s
  bool IsConnected() const { return !m_connectedNodes.empty(); }
  bool LeadsOn() const { return IsConnected() || m_connectedLocalNode; }
  bool IsHighway() const { return m_roadType == RoadType::LANES_MULTI; }
  bool IsNormalRoad() const;
  bool IsRoundabout() const;
  bool IsDirectionStraightOnly() const;
  bool IsDirectionChange() const { return !IsDirectionStraightOnly(); }
  bool IsDirectionStraight() const;
  bool IsDirectionLeft() const;
  bool IsDirectionRight() const;
  bool IsDirectionUTurn() const;

  void AddConnectedNode(TrafficSystemNode* a_node);
  void RemoveConnectedNode(TrafficSystemNode* a_node);
  void AddChangeLaneNode(TrafficSystemNode* a_node);
  void RemoveChangeLangeNode(TrafficSystemNode* a_node);
  void AddNext(TNode* node) override;
  std::vector<TNode*> GetConnectedNodes() const override;
  void ShowRenderers(bool a_show);

  void OnCreate() override;
  MEMBERS(TrafficSystemNode, TNode, m_roadType, m_driveSide, m_isPrimary, m_lane, m_connectedNodes,
          m_connectedChangeLaneNodes, m_connectedLocalNode, m_directionListing, m_roundaboutExit)
};
