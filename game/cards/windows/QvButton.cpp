#include "game/cards/windows/QvButton.h"

#include "game/cards/windows/QvImage.h"
#include "game/cards/windows/QvToggle.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

REGISTER(QvButton)
REGISTER(QvImage)

void QvButton::OnCreate() {
  motion.Begin();
  if (overrideNavToNone) focusable = false;
  if (overrideScale) StartScale();  // measured before any animation changes it
  if (clickDelay > 0) {
    clickable = false;
    Later(clickDelay, &QvButton::BecomeClickable);
  }
  if (isMultiImageButton) graphics.Collect(*object);
  // Makes it shrink towards its centre, wherever its pivot was.
  const vec4 inset = GetRect().Inset();
  GetRect().SetPivot(vec2(0.5f));
  GetRect().SetInset(inset);
}

void QvButton::OnEnable() {
  Button::OnEnable();
  scrollRect = object->GetInParents<ScrollView>();
  kxScrollSnap = object->GetInParents<KxScrollSnapBehaviour>();
}

void QvButton::OnDisable() {
  clickable = true;  // deactivation cancels BecomeClickable()
  motion.Rest(*this);
  Button::OnDisable();
}

float QvButton::GetClickScale() const { return overrideScale ? overriddenScale : motion.ClickScale(*this); }
void QvButton::SetScrollSnap(KxScrollSnapBehaviour* snap) { kxScrollSnap = snap; }

void QvButton::DownAnimation() { motion.To(*this, GetClickScale()); }
void QvButton::UpAnimation() { motion.To(*this, StartScale()); }

void QvButton::ButtonAudio() {
  if (playAudioOnClick) AudioManager::PlayPresetSFX(buttonAudioOnClick);
}

// While it ignores presses, a button keeps its normal look, except for `isMultiImageButton`.
Pressable::State QvButton::CurrentState() const {
  return clickable || isMultiImageButton ? Button::CurrentState() : State::Normal;
}

void QvButton::ShowState(State state, bool instant) {
  if (!graphics.Empty()) graphics.Fade(this, colours.Of(state), instant ? 0 : colours.fadeDuration);
}

// Called for touches, keys and the gamepad.
void QvButton::Press() {
  if (!clickable) return;
  const Ref<QvButton> self = this;
  const bool wasInteractable = Interactable();
  Button::Press();
  if (self && wasInteractable) ButtonAudio();
}

void QvButton::OnPointerDown(const PointerEvent& event) {
  dragDistance = 0;
  Button::OnPointerDown(event);
  if (Shrinks()) DownAnimation();
}

void QvButton::OnPointerUp(const PointerEvent& event) {
  Button::OnPointerUp(event);
  UpAnimation();
}

// Shrinks again if a held finger returns to the button, but not if the button moves under a resting finger.
void QvButton::OnPointerEnter(const PointerEvent& event) {
  Button::OnPointerEnter(event);
  if (pressed && Shrinks() && event.moved != vec2(0)) DownAnimation();
}

void QvButton::OnPointerExit(const PointerEvent& event) {
  Button::OnPointerExit(event);
  UpAnimation();
}

void QvButton::OnClick(const PointerEvent& event) {
  if (dragDistance <= dragThreshold) Button::OnClick(event);
}

// Drags on the button move the list around it. Code that turns pages listens to that list.
void QvButton::OnHold(const PointerEvent& event) {
  if (scrollRect) scrollRect->OnHold(event);
}

void QvButton::OnBeginDrag(const PointerEvent& event) {
  dragDistance = 0;
  if (scrollRect) scrollRect->OnBeginDrag(event);
}

void QvButton::OnDrag(const PointerEvent& event) {
  dragDistance += glm::length(event.moved);
  if (scrollRect) scrollRect->OnDrag(event);
  if (over && dragDistance > dragThreshold) OnPointerExit(event);  // no longer a press
}

void QvButton::OnEndDrag(const PointerEvent& event) {
  dragDistance = 0;
  if (scrollRect) scrollRect->OnEndDrag(event);
}
