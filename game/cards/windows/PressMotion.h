#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// The press animation of a menu control. Small controls shrink more than large ones.
struct PressMotion {
  Ease clickEase = Ease::OutBack;
  float clickSeqLength = 0.1f;            // seconds, each way
  bool scaleCustomGraphic = false;        // shrink `customGraphicTransform` instead of the control
  Ref<Transform> customGraphicTransform;  // must be a Rect

  // Scale at rest, and length of the longer side, measured on first use; negative before. Code that changes the scale
  // later has to do so on a parent, or call QvButton::OverrideStartScale().
  mutable float startScale = -1, scaleDimension = -1;

  // Returns what the animation scales: the control itself or `customGraphicTransform`.
  Transform* Moved(const Widget& control) const;
  float StartScale(const Widget& control) const;
  float ScaleDimension(const Widget& control) const;
  float ClickScale(const Widget& control) const;  // the scale while it is pressed
  void To(const Widget& control, float scale);    // starts the animation
  void Begin();                                   // resets a new control, which may be a copy of a pressed one
  void Rest(const Widget& control);               // returns to the scale at rest, without an animation
  void Stop() { animSeq.Kill(); }

 private:
  Tween animSeq;
};
FIELDS(PressMotion, clickEase, clickSeqLength, scaleCustomGraphic, customGraphicTransform)

// Tints for the pictures and texts of a control in each of its states.
struct ColourBlock {
  Tint normal, highlighted{Colour{0.96f, 0.96f, 0.96f, 1}}, pressed{Colour{0.78f, 0.78f, 0.78f, 1}},
      disabled{Colour{0.78f, 0.78f, 0.78f, 0.5f}};
  float fadeDuration = 0.1f;  // seconds
  Colour Of(Pressable::State state) const;
};
FIELDS(ColourBlock, normal, highlighted, pressed, disabled, fadeDuration)

// All pictures and texts of a control, which change their colour together.
class TintedGraphics {
 public:
  void Collect(const SceneObject& control);
  bool Empty() const { return graphics.empty(); }
  void Fade(Object* owner, Colour to, float seconds);  // `owner` is the object that has this member

 private:
  struct Graphic {
    Ref<Image> image;  // either this or `text` is set
    Ref<Text> text;
    Colour originalColour;
  };
  std::vector<Graphic> graphics;
  Colour tint{1, 1, 1, 1};
  Tween fading;
};
