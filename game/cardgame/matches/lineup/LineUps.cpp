/*
 * Registers LineUps and answers each request for a line-up with an empty MatchupList after a call
 * to NotBuilt. The arena, the trophies and the ids that are given are not read. Callers must
 * therefore cope with a list that has no cards in it.
 */
#include "game/cardgame/matches/LineUps.h"

REGISTER(LineUps)

void LineUps::OnCreate() { NotBuilt("LineUps::OnCreate"); }
MatchupList LineUps::GetUserRoster() const {
  NotBuilt("LineUps::GetUserRoster");
  return {};
}
Json LineUps::CreateUserPhotonLoadoutHash() const {
  NotBuilt("LineUps::CreateUserPhotonLoadoutHash");
  // An empty object and not a null value, so a caller can look for keys and simply finds none.
  return Json::object();
}
MatchupList LineUps::GenerateMatchup(MatchType, const ArenaInfo&) {
  NotBuilt("LineUps::GenerateMatchup");
  return {};
}
MatchupList LineUps::GenerateMatchupLevelUsingTrophies(int) {
  NotBuilt("LineUps::GenerateMatchupLevelUsingTrophies");
  return {};
}
MatchupList LineUps::GenerateMultiplayerMatchup() {
  NotBuilt("LineUps::GenerateMultiplayerMatchup");
  return {};
}
MatchupList LineUps::GenerateMatchupFromIDs(const std::vector<int>&, const std::vector<int>&) {
  NotBuilt("LineUps::GenerateMatchupFromIDs");
  return {};
}
// The longer overload reports under the same name as the shorter one, so the message alone does
// not tell which was called.
MatchupList LineUps::GenerateMatchupFromIDs(const std::vector<int>&, const std::vector<int>&, const std::vector<int>&,
                                            const std::vector<int>&) {
  NotBuilt("LineUps::GenerateMatchupFromIDs");
  return {};
}
int LineUps::GenerateOpponentTrophies() {
  NotBuilt("LineUps::GenerateOpponentTrophies");
  return {};
}
