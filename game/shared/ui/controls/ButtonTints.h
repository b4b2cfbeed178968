#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Highlights a button as chosen while the pointer is over it.
class ButtonClickClearSelection : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(ButtonClickClearSelection, Component)
};

// Fades the icon and text on a button while it is disabled.
class FadesWhenOff : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(FadesWhenOff, Component)
};

// Enables or disables a button, and gives the texts on it the colour of its label.
void EnableButton(Button& button, bool interactable);

// A button that tints all of its images and texts by its state. While it is chosen, they are white in the normal state.
class MultiImageButton : public Button {
 public:
  Colour normalColor, highlightedColor{0.96f, 0.96f, 0.96f, 1}, pressedColor{0.78f, 0.78f, 0.78f, 1},
      disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
  float fadeDuration = 0.1f;  // seconds, even while game time is stopped

  void ShowState(State state, bool instant) override;
  void Draw(const Brush&) override {}  // only its children are visible
  MEMBERS(MultiImageButton, Button, normalColor, highlightedColor, pressedColor, disabledColor, fadeDuration)
};
