#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// The box that shows a toast.
class ToasterMessagePrefab : public Component {
 public:
  Ref<Text> infoText;
  void SetMessage(const std::string& message);
  MEMBERS(ToasterMessagePrefab, Component, infoText)
};

// Shows toasts over the menus, one after the other, each for 3.5 seconds. Callers pass translated texts.
class ToasterManager : public Component {
 public:
  struct ToasterMessage {
    std::string message;
  };
  Ref<ToasterMessagePrefab> toasterPrefab;

  static inline Ref<ToasterManager> OfMenu;  // the one of the open menu, which sets it
  void Toast(std::string message);
  void ShowNow(std::string message);  // response to a tap: replaces the current toast, so that it never comes late
  // Holds toasts back while this object is active, so that they don't cover what the player has won.
  void WaitFor(SceneObject* blocker);
  bool ToastAlreadyQueued(const std::string& message) const;  // ignores the one being shown
  void ShowOldestInQueue();                                   // does nothing while toasts are held back
  void ShowNextMessage(const ToasterMessage& message);        // replaces the current toast
  void SetMessage(const std::string& message);
  void ClearMessageAndShowNext();
  void OnUpdate() override;
  MEMBERS(ToasterManager, Component, toasterPrefab, Toast)

 private:
  bool IsOnHold() const;
  std::deque<ToasterMessage> queue;
  std::string shown;  // the current toast; empty while ShowNow() shows its message
  std::vector<Ref<SceneObject>> blockers;
  Tween toastSeq;
  bool _running = false;
};
