/*
 * Registers Arena and answers its questions with neutral values after a call to NotBuilt. The
 * numbers come back as 0, the message as an empty string and the icon as an empty pointer. No
 * argument is looked at, so the answers are the same for each arena id.
 */
#include "game/cardgame/matches/Arena.h"

#include "game/cardgame/matches/ArenaPrefab.h"

REGISTER(Arena)

void Arena::OnCreate() { NotBuilt("Arena::OnCreate"); }
int Arena::GetCurrentArenaLevel(int) const {
  NotBuilt("Arena::GetCurrentArenaLevel");
  return {};
}
int Arena::GetCurrentArenaTrophy(int) const {
  NotBuilt("Arena::GetCurrentArenaTrophy");
  return {};
}
int Arena::GetNextArenaTrophy(int) const {
  NotBuilt("Arena::GetNextArenaTrophy");
  return {};
}
int Arena::GetHighestPlayableArenaId() const {
  NotBuilt("Arena::GetHighestPlayableArenaId");
  return {};
}
int Arena::GetMatchMakingRange(int) const {
  NotBuilt("Arena::GetMatchMakingRange");
  return {};
}
std::shared_ptr<Texture> Arena::GetArenaIcon(int) {
  NotBuilt("Arena::GetArenaIcon");
  // An empty shared_ptr, to be tested before it is used.
  return {};
}
std::string Arena::GetBannedPlayersInRosterMsg(const MatchupList&, const std::string&) {
  NotBuilt("Arena::GetBannedPlayersInRosterMsg");
  return {};
}
void Arena::StartGame() { NotBuilt("Arena::StartGame"); }
void Arena::StartGameWithCurrentArena() { NotBuilt("Arena::StartGameWithCurrentArena"); }

const ArenaInfo& Arena::GetArenaInfo(int) {
  NotBuilt("Arena::GetArenaInfo");
  // The function returns a reference, so the blank ArenaInfo has to be static; a plain local would
  // be gone before the caller could read it. All calls share this one object.
  static const ArenaInfo none;
  return none;
}

std::string ArenaInfo::Name() const { return name; }
