#include "game/door/GameDoor.h"

#include "engine/platform/SystemDialog.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/display/ScreenOrientationSwitcher.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"

REGISTER(GameDoor)

namespace {

constexpr const char *garage = "game_base", *feastLane = "StandardMenu";  // scenes

// A player's cars are on all devices, but trucks only where they were won. This flag is synchronised with the cars.
constexpr const char* hasTrucks = "HasTrucksSomewhere";

const AtStartup rememberTrucks(StartupPhase::BeforeFirstScene,
                               [] { GameController::MatchEnded.Add([] { QvPrefs::SetBool(hasTrucks, true); }); });

// Deleting the account in the driving game also gives up the player's name in the card game.
const AtStartup registerNameRelease(StartupPhase::BeforeFirstScene,
                                    [] { SettingsMenu::releaseName = &SocialController::ReleaseName; });

bool HasTrucksHere() {
  const UserData* player = UserData::Instance.Get();
  return player && player->MatchCount() > 0;
}
void TellOtherDevices() {
  if (HasTrucksHere()) QvPrefs::SetBool(hasTrucks, true);
}

// Saves everything first. Objects that the driving game keeps across its own scenes refer to those scenes, so they are
// destroyed, too, and created again later. Their names are from content/scenes/game_base.json: add any other object
// that is kept there.
void ChangeGame(const std::string& scene) {
  constexpr float fadeTime = 0.2f;  // seconds
  constexpr Colour black{0, 0, 0};
  const auto whileDark = [toGarage = scene == garage] {
    if (!SaveFileManager::SaveAll()) LogWarning("[GameDoor] the game changes with something not stored yet");
    if (auto* display = ScreenOrientationSwitcher::IfAvailable()) display->LockLandscape(!toGarage);
    if (toGarage && QvPhotonManager::Instance) QvPhotonManager::Instance->Disconnect();  // no invites while driving
    const std::vector<SceneObject*> kept = Scene::Persistent()->Roots();
    for (const std::string_view name : {"Canvas", "Game", "Progress", "Garage light", "VKXCamera"})
      for (SceneObject* root : kept)
        if (root->Alive() && root->name == name) Destroy(root);
  };
  StandardUIController::FadeToNewScene(scene, black, 1 / fadeTime, whileDark);
}

}  // namespace

void GameDoor::ToFeastLane() {
  // Without their save data, the player would find empty pages and couldn't end a match. Files that can't be opened are
  // retried automatically.
  if (!UserData::FinishedLoading() || !Inventory::FinishedLoading())
    return SystemDialog::Show(Say("Data Error"), Say("Please try again later."), {Say("OK"), {}});
  if (CanvasManager* canvas = CanvasManager::IfAvailable();
      canvas && canvas->AskBeforeSaleEnds({this, &GameDoor::ToFeastLane}))
    return;  // called again if the player leaves anyway
  const PlayerInfo* driver = PlayerInfo::IfAvailable();
  PlayerProfileForm::nameInOtherGame = driver && driver->HasChosenName() ? driver->Nickname() : "";
  const auto enter = [] { ChangeGame(feastLane); };
  TellOtherDevices();
  if (HasTrucksHere() || !QvPrefs::GetBool(hasTrucks)) return enter();
  SystemDialog::Show(Say("Your trucks are on another device"),
                     Say("Feast Lane keeps them where you won them. You'll start fresh on this device."),
                     {Say("OK"), enter});
}
void GameDoor::ToGarage() {
  TellOtherDevices();
  ChangeGame(garage);
}

void GameDoor::OnStart() {
  if (!afterFirstSteps) return;
  Refresh();
  Tandrel::EventManager::Instance()->AddListener(this);
}

void GameDoor::OnEventHappend(Tandrel::EventType type) {
  if (type == Tandrel::EventType::GameStateChanged) Refresh();
}

void GameDoor::Refresh() { object->SetActive(PlayerInfo::IsTutorialShown()); }  // true once the tutorial is completed
