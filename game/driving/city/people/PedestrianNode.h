#pragma once
#include <set>

#include "game/driving/city/traffic/TNode.h"

class PedestrianObject;

// A point that people walk to. They go straight from one to the next.
class PedestrianNode : public TNode {
 public:
  std::vector<Ref<PedestrianNode>> m_nodes;  // where they may go on to
  bool m_waitAtNode = false;                 // people wait here while this is set: by red lights, or a car
  int m_pathID = 1;

  PedestrianNode* NextNode(const PedestrianObject& pedestrian) const;  // none where he has just been everywhere
  void AddNext(TNode* node) override;
  std::vector<TNode*> GetConnectedNodes() const override;

  void OnCreate() override;
  MEMBERS(PedestrianNode, TNode, m_nodes, m_waitAtNode, m_pathID)
};

// Lies over a zebra crossing without lights: people wait as long as a car is there. Its layer has to be one that meets
// only vehicles: otherwise somebody who waits here would wait for himself.
class PedestrianVehicleCheckTrigger : public Component {
 public:
  Ref<PedestrianNode> m_node;  // if not set, the one of its own object
  int m_vehiclesWithinReach = 0;

  void OnCreate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(PedestrianVehicleCheckTrigger, Component, m_node)

 private:
  std::set<uint64_t> inside;  // the traffic cars
};
