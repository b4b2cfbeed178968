#pragma once
#include "game/Game.h"

// Shows the screens and widgets that no menu uses yet: ./play --show ui/kit_cards
class KitCards : public Component {
 public:
  std::vector<Ref<SceneObject>> windows;  // templates

  void Open(int window);
  void OutOfGems();
  void NewsFlash();
  MEMBERS(KitCards, Component, windows, Open, OutOfGems, NewsFlash)
};
