#pragma once
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class PopupControl;

// Shows pages of tips. If a guide is running, the QvWindow on the same object closes at once.
class TipsWindow : public Component {
 public:
  Ref<KxScrollSnapBehaviour> msv;  // the pages
  Ref<SceneObject> prevButton, nextButton;
  Ref<PopupControl> popupControl;

  void ShowNav();
  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(TipsWindow, Component, msv, prevButton, nextButton, popupControl, ShowNav)
};
