#pragma once
#include "game/core/Singleton.h"

struct MenuTutorial {
  enum class MenuTutorialStep { PopupClosed = 26 };  // what a screen reports
};

// Leads a new player through the menus of the card game. Screens tell it what the player has done.
class MenuTutorialController : public StrictSingleton<MenuTutorialController> {
 public:
  static inline Event<> ClosePopupListenerE;  // closes every popup that joined
  std::optional<int> menuCanvasStartingPage;  // where the menus begin instead

  MenuTutorialController() { autoFlagDDOL = false; }
  void CheckContinueAction(MenuTutorial::MenuTutorialStep step, const std::vector<Ref<Object>>& tutorialObjects = {});
  static bool VisualTutorialRunning();  // one that points at things or says something
  bool OverrideMenuCanvasContent() const { return menuCanvasStartingPage.has_value(); }
  MEMBERS(MenuTutorialController, Component)
};
