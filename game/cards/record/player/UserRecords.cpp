#include "game/cards/record/player/UserRecords.h"

#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/UserData.h"

// Cards

void UserSeasonRecords::UpdateCoopTowerStats(int id, int waves) {
  CoopTowerStats& card = CoopTowerUsage[id];
  ++card.uses;
  card.waves += waves;
}

int UserSeasonRecords::GetFavouriteTower() {
  int mostUses = 0;
  const auto keepMostUsed = [&](int id, const auto&) {
    const int uses = GetTowerUses(id, false, false);
    if (uses <= mostUses) return;
    mostUses = uses;
    favouriteTowerId = id;
  };
  ForEachEntry(PvpTowerUsage, keepMostUsed);
  ForEachEntry(CoopTowerUsage, keepMostUsed);
  return favouriteTowerId;
}

float UserSeasonRecords::GetTowerWinrate(int id) const {
  const PvpTowerStats* card = Lookup(PvpTowerUsage, id);
  return card ? float(card->wins) / float(card->uses) : 0;
}

float UserSeasonRecords::GetAverageTowerWaves(int id) const {
  const CoopTowerStats* card = Lookup(CoopTowerUsage, id);
  return card ? std::nearbyint(float(card->waves) / float(card->uses)) : 0;  // halves are rounded to the even number
}

int UserSeasonRecords::GetTowerUses(int id, bool ignorePVP, bool ignoreCoop) const {
  const int pvpUses = ignorePVP ? 0 : LookupOr(PvpTowerUsage, id, {}).uses;
  const int coopUses = ignoreCoop ? 0 : LookupOr(CoopTowerUsage, id, {}).uses;
  return pvpUses + coopUses;
}

// Calls `visit` with the id of each card that the player has in this match.
template <class Visit>
void ForEachPlayedCard(Visit visit) {
  for (const auto& [card, state] : ThisMatch().GetMatchupRoster(true))
    if (card) visit(card->id);
}

// Matches

float UserSeasonRecords::GetWinRate(int games) const {
  const int counted = std::clamp(games, 0, int(winRecord.size()));
  return float(std::count(winRecord.end() - counted, winRecord.end(), true)) / float(counted);
}

UserSeasonRecords& UserRecords::Of(RecordCategory cat) {
  switch (cat) {
    case RecordCategory::ThisSeason:
      return thisSeasonRecords;
    case RecordCategory::LastSeason:
      return lastSeasonRecords;
    case RecordCategory::AllTime:
      break;
  }
  return allTimeRecords;
}

void UserRecords::GameEnded(bool victory) {
  if (UserData::Instance) TrophiesReached(UserData::Instance->TotalTrophies());
  for (UserSeasonRecords* records : {&allTimeRecords, &thisSeasonRecords}) {
    records->winRecord.push_back(victory);
    ++(victory ? records->victories : records->defeats);
    ForEachPlayedCard([&](int id) {
      PvpTowerStats& card = records->PvpTowerUsage[id];
      ++card.uses;
      ++(victory ? card.wins : card.losses);
    });
  }
}

void UserRecords::TrophiesReached(int trophies) {
  for (UserSeasonRecords* records : {&allTimeRecords, &thisSeasonRecords})
    records->highestTrophies = std::max(records->highestTrophies, trophies);
}

void UserRecords::CoopGameEnded(int waves) {
  for (UserSeasonRecords* records : {&allTimeRecords, &thisSeasonRecords}) {
    ForEachPlayedCard([&](int id) { records->UpdateCoopTowerStats(id, waves); });
    records->bestWave = std::max(records->bestWave, waves);
  }
}

void UserRecords::LogRecordingPlayed(const std::string& recordingId) {
  thisSeasonRecords.recordingRecord.push_back(recordingId);
}

void UserRecords::NewSeason() { lastSeasonRecords = std::exchange(thisSeasonRecords, {}); }

// Bosses. Matches have none so far: nothing in the game calls BossResult().

int BossRecords::GetTimesKilled() const {
  int kills = 0;
  ForEachEntry(TimesKilled, [&](int, int times) { kills += times; });
  return kills;
}

float BossRecords::GetWinrate(int round) const { return float(GetTimesKilled(round)) / float(GetTimesSeen(round)); }

void UserRecords::BossResult(int ID, int round, bool victory, int statCount) {
  BossRecords& boss = AllBossRecords[ID];
  ++boss.TimesSeen[round];
  boss.TimesKilled[round] += victory;
  boss.TimesFailed[round] += !victory;
  boss.uniqueStat += statCount;
}

std::string UserRecords::GetBossStatsAsString(int roundCount) const {
  constexpr int bosses[] = {6, 9, 12, 3, 8};  // their ids, in the order in which reports list them
  constexpr int maximum = 99;                 // because a report has two digits for each number
  std::string text;
  for (int id : bosses) {
    if (!text.empty()) text += "_";
    text += std::to_string(id);
    const BossRecords boss = LookupOr(AllBossRecords, id, {});
    for (int round = 0; round < roundCount; ++round) {
      const int seen = boss.GetTimesSeen(round);
      const int killed = seen > 0 ? int(std::floor(boss.GetWinrate(round) * 100 + 0.5f)) : 0;  // percent
      text += fmt::format("_{}_{}", std::min(seen, maximum), std::min(killed, maximum));
    }
  }
  return text;
}
