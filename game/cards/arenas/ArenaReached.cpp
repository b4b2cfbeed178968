#include "game/cards/arenas/ArenaReached.h"

#include "engine/interface/Canvas.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/MatchCard.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ArenaReached)

void ArenaReached::ShowIfNew() {
  if (!UserData::FinishedLoading() || !Inventory::FinishedLoading() || !Arena::instance) return;
  const int arena = UserData::Instance->Arena();
  if (!QvPrefs::HasKey(highestShown)) QvPrefs::SetInt(highestShown, arena);
  if (arena <= QvPrefs::GetInt(highestShown) || UserData::Instance->IsNewSeason()) return;
  const SceneObject* screen = Template::Load("ui/cards/arena_reached");
  ArenaReached* reached = screen ? Canvas::Show(screen)->GetInChildren<ArenaReached>() : nullptr;
  if (!reached) return;
  QvPrefs::SetInt(highestShown, arena);
  PopupManager::PopupsBlocked = true;
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->TakeTurn(fmt::format("Arena{}", arena));
  AudioManager::PlaySFX("Match_Won");
  reached->Show(arena);
}

void ArenaReached::OnDestroy() { PopupManager::PopupsBlocked = false; }

void ArenaReached::Show(int arena) {
  const ArenaInfo& info = Arena::instance->GetArenaInfo(arena);
  SetText(number, SayTagged("txtArenaNumber", "Arena {0}", arena + 1));
  SetText(arenaName, info.Name());
  SetText(line, info.Line());

  const CardList newTrucks = Inventory::Instance()->GetPlayersUnlockedAtArena(arena);
  for (size_t i = 0; i < trucks.size(); ++i) {
    ShowPart(trucks[i], i < newTrucks.size());
    if (i < newTrucks.size()) trucks[i]->Show(newTrucks[i], 0);
  }
}
