/*
 * Answers questions about levels, waves and seasons with fixed values after a call to NotBuilt,
 * and builds the word for a card. The numbers and both season times are 0, so start and end are
 * equal and the season has no length.
 */
#include "game/cardgame/matches/ProjectControl.h"

#include "engine/base/Log.h"

using engine::NotBuilt;

int ProjectControl::GetPlayerDefenceLevel() {
  NotBuilt("ProjectControl::GetPlayerDefenceLevel");
  return {};
}
int ProjectControl::GetOpponentDefenceLevel() {
  NotBuilt("ProjectControl::GetOpponentDefenceLevel");
  return {};
}
int ProjectControl::GetCurrentWave() {
  NotBuilt("ProjectControl::GetCurrentWave");
  return {};
}
int ProjectControl::GetCurrentSeason() {
  NotBuilt("ProjectControl::GetCurrentSeason");
  return {};
}
int ProjectControl::GetCurrentSeasonOffset() {
  NotBuilt("ProjectControl::GetCurrentSeasonOffset");
  return {};
}
float ProjectControl::GetPlayerCritMultiplier() {
  NotBuilt("ProjectControl::GetPlayerCritMultiplier");
  return {};
}
std::string ProjectControl::GetCurrentSeasonName() {
  NotBuilt("ProjectControl::GetCurrentSeasonName");
  // A readable name and not an empty string, so a label that shows it is not blank.
  return "New Season";
}
int64_t ProjectControl::GetSeasonEndTimeTicks() {
  NotBuilt("ProjectControl::GetSeasonEndTimeTicks");
  return {};
}
int64_t ProjectControl::GetSeasonStartTimeTicks() {
  NotBuilt("ProjectControl::GetSeasonStartTimeTicks");
  return {};
}

// The third argument is not used. Both forms begin with a capital C, so the small form swaps that
// one letter: plural without capital takes "Cards", cuts it to "ards" and gives "cards".
std::string ProjectControl::GetCardNoun(bool capitalized, bool plural, bool) {
  const std::string noun = plural ? "Cards" : "Card";
  return capitalized ? noun : "c" + noun.substr(1);
}
