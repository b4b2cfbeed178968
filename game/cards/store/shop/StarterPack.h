#pragma once
#include "game/Game.h"

// Marks the tile of a starter pack, so that it is hidden once the pack is bought. Not used so far.
class StarterPack : public Component {
 public:
  static inline Ref<StarterPack> instance;
  static inline bool wasStarterPackShownThisSession = false;

  virtual void Initialize() {}
  virtual void GrantStarterPackBonus() {}

  void OnCreate() override {
    instance = this;
    wasStarterPackShownThisSession = true;
  }
  MEMBERS(StarterPack, Component)
};
