#pragma once
#include "engine/interface/Toggle.h"
#include "game/cards/windows/PressMotion.h"
#include "game/shared/core/audio/AudioManager.h"

namespace StandardUI {

// A toggle for menus, with the press animation and sound of a QvButton.
class QvToggle : public Toggle {
 public:
  PressMotion motion;
  ColourBlock colours;
  bool isMultiImageToggle = false;  // tint all pictures and texts below it
  bool playAudioOnClick = true;
  AudioManager::AudioTypeEnum audioOnToggleClick = AudioManager::Basic;
  float clickDelay = 0;  // seconds after its creation in which it ignores presses, unless it is hidden meanwhile

  float StartScale() const { return motion.StartScale(*this); }
  float ScaleDimension() const { return motion.ScaleDimension(*this); }
  float ClickScale() const { return motion.ClickScale(*this); }
  void SetOnToggleAudio(AudioManager::AudioTypeEnum audio) { audioOnToggleClick = audio; }
  void ToggleAudio();
  void DownAnimation() { motion.To(*this, ClickScale()); }
  void UpAnimation() { motion.To(*this, StartScale()); }
  Transform* AnimTransform() const { return motion.Moved(*this); }

  State CurrentState() const override;
  float PressedScale() const override { return 1; }
  void ShowState(State state, bool instant) override;
  void Press() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnCreate() override;
  void OnDisable() override;
  MEMBERS(QvToggle, Toggle, motion, colours, isMultiImageToggle, playAudioOnClick, audioOnToggleClick, clickDelay)

 private:
  void BecomeClickable() { clickable = true; }
  TintedGraphics graphics;
  bool clickable = true;
};

}  // namespace StandardUI
