#include "game/door/GameDoor.h"

#include "engine/platform/SystemDialog.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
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

// Cars are on all devices of a player, trucks only where he has won them. This mark travels with the cars.
constexpr const char* hasTrucks = "HasTrucksSomewhere";

const AtStartup marksFirstMatch(Wave::BeforeFirstScene,
                                [] { GameController::MatchEnded.Add([] { QvPrefs::SetBool(hasTrucks, true); }); });

const AtStartup freesNames(Wave::BeforeFirstScene,
                           [] { SettingsMenu::giveNameBack = &SocialController::GiveNameBack; });

// If so, the player's other devices learn it, too.
bool HasTrucksHere() {
  const UserData* player = UserData::Instance.Get();
  const bool has = player && player->WinCount() + player->LossCount() > 0;
  if (has) QvPrefs::SetBool(hasTrucks, true);
  return has;
}

// All is stored first. Objects that the driving game keeps across its own scenes refer to parts of them. So they are
// destroyed too, and created again when the player comes back. Their names are those of content/scenes/game_base.json:
// another object that is kept there needs its name here.
void ChangeGame(const std::string& scene) {
  constexpr float fadeLasts = 0.2f;  // seconds
  StandardUIController::FadeToNewScene(scene, {0, 0, 0, 1}, 1 / fadeLasts, [home = scene == garage] {
    if (!SaveFileManager::Stored()) LogWarning("[GameDoor] the game changes with something not stored yet");
    if (auto* display = ScreenOrientationSwitcher::IfAvailable()) display->StaySideways(!home);
    if (home && QvPhotonManager::Instance) QvPhotonManager::Instance->Disconnect();  // no invites while driving
    const std::vector<SceneObject*> kept = Scene::Kept()->Roots();
    for (const std::string_view name : {"Canvas", "Game", "Progress", "Garage light", "VKXCamera"})
      for (SceneObject* part : kept)
        if (part->Alive() && part->name == name) Destroy(part);
  });
}

}  // namespace

void GameDoor::ToFeastLane() {
  if (CanvasManager* cars = CanvasManager::IfAvailable();
      cars && cars->AskBeforeSaleEnds({this, &GameDoor::ToFeastLane}))
    return;
  const PlayerInfo* driver = PlayerInfo::IfAvailable();
  PlayerProfileForm::nameInOtherGame = driver && driver->HasChosenName() ? driver->Nickname() : "";
  const auto enter = [] { ChangeGame(feastLane); };
  if (!UserData::FinishedLoading() || HasTrucksHere() || !QvPrefs::GetBool(hasTrucks)) return enter();
  SystemDialog::Show(Say("Your trucks are on another device"),
                     Say("Feast Lane keeps them where you won them. On this device you begin anew."),
                     {Say("OK"), enter});
}
void GameDoor::ToGarage() {
  HasTrucksHere();  // so that other devices learn it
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

void GameDoor::Refresh() { object->SetActive(PlayerInfo::IsTutorialShown()); }  // once the first steps are done
