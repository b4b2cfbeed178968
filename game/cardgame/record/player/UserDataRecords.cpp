/*
 * Forwards game results to userDataInfo.userRecords and saves after each change, turns win shares
 * into percentages, and rebuilds past matches from the history file. StoredMatches splits the
 * file's text into entries and ReadMatch turns one entry into a MatchData or nothing. Both loadout
 * getters combine the two and read the file again on each call.
 */
#include "engine/platform/Files.h"
#include "game/cardgame/matches/GameController.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/save/files/FileSerializer.h"

namespace {

// A share of 0.25 becomes 25. NaN, which 0 divided by 0 yields, becomes 100 instead of reaching
// the caller.
float PercentOr100(float share) { return std::isnan(share) ? 100 : share * 100; }

// One entry after another, each with this behind it.
constexpr char historySeparator = '~';

std::vector<std::string> StoredMatches() {
  using StandardModules::Utils::QvFiles::FileSerializer;
  // A read without a value counts as empty text, which leads to an empty list rather than an
  // error.
  std::istringstream text(Files::Read(FileSerializer::GetFilePath(Constants::FileType::History)).value_or(""));
  std::vector<std::string> matches;
  // getline drops the separator and adds no empty entry after a trailing one: "a~b~" gives a and
  // b. The separator must not occur inside an entry, or that entry is cut in two.
  for (std::string one; std::getline(text, one, historySeparator);) matches.push_back(std::move(one));
  return matches;
}

std::optional<MatchData> ReadMatch(const std::string& text) {
  // The last argument turns parse exceptions off; broken text yields a discarded value, which then
  // fails the is_object test.
  const Json json = Json::parse(text, nullptr, false);
  MatchData match;
  // Anything but an empty result from FromJson rejects the whole match, so a partly filled one is
  // not returned.
  if (!json.is_object() || !FromJson(json, match).empty()) return std::nullopt;
  return match;
}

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
  // Co-op games leave the boss records as they are and skip the save too.
  if (GameController::IsCoopGame()) return;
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
  // The records take the category first and the tower second, the reverse of this method's own
  // order.
  return PercentOr100(userDataInfo.userRecords.GetTowerWinrate(cat, towerID));
}
float UserData::GetTowerAvgWaves(int towerID, RecordCategory cat) const {
  // An average, not a share, so it is passed on without the scaling or the NaN check of
  // PercentOr100.
  return userDataInfo.userRecords.GetTowerAvgWaves(cat, towerID);
}
int UserData::GetTowerTimesUsed(int towerID, RecordCategory cat) const {
  return userDataInfo.userRecords.GetTowerTimesUsed(cat, towerID);
}

std::vector<MatchData> UserData::GetLastUsedLoadouts() {
  std::vector<MatchData> matches;
  // Keeps the order of the file; entries that cannot be read are skipped without ending the loop.
  for (const std::string& text : StoredMatches())
    if (const auto match = ReadMatch(text)) matches.push_back(*match);
  return matches;
}

std::optional<MatchData> UserData::GetLastUsedPvpLoadout() {
  const std::vector<std::string> stored = StoredMatches();
  // Walks from the back, so the PvP match nearest the end of the file is returned and earlier
  // entries are not parsed.
  for (auto text = stored.rbegin(); text != stored.rend(); ++text)
    if (const auto match = ReadMatch(*text); match && GameController::MatchIsPvP(MatchType(match->type))) return match;
  return std::nullopt;
}
