#include "game/cards/windows/QvToggle.h"

namespace StandardUI {

REGISTER(QvToggle)

void QvToggle::OnCreate() {
  motion.Begin();
  if (clickDelay > 0) {
    clickable = false;
    Later(clickDelay, &QvToggle::BecomeClickable);
  }
  if (isMultiImageToggle) graphics.Collect(*object);
}

void QvToggle::OnDisable() {
  clickable = true;  // deactivation cancels BecomeClickable()
  motion.Stop();
  Toggle::OnDisable();
}

void QvToggle::ToggleAudio() {
  if (playAudioOnClick) AudioManager::PlayPresetSFX(audioOnToggleClick);
}

Pressable::State QvToggle::CurrentState() const {
  return clickable || isMultiImageToggle ? Toggle::CurrentState() : State::Normal;
}

void QvToggle::ShowState(State state, bool instant) {
  if (!graphics.Empty()) graphics.Fade(this, colours.Of(state), instant ? 0 : colours.fadeDuration);
}

void QvToggle::Press() {
  if (!clickable) return;
  const Ref<QvToggle> self = this;
  const bool wasInteractable = Interactable();
  Toggle::Press();
  if (self && wasInteractable) ToggleAudio();
}

void QvToggle::OnPointerDown(const PointerEvent& event) {
  Toggle::OnPointerDown(event);
  if (Interactable()) DownAnimation();
}

void QvToggle::OnPointerUp(const PointerEvent& event) {
  Toggle::OnPointerUp(event);
  UpAnimation();
}

}  // namespace StandardUI
