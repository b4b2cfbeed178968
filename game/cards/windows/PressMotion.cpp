#include "game/cards/windows/PressMotion.h"

#include "game/shared/ui/ExtensionMethods.h"

Transform* PressMotion::Moved(const Widget& control) const {
  return scaleCustomGraphic && customGraphicTransform ? customGraphicTransform.Get() : control.transform;
}

float PressMotion::StartScale(const Widget& control) const {
  if (startScale < 0) startScale = Moved(control)->Scale().x;
  return startScale;
}

float PressMotion::ScaleDimension(const Widget& control) const {
  const auto* moved = static_cast<const Rect*>(Moved(control));
  if (scaleDimension < 0) scaleDimension = std::max(moved->Extent().x, moved->Extent().y);
  return scaleDimension;
}

float PressMotion::ClickScale(const Widget& control) const {
  constexpr float small = 50, large = 150;                    // units
  constexpr float smallPressed = 0.8f, largePressed = 0.95f;  // fractions of the scale at rest
  return StartScale(control) *
         StandardUI::ExtensionMethods::Map(ScaleDimension(control), small, large, smallPressed, largePressed);
}

// Uses unscaled time, so that a button that pauses the game still springs back.
void PressMotion::To(const Widget& control, float scale) {
  StartScale(control);  // measures it before the first animation
  StandardUI::ExtensionMethods::KillCheck(animSeq);
  const Ref<Transform> moved = Moved(control);
  const vec3 from = moved->Scale();
  animSeq = Tween::Of(moved.Get()).Unscaled();
  animSeq.Append(clickSeqLength, clickEase, [=](float t) { moved->SetScale(glm::mix(from, vec3(scale), t)); });
}

void PressMotion::Begin() {
  animSeq = {};
  startScale = scaleDimension = -1;
}

void PressMotion::Rest(const Widget& control) {
  const float scale = StartScale(control);
  StandardUI::ExtensionMethods::KillCheck(animSeq);
  Moved(control)->SetScale(vec3(scale));
}

Colour ColourBlock::Of(Pressable::State state) const {
  switch (state) {
    case Pressable::State::Over:
      return highlighted;
    case Pressable::State::Pressed:
      return pressed;
    case Pressable::State::Off:
      return disabled;
    case Pressable::State::Normal:
      break;
  }
  return normal;
}

void TintedGraphics::Collect(const SceneObject& control) {
  graphics.clear();
  for (Image* image : control.AllInChildren<Image>()) graphics.push_back({image, nullptr, image->colour});
  for (Text* text : control.AllInChildren<Text>()) graphics.push_back({nullptr, text, text->colour});
}

void TintedGraphics::Fade(Object* owner, Colour to, float seconds) {
  const Colour from = tint;
  fading.Kill();
  fading = Tween::Of(owner).Unscaled();
  fading.Append(seconds, Ease::Linear, [=, this](float t) {
    tint = Lerp(from, to, t);
    for (const Graphic& graphic : graphics) {
      const Colour colour{graphic.originalColour.r * tint.r, graphic.originalColour.g * tint.g,
                          graphic.originalColour.b * tint.b, graphic.originalColour.a * tint.a};
      if (graphic.image) graphic.image->colour = colour;
      if (graphic.text) graphic.text->colour = colour;
    }
  });
}
