#include "game/driving/progression/scores/ScoreTracker.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Leaderboard::ScoreTracker)
REGISTER(Leaderboard::LbController)

namespace Leaderboard {
namespace {

constexpr const char *dailyStartKey = "LBD-Timestamp", *weeklyStartKey = "LBW-Timestamp";
// Games must also save their record under this key. Otherwise the best all-time score is lost at the next start.
constexpr const char* recordKey = "RecordScore";
constexpr std::pair<ScoreType, const char*> keyPrefixes[] = {
    {ScoreType::DAILY, "LBD-"}, {ScoreType::WEEKLY, "LBW-"}, {ScoreType::ALLTIME, "LBA-"}};
static_assert(std::size(keyPrefixes) == CountUpTo<ScoreType::ALLTIME>());  // scores without a key wouldn't be saved

// If the period is over, starts the next one now and returns true.
bool StartNextPeriodIfDue(const char* startKey, bool (*isOver)(DateTime began, DateTime now)) {
  const DateTime now = GameClock::UtcNow();
  const std::optional<DateTime> began = DateTime::Parse(QvPrefs::GetString(startKey));
  if (began && !isOver(*began, now)) return false;
  QvPrefs::SetString(startKey, now.Text());
  return true;
}
bool WeekIsOver(DateTime began, DateTime now) { return (now - began).Days() > 6; }
bool DayIsOver(DateTime began, DateTime now) { return began.DayOfYear() != now.DayOfYear(); }

bool Insert(BestScores& scores, int score) {
  const auto place = std::ranges::find_if(scores, [&](int known) { return known < score; });
  if (place == scores.end()) return false;
  std::move_backward(place, scores.end() - 1, scores.end());
  *place = score;
  return true;
}

}  // namespace

BestScores& ScoreCatalog::Of(ScoreType type) {
  switch (type) {
    case ScoreType::DAILY:
      return dailyScores;
    case ScoreType::WEEKLY:
      return weeklyScores;
    case ScoreType::ALLTIME:
      break;
  }
  return allTimeScores;
}

void PrefScoreProvider::PrefetchScores() {
  if (_catalog) return;
  _catalog.emplace();
  const bool newWeek = StartNextPeriodIfDue(weeklyStartKey, WeekIsOver);
  const bool newDay = StartNextPeriodIfDue(dailyStartKey, DayIsOver);
  for (const auto& [type, key] : keyPrefixes) {
    if ((type == ScoreType::DAILY && newDay) || (type == ScoreType::WEEKLY && newWeek)) continue;
    BestScores& scores = _catalog->Of(type);
    for (size_t place = 0; place < scores.size(); ++place) scores[place] = QvPrefs::GetInt(key + std::to_string(place));
  }
  _catalog->allTimeScores[0] = QvPrefs::GetInt(recordKey);
  std::ranges::sort(_catalog->allTimeScores, std::greater());  // the record may be lower than the second-best score
  if (newWeek || newDay) Store();
}

void PrefScoreProvider::Store() {
  for (const auto& [type, key] : keyPrefixes) {
    const BestScores& scores = _catalog->Of(type);
    for (size_t place = 0; place < scores.size(); ++place) QvPrefs::SetInt(key + std::to_string(place), scores[place]);
  }
}

void PrefScoreProvider::SubmitNewScore(int score, const Action<bool>& submissionCallback) {
  bool changed = false;
  for (const auto& [type, key] : keyPrefixes) changed |= Insert(_catalog->Of(type), score);
  if (changed) Store();
  submissionCallback(changed);
}

void ScoreTracker::Init() {
  scores = std::make_unique<PrefScoreProvider>();
  scores->PrefetchScores();
}

void LbController::UpdateDisplay() {
  const ScoreTracker& tracker = *ScoreTracker::Instance();
  const auto show = [](const std::vector<Ref<Text>>& labels, const BestScores& scores) {
    for (size_t place = 0; place < std::min(labels.size(), scores.size()); ++place)
      labels[place]->SetWords(std::to_string(scores[place]));
  };
  show(dailyComponents, tracker.GetDailyScores());
  show(weeklyComponents, tracker.GetWeeklyScores());
  show(allTimeComponents, tracker.GetAllTimeScores());
}

}  // namespace Leaderboard
