#include "game/shared/ui/components/SpriteOutlineTintOverride.h"

#include "engine/interface/Image.h"

REGISTER(SpriteOutlineTintOverride)

void SpriteOutlineTintOverride::SetColours(Colour colour) {
  overrideSpriteColour = colour;
  Image* sprite = Get<Image>();
  if (!sprite) return;
  if (OverrideSpriteColour) sprite->colour = colour;
  sprite->border = sprite->colour;
}
