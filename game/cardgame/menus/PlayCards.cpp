// A step of scripts that play the card game:
//   guided           the guides of the first hour count as seen; before the menu is opened for the first time
//   guided "Ava"     and the player has chosen this name
#include "engine/play/PlayScript.h"
#include "game/cardgame/menus/PlayerPrefsHandler.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/tutorial/menu/MenuTutorialController.h"

namespace {

std::string chosenName;

void SkipGuides(Scene* scene) {
  if (scene->name != "StandardMenu" || !UserData::Instance) return;
  Scene::loaded.Remove(Action<Scene*>(&SkipGuides));
  PlayerPrefsHandler& flags = *PlayerPrefsHandler::Instance();
  flags.SetTutorialOneComplete(1);
  flags.SetTutorialTwoComplete(1);
  flags.SetIsTutorialEverShown(0);
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable()) guides->SkipAllTutorials();
  if (chosenName.empty()) return;
  UserData::Instance->userDataInfo.firebaseUniqueId = chosenName;
  UserData::Instance->SetNickname(chosenName);
}

const PlayVerb guidedVerb("guided", [](PlayStep& step) {
  chosenName = step.words.size() > 1 ? step.words[1].substr(1) : "";
  Scene::loaded.Add(Action<Scene*>(&SkipGuides));
  return true;
});

}  // namespace
