#include "game/shared/ui/components/Decorations.h"

#include "engine/interface/Canvas.h"

REGISTER(AutoRotate)
REGISTER(RotateCircular)
REGISTER(RandomFade)
REGISTER(SpriteText)
REGISTER(MiniMap_LineColor)
REGISTER(SpriteOutlineTintOverride)

void AutoRotate::OnUpdate() {
  const vec3 rotation(rotateX, rotateY, rotateZ);
  transform->SetRotation(transform->Rotation() * quat(glm::radians(rotation * speed * Time::delta)));
}

void RotateCircular::OnStart() { center = static_cast<Rect&>(*transform).At(); }

void RotateCircular::OnUpdate() {
  angle += rotateSpeed * Time::delta;
  static_cast<Rect&>(*transform).SetAt(center + vec2(std::sin(angle), std::cos(angle)) * radius);
}

void RandomFade::OnStart() {
  imageToFade = Get<Image>();
  currentDuration = Random::Range(minFadeDuration, maxFadeDuration);
}

void RandomFade::OnUpdate() {
  if (!imageToFade) return;
  currentTime += Time::delta;
  if (currentTime >= currentDuration) {
    fadeIn = !fadeIn;
    currentTime = 0;
    currentDuration = Random::Range(minFadeDuration, maxFadeDuration);
  }
  const float fraction = currentTime / currentDuration;
  imageToFade->colour.value.a = fadeIn ? fraction : 1 - fraction;
}

// Also puts the text on the layer of the surrounding canvas.
void SpriteText::UpdateText(const std::string& text) {
  DisplayText = text;  // for OnStart(), in case it runs later
  Canvas* ownCanvas = Get<Canvas>();
  const Canvas* outer = object->Parent() ? object->Parent()->GetInParents<Canvas>() : nullptr;
  if (ownCanvas && outer) ownCanvas->layer = outer->layer;
  if (Text* words = Get<Text>()) words->SetWords(text);
}

void SpriteOutlineTintOverride::SetColours(Colour colour) {
  overrideSpriteColour = colour;
  Image* sprite = Get<Image>();
  if (!sprite) return;
  if (OverrideSpriteColour) sprite->colour = colour;
  sprite->border = sprite->colour;
}

void MiniMap_LineColor::OnCreate() {
  _image = Get<Image>();
  if (!_image) LogError("[MiniMap_LineColor] there is no image on {}", object->name);
}

void MiniMap_LineColor::OnUpdate() {
  if (!_image || duration <= 0) return;
  const double passes = Time::now / double(duration);
  const float fraction = Clamp01(1 - float(std::abs(std::fmod(passes, 2) - 1)));  // from 0 to 1 and back
  _image->colour = Lerp(colorA, colorB, fraction);
}
