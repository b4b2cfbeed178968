#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

struct GenericInfo {
  std::string titleText, infoText;
  bool toaster = false;   // a toast, which disappears by itself after a few seconds
  int dialogsBefore = 0;  // number of dialogs opened before this notice was requested
};

// The box of a short notice.
class GenericInfoMessage : public Component {
 public:
  Ref<Text> titleText, infoText;
  std::vector<Ref<SceneObject>> titleElements;  // only shown if there is a title

  void SetMessage(const std::string& title, const std::string& info);
  MEMBERS(GenericInfoMessage, Component, titleText, infoText, titleElements)

 private:
  void FitBox(bool withoutTitle);
  vec2 sizeWithTitle{0}, positionWithTitle{0};
};

// Shows short notices, one at a time. A notice may cover the popup that requested it, but not one that opened later.
class GenericInfoManager : public Component {
 public:
  Ref<GenericInfoMessage> genericTextMessage;
  Ref<Animator> ToasterAnimator;
  std::vector<Ref<SceneObject>> waitsFor;  // popups and banners that a notice must not cover

  void ShowGenericText(const std::string& title, const std::string& infoText, bool toast);  // queues it
  // Shows a toast immediately, in place of the current notice and of all queued toasts: a player who buys several stars
  // in a row then only sees the latest number.
  void ShowNow(const std::string& title, const std::string& infoText);
  void ClearGenericTextAndPlayNext();
  void Withdraw(const std::string& title);  // removes a notice that no longer fits the current screen
  bool IsHeld() const;  // whether notices are on hold because of a countdown, or something in `waitsFor`
  void OnUpdate() override;
  MEMBERS(GenericInfoManager, Component, genericTextMessage, ToasterAnimator, waitsFor, ClearGenericTextAndPlayNext)

 private:
  void ShowNext();
  void KeepClearOfGuide();
  std::deque<GenericInfo> queue;
  GenericInfo shown;
  RoutineHandle toastTimer;  // hides the current toast
};
