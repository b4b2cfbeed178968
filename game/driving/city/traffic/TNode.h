#pragma once
#include "game/Game.h"

// A point that somebody drives or walks to, and where he may go on to from there.
class TNode : public Component {
 public:
  virtual int CompareTo(const TNode& other) const;  // by the names of their objects
  virtual void AddNext(TNode* node) = 0;            // a node of another kind is ignored
  virtual std::vector<TNode*> GetConnectedNodes() const = 0;

  MEMBERS(TNode, Component)
};
