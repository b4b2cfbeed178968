#pragma once
#include "game/Game.h"

// The page with the screens and pieces that no menu uses yet: ./play --show ui/kit_cards
class KitCards : public Component {
 public:
  std::vector<Ref<SceneObject>> windows;  // templates

  void Open(int window);
  void OutOfGems();
  void NewsFlash();
  MEMBERS(KitCards, Component, windows, Open, OutOfGems, NewsFlash)
};
