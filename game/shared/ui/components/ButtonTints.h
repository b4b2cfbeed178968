#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Lets a button look chosen exactly while a pointer is over it.
class ButtonClickClearSelection : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(ButtonClickClearSelection, Component)
};

// Fades the icon and words that lie on a button while it can't be pressed.
class FadesWhenOff : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(FadesWhenOff, Component)
};

// A button whose pictures and words all take the colour of its state; white while it is chosen.
class MultiImageButton : public Button {
 public:
  Colour normalColor, highlightedColor{0.96f, 0.96f, 0.96f, 1}, pressedColor{0.78f, 0.78f, 0.78f, 1},
      disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
  float fadeDuration = 0.1f;  // seconds, also while the game's clock is stopped

  void ShowState(State state, bool instant) override;
  void Draw(const Brush&) override {}  // only its parts are seen
  MEMBERS(MultiImageButton, Button, normalColor, highlightedColor, pressedColor, disabledColor, fadeDuration)
};
