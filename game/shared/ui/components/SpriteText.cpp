#include "game/shared/ui/components/SpriteText.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Text.h"

REGISTER(SpriteText)

// Also puts the text on the layer of the surrounding canvas.
void SpriteText::UpdateText(const std::string& text) {
  DisplayText = text;  // for OnStart(), in case it runs later
  Canvas* ownCanvas = Get<Canvas>();
  const Canvas* outer = object->Parent() ? object->Parent()->GetInParents<Canvas>() : nullptr;
  if (ownCanvas && outer) ownCanvas->layer = outer->layer;
  if (Text* words = Get<Text>()) words->SetWords(text);
}
