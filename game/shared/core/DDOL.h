#pragma once
#include "game/Game.h"

// Keeps its object across scene loads; of those that share a tag only the first stays.
class DDOL : public Component {
 public:
  bool destroyDuplicates = true;
  std::string uniqueTagForThisDDOL;
  MEMBERS(DDOL, Component, destroyDuplicates, uniqueTagForThisDDOL)

  void OnStart() override;
};
