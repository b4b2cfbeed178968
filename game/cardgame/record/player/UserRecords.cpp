/*
 * Picks the season, last-season or all-time set of records by category, and holds the statistics
 * members of UserSeasonRecords, BossRecords and UserRecords. Those members pass their own name to
 * NotBuilt, and their queries end in 0 or an empty string. UserData forwards game results to the
 * UserRecords methods and saves afterwards, so nothing is saved from here.
 */
#include "game/cardgame/record/player/UserRecords.h"

#include "game/cardgame/record/player/UserData.h"

// Returns a reference into this object, so writes through it change the records themselves, and it
// must not outlive them. A category other than ThisSeason or LastSeason falls through to
// allTimeRecords.
UserSeasonRecords& UserRecords::Of(RecordCategory cat) {
  if (cat == RecordCategory::ThisSeason) return thisSeasonRecords;
  return cat == RecordCategory::LastSeason ? lastSeasonRecords : allTimeRecords;
}

// Ends in a plain 0, not NaN, so PercentOr100 would turn this value into 0 and not 100.
float UserSeasonRecords::GetWinRate(int) const {
  NotBuilt("UserSeasonRecords::GetWinRate");
  return 0;
}
int UserSeasonRecords::GetFavouriteTower() {
  NotBuilt("UserSeasonRecords::GetFavouriteTower");
  return 0;
}
float UserSeasonRecords::GetTowerWinrate(int) const {
  NotBuilt("UserSeasonRecords::GetTowerWinrate");
  return 0;
}
float UserSeasonRecords::GetAverageTowerWaves(int) const {
  NotBuilt("UserSeasonRecords::GetAverageTowerWaves");
  return 0;
}
int UserSeasonRecords::GetTowerUses(int, bool, bool) const {
  NotBuilt("UserSeasonRecords::GetTowerUses");
  return 0;
}
void UserSeasonRecords::UpdateCoopTowerStats(int, int) { NotBuilt("UserSeasonRecords::UpdateCoopTowerStats"); }
int BossRecords::GetTimesKilled() const {
  NotBuilt("BossRecords::GetTimesKilled");
  return 0;
}
float BossRecords::GetWinrate(int) const {
  NotBuilt("BossRecords::GetWinrate");
  return 0;
}
void UserRecords::GameEnded(bool) { NotBuilt("UserRecords::GameEnded"); }
void UserRecords::CoopGameEnded(int) { NotBuilt("UserRecords::CoopGameEnded"); }
void UserRecords::BossResult(int, int, bool, int) { NotBuilt("UserRecords::BossResult"); }
void UserRecords::LogRecordingPlayed(const std::string&) { NotBuilt("UserRecords::LogRecordingPlayed"); }
// Does not move thisSeasonRecords into lastSeasonRecords; both stay as they were.
void UserRecords::NewSeason() { NotBuilt("UserRecords::NewSeason"); }
std::string UserRecords::GetBossStatsAsString(int) const {
  NotBuilt("UserRecords::GetBossStatsAsString");
  return "";
}
