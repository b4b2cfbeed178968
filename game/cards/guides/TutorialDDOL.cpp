#include "game/cards/guides/TutorialDDOL.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/Fader.h"

REGISTER(TutorialDDOL)

Routine TutorialDDOL::LoadAScene(std::string sceneName) {
  sceneLoad = Scene::Load(sceneName);
  co_return;
}

void TutorialDDOL::OnUpdate() {
  if (DDOLFlagged) {
    DDOLFlagged = false;
    object->KeepAcrossScenes();
    waitingForScene = true;
    Scene::loaded.Add(this, &TutorialDDOL::OnSceneLoaded);
  }
  if (!ProgressBarBackground || !ProgressBarPercent || !fader || !fader->Enabled()) return;
  const float progress = sceneLoad ? sceneLoad->Progress() : 0;
  if (sceneLoad) SetText(LoadingText, Say("Setting up game"));
  if (progress >= 1) sceneLoad = {};
  ProgressBarPercent->SetSize(ProgressBarBackground->Size() * vec2(progress, 1));
}

void TutorialDDOL::OnSceneLoaded() {
  if (!waitingForScene) return;
  waitingForScene = false;
  if (!MenuTutorialController::TutorialRunning()) return Destroy(object);
  if (StandardUIController* menu = StandardUIController::IfAvailable(); menu && menu->canvasMenu)
    if (Group* group = menu->canvasMenu->Get<Group>()) group->alpha = 0;
  if (fader) fader->SetEnabled(true);
  StandardUIController::SetLoadingPrefab(object, false);
  SetText(LoadingText, Say("Setting up game"));
}
