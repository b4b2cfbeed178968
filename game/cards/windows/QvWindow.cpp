#include "game/cards/windows/QvWindow.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "game/cards/windows/PopupControl.h"

REGISTER(QvWindow)

void QvWindow::OnCreate() {
  if (backgroundImage) SetTargetBackgroundSize();
  Show(startScale, 0);
  if (popupControl) popupControl->SetEnabled(false);
}

// If the anchors don't stretch the shade over the screen, it gets the size of the screen.
void QvWindow::SetTargetBackgroundSize() {
  if (!backgroundImage || backgroundImage->GetRect().Stretch()) return;
  if (const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include))
    targetBackgroundSize = vec2(Window::Size()) / canvas->Scale();
}

bool QvWindow::IsAlreadyOpen() const {
  return std::any_of(OpenModals.begin(), OpenModals.end(), [&](const Ref<QvModal>& modal) {
    return modal && modal != this && &modal->GetType() == &GetType() && modal->object->name == object->name;
  });
}

void QvWindow::OnEnable() {
  AddToOpenModals();
  if (!allowOnlyOneInstance || !IsAlreadyOpen()) return OpenAnimation();
  Log("Closed {} due to another Modal Instance being open", object->name);
  RemoveFromOpenModals();
  FinishClose();
}

void QvWindow::OnDisable() {
  RemoveFromOpenModals();
  winSeq.Kill();
  if (windowRect && animateOnClose && animateOnEnable) windowRect->SetScale(vec3(startScale));
}

// The panel only fades if it has a Group.
void QvWindow::Show(float scale, float opacity) {
  if (windowRect) windowRect->SetScale(vec3(scale));
  if (Group* group = windowRect ? windowRect->Get<Group>() : nullptr) group->alpha = opacity;
  if (backgroundImage) backgroundImage->colour = Colour{0, 0, 0, endBGTransparency * opacity};
  shownOpacity = opacity;
}

// Animates from the current state. `winSeq` is unscaled, so windows also open while the game is paused.
void QvWindow::MoveTo(float scale, float opacity, float seconds, Ease ease) {
  const float fromScale = windowRect ? windowRect->Scale().x : 1, from = shownOpacity;
  winSeq.Append(seconds, Ease::Linear,
                [=, this](float t) { Show(Lerp(fromScale, scale, Eased(ease, t)), Lerp(from, opacity, t)); });
}

// Blocks presses during animations, so that the second half of a double click neither answers nor closes the window.
void QvWindow::TakePresses(bool takes) {
  if (popupControl) popupControl->SetEnabled(takes);
  Group* group = backgroundImage && windowRect ? windowRect->Get<Group>() : nullptr;
  if (group) group->blocksPointer = takes;  // the shade always blocks it
}

void QvWindow::OpenAnimation() {
  if (!animateOnEnable) {
    Show(endScale, 1);
    return FinishOpen();
  }
  TakePresses(false);
  winSeq.Kill();
  winSeq = Tween::Of(this).Unscaled();
  if (winSeqDelay > 0) winSeq.Wait(winSeqDelay);
  winSeq.Call([this] { canNativeClose = false; });
  MoveTo(endScale, 1, winSeqOpenLength, windowEaseOpen);
  winSeq.Call([this] { FinishOpen(); });
}

void QvWindow::FinishOpen() {
  TakePresses(true);
  finishedOpen = canNativeClose = true;
  OnFinishOpen.Raise();
}

void QvWindow::CloseWindow() {
  if (!allowedToClose || !object->Active()) return;
  if (!animateOnClose) return FinishClose();
  TakePresses(false);  // a double press must not pay twice
  winSeq.Kill();
  winSeq = Tween::Of(this).Unscaled();
  winSeq.Call([this] { canNativeClose = false; });
  MoveTo(startScale, 0, winSeqCloseLength, windowEaseClose);
  winSeq.Call([this] { FinishClose(); });
  anyClosing.Raise();
}

// Deactivates the window before it raises any events, since the next popup may be this very window.
void QvWindow::FinishClose() {
  if (!Alive()) return;
  canNativeClose = false;
  const Action<> callback = std::exchange(closeCallback, {});
  object->SetActive(false);
  if (destroyOnClose) Destroy(object);
  Guard("[QvWindow] closed", [&] { callback(); });
  anyClosed.Raise();
}

void QvWindow::OnUpdate() {
  if (canNativeClose && ClosePress()) {
    Input::ConsumeBack();
    return CloseWindow();
  }
  if (targetBackgroundSize == vec2(0) || !backgroundImage) return;
  Rect& shade = backgroundImage->GetRect();
  if (glm::distance(shade.Size(), targetBackgroundSize) < 1e-5f) return;
  shade.SetAnchorMin(vec2(0.5f));
  shade.SetAnchorMax(vec2(0.5f));
  shade.SetAt(vec2(0));
  shade.SetSize(targetBackgroundSize);
}
