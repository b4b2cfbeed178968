#pragma once
#include "game/Game.h"

// Gives a picture and its outline the same colour. Not used so far.
class SpriteOutlineTintOverride : public Component {
 public:
  bool OverrideSpriteColour = false;  // if not, the picture keeps its colour, and the outline copies it
  Colour overrideSpriteColour;        // for both, if OverrideSpriteColour is set
  void SetColours(Colour colour);
  void OnCreate() override { SetColours(overrideSpriteColour); }
  MEMBERS(SpriteOutlineTintOverride, Component, OverrideSpriteColour, overrideSpriteColour)
};
