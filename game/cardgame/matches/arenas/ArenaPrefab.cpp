/*
 * Registers the arena's panel and its container of conditions, and holds bodies for both. Each
 * body passes its name to NotBuilt and leaves the fields alone. StartGame does not go on to
 * StartGameWithArenaInfo, so no match begins from here.
 */
#include "game/cardgame/matches/ArenaPrefab.h"

REGISTER(ArenaPrefab)
REGISTER(ArenaConditionsContainer)

void ArenaConditionsContainer::InitContainer(const ArenaInfo&) { NotBuilt("ArenaConditionsContainer::InitContainer"); }
void ArenaConditionsContainer::FillPoolOfCards(int) { NotBuilt("ArenaConditionsContainer::FillPoolOfCards"); }

void ArenaPrefab::SetArenaPrefabInfo(const ArenaInfo&) { NotBuilt("ArenaPrefab::SetArenaPrefabInfo"); }
void ArenaPrefab::UpdateInfo() { NotBuilt("ArenaPrefab::UpdateInfo"); }
void ArenaPrefab::SetActiveFingerPoint(bool) { NotBuilt("ArenaPrefab::SetActiveFingerPoint"); }
void ArenaPrefab::StartGame() { NotBuilt("ArenaPrefab::StartGame"); }
void ArenaPrefab::OnEnable() { NotBuilt("ArenaPrefab::OnEnable"); }
