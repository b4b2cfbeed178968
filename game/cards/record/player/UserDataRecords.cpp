#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/UserData.h"

namespace {

constexpr size_t allMatches = std::numeric_limits<size_t>::max();
float PercentOr100(float fraction) { return std::isnan(fraction) ? 100 : fraction * 100; }

}  // namespace

void UserData::GameEnded(bool victory) {
  userDataInfo.userRecords.GameEnded(victory);
  SaveUserData(true);
}

void UserData::CoopGameEnded(int waves) {
  userDataInfo.userRecords.CoopGameEnded(waves);
  SaveUserData(true);
}

void UserData::BossResult(int ID, int round, bool victory, int statCount) {
  if (MatchRules::Of(ThisMatch().matchType).coop) return;
  userDataInfo.userRecords.BossResult(ID, round, victory, statCount);
  SaveUserData(true);
}

void UserData::LogRecording(const std::string& recordingId) {
  userDataInfo.userRecords.LogRecordingPlayed(recordingId);
  SaveUserData(true);
}

void UserData::ResetRecordingHistory() {
  userDataInfo.userRecords.ResetRecordingHistory();
  SaveUserData(true);
}

float UserData::GetWinrate(RecordCategory cat, int games) const {
  return PercentOr100(userDataInfo.userRecords.GetWinrate(cat, games));
}
float UserData::GetTowerWinrate(int towerID, RecordCategory cat) const {
  return PercentOr100(userDataInfo.userRecords.GetTowerWinrate(cat, towerID));
}
float UserData::GetTowerAvgWaves(int towerID, RecordCategory cat) const {
  return userDataInfo.userRecords.GetTowerAvgWaves(cat, towerID);
}
int UserData::GetTowerTimesUsed(int towerID, RecordCategory cat) const {
  return userDataInfo.userRecords.GetTowerTimesUsed(cat, towerID);
}

std::vector<MatchData> UserData::GetLastUsedLoadouts() {
  std::vector<MatchData> matches = MatchHistoryFile::Newest(allMatches);
  std::ranges::reverse(matches);
  return matches;
}

std::optional<MatchData> UserData::GetLastUsedPvpLoadout() {
  for (const MatchData& match : MatchHistoryFile::Newest(allMatches))
    if (MatchRules::Of(MatchType(match.type)).ranked) return match;
  return std::nullopt;
}
