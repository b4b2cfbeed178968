#pragma once
#include "game/Game.h"

// A node on the way of traffic cars or pedestrians, with links to the nodes that can follow it.
class TNode : public Component {
 public:
  virtual int CompareTo(const TNode& other) const;  // by the names of their objects
  virtual void AddNext(TNode* node) = 0;            // ignores nodes of another type
  virtual std::vector<TNode*> GetConnectedNodes() const = 0;

  MEMBERS(TNode, Component)
};
