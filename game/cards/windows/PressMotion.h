#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// How far and how fast a control of the menus shrinks under a finger: small ones more than large ones.
struct PressMotion {
  Ease clickEase = Ease::OutBack;
  float clickSeqLength = 0.1f;            // seconds, each way
  bool scaleCustomGraphic = false;        // then `customGraphicTransform` shrinks in place of the control
  Ref<Transform> customGraphicTransform;  // a part of the interface

  // Its size at rest, and its longer side; below 0: not measured. That happens once, at the latest when it is first
  // touched or hidden: whatever else changes its size belongs on a parent, or calls QvButton::OverrideStartScale().
  mutable float startScale = -1, scaleDimension = -1;

  Transform* Moved(const Widget& control) const;
  float StartScale(const Widget& control) const;
  float ScaleDimension(const Widget& control) const;
  float ClickScale(const Widget& control) const;
  void To(const Widget& control, float scale);
  void Begin();                      // for a new control, which may be the copy of one that is pressed
  void Rest(const Widget& control);  // at once
  void Stop() { animSeq.Kill(); }

 private:
  Tween animSeq;
};
FIELDS(PressMotion, clickEase, clickSeqLength, scaleCustomGraphic, customGraphicTransform)

// What the pictures and texts of a control are multiplied with in each of its states.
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
  void Fade(Object* owner, Colour to, float seconds);  // `owner` has this member

 private:
  struct Graphic {
    Ref<Image> image;  // this or the text
    Ref<Text> text;
    Colour own;
  };
  std::vector<Graphic> graphics;
  Colour tint{1, 1, 1, 1};
  Tween fading;
};
