#pragma once
#include "game/Game.h"

// Keeps its object across scene loads. Of several with the same tag, only the first one is kept.
class DDOL : public Component {
 public:
  bool destroyDuplicates = true;
  std::string uniqueTagForThisDDOL;
  MEMBERS(DDOL, Component, destroyDuplicates, uniqueTagForThisDDOL)

  void OnStart() override;
};
