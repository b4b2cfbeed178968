#pragma once
#include <set>
#include <span>

#include "game/driving/city/traffic/TNode.h"

class PedestrianObject;

// A waypoint for pedestrians, who walk in a straight line from one to the next.
class PedestrianNode : public TNode {
 public:
  std::vector<Ref<PedestrianNode>> m_nodes;  // where they may go next
  bool m_waitAtNode = false;                 // pedestrians wait here while this is set, because of a red light or a car
  int m_pathID = 1;                          // nothing reads it

  // Returns a random next node that the pedestrian hasn't visited lately. If the boards of a race close a way, the
  // pedestrian may also turn back. Null if there is none.
  PedestrianNode* NextNode(const PedestrianObject& pedestrian) const;
  // What closes ways: the boards of races and locked zones, and closed streets. Spectators may stand behind boards, so
  // pedestrians keep farther away from these. In closed streets, spectators stand inside the collider.
  struct Closure {
    uint32_t layers;
    float clearance;  // metres
  };
  static std::span<const Closure> Closures();
  // Whether no boards or spectators are in the way, and at least one way leads on from here. Otherwise, pedestrians
  // would stay at a zebra crossing whose other side is closed.
  bool IsOpenFrom(vec3 position) const;
  void AddNext(TNode* node) override;
  std::vector<TNode*> GetConnectedNodes() const override;

  void OnCreate() override;
  MEMBERS(PedestrianNode, TNode, m_nodes, m_waitAtNode, m_pathID)
};

// Covers a zebra crossing without lights: pedestrians wait while a car is on it. Its layer must only collide with
// vehicles, since waiting pedestrians would otherwise trigger it themselves.
class PedestrianVehicleCheckTrigger : public Component {
 public:
  Ref<PedestrianNode> m_node;  // if not set, the one of its own object
  int m_vehiclesWithinReach = 0;

  void OnCreate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(PedestrianVehicleCheckTrigger, Component, m_node)

 private:
  std::set<uint64_t> inside;  // ids of the colliders of traffic cars
};
