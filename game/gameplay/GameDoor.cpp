#include "game/gameplay/GameDoor.h"

#include "engine/platform/SystemDialog.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/core/text/Say.h"
#include "game/gameplay/GameplayManager.h"
#include "game/gameplay/LevelManager.h"
#include "game/save/QvPrefs.h"

REGISTER(GameDoor)

namespace {

// Cars are on all devices of a player, trucks only where he has won them. This mark travels with the cars.
constexpr const char* hasTrucks = "HasTrucksSomewhere";

bool HasTrucksHere() {
  const UserData* player = UserData::Instance.Get();
  const bool has = player && player->WinCount() + player->LossCount() > 0;
  if (has) QvPrefs::SetBool(hasTrucks, true);
  return has;
}

}  // namespace

void GameDoor::ToFeastLane() {
  const auto enter = [] { LevelManager::ChangeGame("StandardMenu"); };
  if (!UserData::FinishedLoading() || HasTrucksHere() || !QvPrefs::GetBool(hasTrucks)) return enter();
  SystemDialog::Show(Say("Your trucks are on another device"),
                     Say("Feast Lane keeps them where you won them. On this device you begin anew."),
                     {Say("OK"), enter});
}
void GameDoor::ToGarage() {
  HasTrucksHere();
  LevelManager::ChangeGame("game_base");
}

void GameDoor::OnStart() {
  if (!afterFirstSteps) return;
  Refresh();
  Tandrel::EventManager::Instance()->AddListener(this);
}

void GameDoor::OnEventHappend(Tandrel::EventType type) {
  if (type == Tandrel::EventType::GameStateChanged) Refresh();
}

void GameDoor::Refresh() { object->SetActive(GameplayManager::IsTutorialShown()); }
