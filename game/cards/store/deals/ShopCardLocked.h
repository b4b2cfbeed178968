#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Covers a slot of the shop that is unlocked in a later arena.
class ShopCardLocked : public Component {
 public:
  Ref<Text> unlocksAtText;
  void Init(int arena);
  void OnShopCardClick();
  MEMBERS(ShopCardLocked, Component, unlocksAtText, OnShopCardClick)

 private:
  int unlockArena = -1;
};
