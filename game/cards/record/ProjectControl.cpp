#include "game/cards/record/ProjectControl.h"

#include "game/cards/matches/lineup/OpponentProfile.h"  // up: asks for the opponent's level
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"

int ProjectControl::GetPlayerDefenceLevel() {
  return UserData::Instance ? UserData::Instance->CurrentExperienceLevel() : 0;
}
int ProjectControl::GetOpponentDefenceLevel() {
  return OpponentProfile::Instance ? OpponentProfile::Instance->experienceLevel : 0;
}
float ProjectControl::GetPlayerCritMultiplier() {
  return UserData::Instance ? UserData::Instance->CurrentCriticalMultiplier() : 0;
}
int ProjectControl::GetCurrentWave() {
  return MatchRules::Of(ThisMatch().matchType).coop ? ThisMatch().streetsFed - 1 : 0;
}

int ProjectControl::GetCurrentSeason() { return SeasonCalendar::PassNumber(SeasonCalendar::CurrentSeason()); }
int ProjectControl::GetCurrentSeasonOffset() { return SeasonCalendar::CurrentSeason(); }
std::string ProjectControl::GetCurrentSeasonName() { return SeasonCalendar::Name(SeasonCalendar::CurrentSeason()); }
int64_t ProjectControl::GetSeasonEndTimeTicks() { return SeasonCalendar::CurrentSeasonEndTicks(); }
int64_t ProjectControl::GetSeasonStartTimeTicks() {
  return SeasonCalendar::Start(SeasonCalendar::CurrentSeason()).Ticks();
}

bool ProjectControl::IsOwnScene(const Scene* scene) {
  return scene && (scene->name == "StandardMenu" || scene->name == "Main");
}

std::string ProjectControl::GetCardNoun(bool capitalized, bool plural, bool getLocalized) {
  const std::string noun = plural ? "Cards" : "Card";
  if (getLocalized && LocalizationManager::IsActive()) return SayTagged(plural ? "txtManyCards" : "txtOneCard", noun);
  if (capitalized) return noun;
  return plural ? "cards" : "card";
}
