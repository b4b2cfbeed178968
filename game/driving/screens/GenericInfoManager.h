#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

struct GenericInfo {
  std::string titleText, infoText;
  bool toaster = false;
  int dialogsBefore = 0;  // opened before it was asked for
};

// The box that a short notice is written in.
class GenericInfoMessage : public Component {
 public:
  Ref<Text> titleText, infoText;
  std::vector<Ref<SceneObject>> titleElements;  // only where there is a title

  void SetMessage(const std::string& title, const std::string& info);
  MEMBERS(GenericInfoMessage, Component, titleText, infoText, titleElements)

 private:
  void FitTo(bool wordsAlone);
  vec2 usualSize{0}, usualPlace{0};  // with a title
};

// Short notices, one after the other. A notice may stand over the window that asked for it, not over a later one.
class GenericInfoManager : public Component {
 public:
  Ref<GenericInfoMessage> genericTextMessage;
  Ref<Animator> ToasterAnimator;
  std::vector<Ref<SceneObject>> waitsFor;  // windows and banners that it never stands over

  void ShowGenericText(const std::string& title, const std::string& infoText, bool toast);
  // At once, in the place of all short ones: who buys several stars reads how many he has now.
  void Answer(const std::string& title, const std::string& infoText);
  void ClearGenericTextAndPlayNext();
  void Withdraw(const std::string& title);  // it no longer fits where the player is
  bool IsHeld() const;
  void OnUpdate() override;
  MEMBERS(GenericInfoManager, Component, genericTextMessage, ToasterAnimator, waitsFor, ClearGenericTextAndPlayNext)

 private:
  void ShowOldest();
  void KeepClearOfGuide();
  std::deque<GenericInfo> queue;
  GenericInfo shown;
  RoutineHandle ending;  // of the short notice that is shown
};
