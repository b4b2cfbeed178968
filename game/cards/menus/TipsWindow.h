#pragma once
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class PopupControl;

// Pages of advice, beside the window that shows them. A player who is being guided does not see it.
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
