#include "game/cards/arenas/ArenaIconDisplay.h"

#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaIconDisplay)

void ArenaIconDisplay::OnEnable() {
  if (!trackPlayerArena) return;
  Subscribe(UserData::OnTrophyChange, &ArenaIconDisplay::UpdateCurrentArenaDisplay);
  UpdateCurrentArenaDisplay();
}

void ArenaIconDisplay::UpdateCurrentArenaDisplay() {
  if (UserData::Instance && Arena::instance)
    SetArena(Arena::instance->GetCurrentArenaLevel(UserData::Instance->TotalTrophies()));
}

void ArenaIconDisplay::SetArena(int arenaId) {
  SetText(arenaLevelText, std::to_string(arenaId + 1));
  if (arenaLevelIcon) arenaLevelIcon->picture = Arena::GetArenaIcon(arenaId);
}
