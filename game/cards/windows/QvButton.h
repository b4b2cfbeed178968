#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "game/cards/windows/PressMotion.h"
#include "game/shared/core/audio/AudioManager.h"

class KxScrollSnapBehaviour;

// A button for menus. It shrinks while pressed and springs back, plays its own sound, and passes drags on to the list
// around it. A drag of more than `dragThreshold` isn't a press.
class QvButton : public Button {
 public:
  static constexpr float dragThreshold = 50;  // units

  PressMotion motion;
  ColourBlock colours;
  bool isMultiImageButton = false;  // tint all pictures and texts below it
  bool playAudioOnClick = true;
  AudioManager::AudioTypeEnum buttonAudioOnClick = AudioManager::Basic;
  float clickDelay = 0;           // seconds after its creation in which it ignores presses, unless hidden meanwhile
  bool overrideNavToNone = true;  // not reachable with keys or a gamepad; nearly every template sets this to false
  bool overrideScale = false;     // shrink to `overriddenScale`, whatever its size
  float overriddenScale = 1;
  bool alwaysReceiveEvents = false;  // shrink even if content binds nothing to `click`

  Ref<ScrollView> scrollRect;  // the list around it
  Ref<KxScrollSnapBehaviour> kxScrollSnap;

  float StartScale() const { return motion.StartScale(*this); }
  float ScaleDimension() const { return motion.ScaleDimension(*this); }
  float GetClickScale() const;
  void SetOnClickAudio(AudioManager::AudioTypeEnum audio) { buttonAudioOnClick = audio; }
  void SetScrollSnap(KxScrollSnapBehaviour* snap);
  void SetScrollRect(ScrollView* scroll) { scrollRect = scroll; }
  void SetAlwaysReceiveEvents(bool always) { alwaysReceiveEvents = always; }
  void OverrideStartScale(float scale) { motion.startScale = scale; }
  void OverrideEndScale(float scale) { overriddenScale = scale; }  // only used with `overrideScale`
  void ButtonAudio();
  void DownAnimation();
  void UpAnimation();
  Transform* AnimTransform() const { return motion.Moved(*this); }

  State CurrentState() const override;
  float PressedScale() const override { return 1; }
  void ShowState(State state, bool instant) override;
  void Press() override;
  bool TakesDrag() const override { return scrollRect && scrollRect->TakesDrag(); }
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerEnter(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;
  void OnClick(const PointerEvent& event) override;
  void OnHold(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(QvButton, Button, motion, colours, isMultiImageButton, playAudioOnClick, buttonAudioOnClick, clickDelay,
          overrideNavToNone, overrideScale, overriddenScale, alwaysReceiveEvents)

 private:
  void BecomeClickable() { clickable = true; }
  bool Shrinks() const { return Interactable() && (!click.Empty() || alwaysReceiveEvents); }

  TintedGraphics graphics;
  float dragDistance = 0;  // since the drag began
  bool clickable = true;
};
