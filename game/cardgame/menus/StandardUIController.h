#pragma once
#include "game/core/Singleton.h"
#include "game/ui/windows/GenericPopup.h"
#include "game/ui/windows/ToasterManager.h"

// What the menus of the card game share. There is one while they are open: IfAvailable() gives none otherwise.
class StandardUIController : public StrictSingleton<StandardUIController> {
 public:
  Ref<ToasterManager> toasterManager;
  Ref<GenericPopup> genericPopup;
  Ref<SceneObject> tooltipPrefab;                      // a TooltipPrefab
  Ref<SceneObject> cinemaPopup, safeArea;              // a template, and what lies within the screen's safe part
  Ref<SceneObject> tutorialMessage, highlightOverlay;  // of the tutorial; while one is active, it has the back key

  StandardUIController() { autoFlagDDOL = false; }
  void ShowCinemaPopup() {
    if (cinemaPopup) CopyObject(cinemaPopup.Get(), safeArea.Get());
  }
  void ShowGenericPopup(const GenericPopup::Question& question) {
    if (genericPopup) genericPopup->Show(question);
  }
  MEMBERS(StandardUIController, Component, toasterManager, genericPopup, tooltipPrefab, cinemaPopup, safeArea,
          tutorialMessage, highlightOverlay)
};
