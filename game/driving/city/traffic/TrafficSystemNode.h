#pragma once
#include "game/driving/city/traffic/TNode.h"
#include "game/driving/city/traffic/TrafficSystem.h"

// A point of a lane, with links to the nodes where cars may go next.
class TrafficSystemNode : public TNode {
 public:
  enum class DirectionListing {  // allowed directions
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
  DriveSide m_driveSide = DriveSide::LEFT;  // on CHANGE_LANE nodes: the side that the car turns to
  bool m_isPrimary = true;                  // on a highway: cars may begin to overtake here
  int m_lane = 0;  // cars mostly keep to their lane, and overtake on a higher one; so far all roads only have lane 0
  std::vector<Ref<TrafficSystemNode>> m_connectedNodes;            // next nodes along the lane
  std::vector<Ref<TrafficSystemNode>> m_connectedChangeLaneNodes;  // first nodes of turns
  Ref<TrafficSystemNode> m_connectedLocalNode;                     // if set, driving cars go there next
  DirectionListing m_directionListing = DirectionListing::NONE;    // no effect so far, like `m_roundaboutExit`
  RoundaboutExit m_roundaboutExit = RoundaboutExit::NONE;
  Ref<TrafficSystemPiece> Parent;      // the piece of road that this node belongs to
  Ref<SceneObject> m_linkedIndicator;  // its first child

  // Chooses where a car goes next, partly at random. Null at a dead end.
  TrafficSystemNode* GetNextNode(const TrafficSystemVehicle& a_vehicle, bool a_checkLocalConnectedNode,
                                 const std::vector<Ref<TrafficSystemNode>>& a_blockedNodes = {}) const;
  TrafficSystemNode* GetNextNodeHighway() const;  // on a higher lane, for overtaking; null if there is none
  bool IsHighwayChangeLaneAccepted() const;
  TrafficSystemNode* GetRandomChangeLangeNode() const;
  TrafficSystemNode* GetRandomLane(const std::vector<Ref<TrafficSystemNode>>& a_blockedNodes) const;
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
