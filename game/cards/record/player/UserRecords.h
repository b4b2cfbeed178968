#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Statistics of the card game: matches, co-op matches, bosses, and the recorded opponents of this season. The names
// call a card a tower, and a street fed in a co-op match a wave.

// Several stored maps contain an entry with this key that isn't data. Use ForEachEntry to loop over such a map.
constexpr int markerKey = -1;

template <class Map, class Visit>
void ForEachEntry(const Map& map, Visit visit) {
  for (const auto& [key, value] : map)
    if (int(key) != markerKey) visit(key, value);
}
// Returns the map, after adding its marker if it is missing.
template <class Map>
Map& Marked(Map& map, typename Map::mapped_type marker) {
  map.insert({typename Map::key_type(markerKey), std::move(marker)});
  return map;
}

enum class RecordCategory { AllTime, ThisSeason, LastSeason };

struct PvpTowerStats {
  int uses = 0, wins = 0, losses = 0;
};
FIELDS(PvpTowerStats, uses, wins, losses)

struct CoopTowerStats {
  int uses = 0, waves = 0;  // waves: the sum over all uses
};
FIELDS(CoopTowerStats, uses, waves)

struct UserSeasonRecords {
  int victories = 0, defeats = 0;
  std::vector<bool> winRecord;  // in the order of play
  int bestWave = 0;
  int favouriteTowerId = 0;  // the last result of GetFavouriteTower
  int highestTrophies = 0;
  std::vector<std::string> recordingRecord;
  OrderedMap<int, PvpTowerStats> PvpTowerUsage{{markerKey, {-1, -1, -1}}};  // by the card's id
  OrderedMap<int, CoopTowerStats> CoopTowerUsage{{markerKey, {-1, -1}}};

  float GetWinRate(int games) const;  // 0 to 1, over the last `games` matches; NaN if there were none
  int GetFavouriteTower();
  float GetTowerWinrate(int id) const;  // 0 to 1
  float GetAverageTowerWaves(int id) const;
  int GetTowerUses(int id, bool ignorePVP, bool ignoreCoop) const;
  void UpdateCoopTowerStats(int id, int waves);
};
FIELDS(UserSeasonRecords, victories, defeats, winRecord, bestWave, favouriteTowerId, highestTrophies, recordingRecord,
       PvpTowerUsage, CoopTowerUsage)

// How often a boss was met, beaten and lost to, by round.
struct BossRecords {
  OrderedMap<int, int> TimesSeen{{markerKey, -1}}, TimesKilled{{markerKey, -1}}, TimesFailed{{markerKey, -1}};
  int uniqueStat = 0;

  int GetTimesSeen(int round) const { return LookupOr(TimesSeen, round, 0); }
  int GetTimesKilled(int round) const { return LookupOr(TimesKilled, round, 0); }
  int GetTimesKilled() const;         // in all rounds
  float GetWinrate(int round) const;  // 0 to 1; NaN if it was never seen there
};
FIELDS(BossRecords, TimesSeen, TimesKilled, TimesFailed, uniqueStat)

struct UserRecords {
  UserSeasonRecords allTimeRecords, thisSeasonRecords, lastSeasonRecords;
  OrderedMap<int, BossRecords> AllBossRecords{{markerKey, {}}};

  UserSeasonRecords& Of(RecordCategory cat);
  const UserSeasonRecords& Of(RecordCategory cat) const { return const_cast<UserRecords*>(this)->Of(cat); }

  void GameEnded(bool victory);
  void TrophiesReached(int trophies);  // also called if the player gets more for watching an ad after the match
  void CoopGameEnded(int waves);
  void BossResult(int ID, int round, bool victory, int statCount);
  void LogRecordingPlayed(const std::string& recordingId);
  void ResetRecordingHistory() { thisSeasonRecords.recordingRecord.clear(); }
  std::vector<std::string>& GetRecordingHistory() { return thisSeasonRecords.recordingRecord; }
  void NewSeason();

  int GetVictories(RecordCategory cat) const { return Of(cat).victories; }
  int GetDefeats(RecordCategory cat) const { return Of(cat).defeats; }
  int GetBestWave(RecordCategory cat) const { return Of(cat).bestWave; }
  int GetHighestTrophies(RecordCategory cat) const { return Of(cat).highestTrophies; }
  int GetFavouriteTower(RecordCategory cat) { return Of(cat).GetFavouriteTower(); }
  float GetWinrate(RecordCategory cat, int games) const { return Of(cat).GetWinRate(games); }
  float GetTowerWinrate(RecordCategory cat, int towerID) const { return Of(cat).GetTowerWinrate(towerID); }
  float GetTowerAvgWaves(RecordCategory cat, int towerID) const { return Of(cat).GetAverageTowerWaves(towerID); }
  int GetTowerTimesUsed(RecordCategory cat, int towerID) const { return Of(cat).GetTowerUses(towerID, false, false); }
  std::string GetBossStatsAsString(int roundCount) const;
};
FIELDS(UserRecords, allTimeRecords, thisSeasonRecords, lastSeasonRecords, AllBossRecords)
