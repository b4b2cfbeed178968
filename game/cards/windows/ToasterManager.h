#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// The box that a toast is written in.
class ToasterMessagePrefab : public Component {
 public:
  Ref<Text> infoText;
  void SetMessage(const std::string& message);
  MEMBERS(ToasterMessagePrefab, Component, infoText)
};

// Short notices over the menus, one after the other, each for 3.5 seconds. Callers pass translated texts.
class ToasterManager : public Component {
 public:
  struct ToasterMessage {
    std::string message;
  };
  Ref<ToasterMessagePrefab> toasterPrefab;

  static inline Ref<ToasterManager> OfMenu;  // that of the open menu, which sets it
  void Toast(std::string message);
  void Answer(std::string message);    // to a tap: takes the place of what is shown, so it never comes late
  void WaitFor(SceneObject* opening);  // no notice covers what has been won: they come once it is closed
  bool ToastAlreadyQueued(const std::string& message) const;  // the one being shown does not count
  void ShowOldestInQueue();
  void ShowNextMessage(const ToasterMessage& message);
  void SetMessage(const std::string& message);
  void ClearMessageAndShowNext();
  void OnUpdate() override;
  MEMBERS(ToasterManager, Component, toasterPrefab, Toast)

 private:
  bool Waits() const;
  std::deque<ToasterMessage> queue;
  std::string shown;  // the notice in the box; empty for an answer
  std::vector<Ref<SceneObject>> openings;
  Tween toastSeq;
  bool _running = false;
};
