#include "game/cards/matches/controller/LosingStreak.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr int toleratedLosses = 2;  // losses in a row before the opponent gets weaker
constexpr const char* streakKey = "MatchesLostRunning";

}  // namespace

bool LosingStreak::IsOpponentEasy() { return QvPrefs::GetInt(streakKey) >= toleratedLosses; }

void LosingStreak::WeakenOpponent(MatchupList& matchup) {
  const int lostLevels = std::max(QvPrefs::GetInt(streakKey) - toleratedLosses + 1, 0);
  for (size_t i = matchup.size() / 2; i < matchup.size(); ++i) {
    int& level = matchup[i].second.cardLevel;
    level = std::max(level - lostLevels, 0);
  }
}

void LosingStreak::Remember(const MatchSummary& match) {
  if (match.type != MatchType::New) return;
  if (match.result == MatchResult::Win) QvPrefs::SetInt(streakKey, 0);
  if (match.result == MatchResult::Lose) QvPrefs::SetInt(streakKey, QvPrefs::GetInt(streakKey) + 1);
}
