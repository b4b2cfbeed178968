#pragma once
#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

namespace standardmodules::Scripts {

// Opens the links in the text on this object: web pages and e-mail addresses. Not used so far.
class TMProLinkHandler : public Component, public PointerTarget {
 public:
  Ref<Canvas> canvasForThisText;  // links only open if this is set
  bool TakesPress() const override { return true; }
  void OnClick(const PointerEvent& event) override;
  MEMBERS(TMProLinkHandler, Component, canvasForThisText)
};

}  // namespace standardmodules::Scripts

// Changes the colour gradient of the text on this object, and restores it. Not used so far.
class ChangeTextMeshGradientOnClick : public Component {
 public:
  Tint topColour, bottomColour;
  void changeGradientColour();
  void originalGradientColour();
  void OnStart() override;
  MEMBERS(ChangeTextMeshGradientOnClick, Component, topColour, bottomColour, changeGradientColour,
          originalGradientColour)

 private:
  Ref<Text> textMesh;
  Tint originalTop;
  std::optional<Tint> originalBottom;
};

// Plays the animations of identical objects at different speeds. Not used so far.
class AnimatorRandomize : public Component {
 public:
  void OnStart() override;
  MEMBERS(AnimatorRandomize, Component)
};

// Sets the speed of the animations on this object. Not used so far.
class AnimatorSpeedAdjust : public Component {
 public:
  float speedModifier = 1, timeAdjust = 1;  // the speed is their product
  void OnStart() override;
  MEMBERS(AnimatorSpeedAdjust, Component, speedModifier, timeAdjust)
};
