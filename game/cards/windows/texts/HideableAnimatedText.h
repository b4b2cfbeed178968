#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// A text that pops in and out. Not used so far.
class HideableAnimatedText : public Component {
 public:
  Ref<Text> textMeshText;
  Ref<Group> canvasGroup;
  bool popOnAnimate = true;

  void SetText(const std::string& text) { engine::SetText(textMeshText, text); }
  void ShowText();
  void HideText();
  bool IsActive() const { return target > 0; }
  MEMBERS(HideableAnimatedText, Component, textMeshText, canvasGroup, popOnAnimate, ShowText, HideText)

 private:
  void Fade();
  Tween fading;
  float target = 1;  // alpha to fade to
};
