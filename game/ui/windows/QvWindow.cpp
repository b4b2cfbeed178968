#include "game/ui/windows/QvWindow.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Window.h"
#include "game/cardgame/menus/PopupManager.h"
#include "game/tutorial/MenuTutorialController.h"
#include "game/ui/windows/PopupControl.h"

REGISTER(QvWindow)

void QvWindow::OnCreate() {
  if (backgroundImage) SetTargetBackgroundSize();
  SetLook(startScale, 0);
  if (popupControl) popupControl->SetEnabled(false);
}

// A shade that does not reach from edge to edge by its anchors gets the size of the screen.
void QvWindow::SetTargetBackgroundSize() {
  if (!backgroundImage || backgroundImage->GetRect().Stretch()) return;
  if (const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include))
    targetBackgroundSize = vec2(Window::Size()) / canvas->Scale();
}

bool QvWindow::SameIsOpen() const {
  return std::any_of(OpenModals.begin(), OpenModals.end(), [&](const Ref<QvModal>& modal) {
    return modal && modal != this && &modal->GetType() == &GetType() && modal->object->name == object->name;
  });
}

void QvWindow::OnEnable() {
  AddToOpenModals();
  if (!allowOnlyOneInstance || !SameIsOpen()) return OpenAnimation();
  Log("Closed {} due to another Modal Instance being open", object->name);
  RemoveFromOpenModals();
  FinishClose();
}

void QvWindow::OnDisable() {
  RemoveFromOpenModals();
  winSeq.Kill();
  if (windowRect && animateOnClose && animateOnEnable) windowRect->SetScale(vec3(startScale));
}

void QvWindow::SetLook(float scale, float alpha) {
  if (windowRect) windowRect->SetScale(vec3(scale));
  if (backgroundImage) backgroundImage->colour = Colour{0, 0, 0, alpha};
}

// From where it stands. A window also opens while the game's clock does not run.
void QvWindow::MoveTo(float scale, float alpha, float seconds, Ease ease) {
  const vec3 from = windowRect ? windowRect->Scale() : vec3(1);
  const float fromAlpha = backgroundImage ? Colour(backgroundImage->colour).a : 0;
  winSeq.Append(seconds, ease, [=, this](float t) {
    if (windowRect) windowRect->SetScale(glm::mix(from, vec3(scale), t));
  });
  winSeq.Join(seconds, Ease::Linear, [=, this](float t) {
    if (backgroundImage) backgroundImage->colour = Colour{0, 0, 0, Lerp(fromAlpha, alpha, t)};
  });
}

void QvWindow::OpenAnimation() {
  if (!animateOnEnable) {
    SetLook(endScale, endBGTransparency);
    return FinishOpen();
  }
  winSeq.Kill();
  winSeq = Tween::Of(this).Unscaled();
  if (winSeqDelay > 0) winSeq.Wait(winSeqDelay);
  winSeq.Call([this] { canNativeClose = false; });
  MoveTo(endScale, endBGTransparency, winSeqOpenLength, windowEaseOpen);
  winSeq.Call([this] { FinishOpen(); });
}

void QvWindow::FinishOpen() {
  if (popupControl) popupControl->SetEnabled(true);
  finishedOpen = canNativeClose = true;
  OnFinishOpen.Raise();
}

void QvWindow::CloseWindow() {
  if (!allowedToClose || !object->Active()) return;
  if (!animateOnClose) return FinishClose();
  winSeq.Kill();
  winSeq = Tween::Of(this).Unscaled();
  winSeq.Call([this] { canNativeClose = false; });
  MoveTo(startScale, 0, winSeqCloseLength, windowEaseClose);
  winSeq.Call([this] { FinishClose(); });
  if (MenuTutorialController* tutorial = MenuTutorialController::IfAvailable())
    tutorial->CheckContinueAction(MenuTutorial::MenuTutorialStep::PopupClosed);
}

// It is gone before the next popup comes, which may be this very window.
void QvWindow::FinishClose() {
  if (!Alive()) return;
  canNativeClose = false;
  const Action<> callback = std::exchange(closeCallback, {});
  object->SetActive(false);
  if (destroyOnClose) Destroy(object);
  Guard("[QvWindow] closed", [&] { callback(); });
  if (PopupManager* popups = PopupManager::IfAvailable()) popups->PopupClosed();
}

void QvWindow::OnUpdate() {
  if (canNativeClose && ClosePress()) return CloseWindow();
  if (targetBackgroundSize == vec2(0) || !backgroundImage) return;
  Rect& shade = backgroundImage->GetRect();
  if (glm::distance(shade.Size(), targetBackgroundSize) < 1e-5f) return;
  shade.SetAnchorMin(vec2(0.5f));
  shade.SetAnchorMax(vec2(0.5f));
  shade.SetAt(vec2(0));
  shade.SetSize(targetBackgroundSize);
}
