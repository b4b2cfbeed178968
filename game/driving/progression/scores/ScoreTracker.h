#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/Singleton.h"

// A leaderboard of the player's own best scores. Not used so far.

namespace Leaderboard {

enum class ScoreType { DAILY, WEEKLY, ALLTIME };
using BestScores = std::array<int, 3>;  // best first; 0 = none

struct ScoreCatalog {
  BestScores dailyScores{}, weeklyScores{}, allTimeScores{};
  BestScores& Of(ScoreType type);
};

class IScoreProvider {
 public:
  virtual ~IScoreProvider() = default;
  virtual void PrefetchScores() = 0;
  virtual const BestScores& GetCurrentScores(ScoreType type) = 0;
  // Calls back with true if the score is one of the three best of any period.
  virtual void SubmitNewScore(int score, const Action<bool>& submissionCallback) = 0;
};

// Saves the scores as preferences. A day ends at midnight UTC, and a week seven days after it began. Both are only
// checked once per run.
class PrefScoreProvider : public IScoreProvider {
 public:
  void PrefetchScores() override;
  const BestScores& GetCurrentScores(ScoreType type) override { return _catalog->Of(type); }
  void SubmitNewScore(int score, const Action<bool>& submissionCallback) override;

 private:
  void Store();
  std::optional<ScoreCatalog> _catalog;  // empty until PrefetchScores()
};

// The player's three best scores of the day, of the week and of all time. Call Init() first.
class ScoreTracker : public Singleton<ScoreTracker> {
 public:
  void Init();
  const BestScores& GetDailyScores() const { return scores->GetCurrentScores(ScoreType::DAILY); }
  const BestScores& GetWeeklyScores() const { return scores->GetCurrentScores(ScoreType::WEEKLY); }
  const BestScores& GetAllTimeScores() const { return scores->GetCurrentScores(ScoreType::ALLTIME); }
  // For a new record, also save the preference "RecordScore", which replaces the best all-time score at the next start.
  void AddScore(int score, const Action<bool>& scoreUpdatedCallback = {}) {
    scores->SubmitNewScore(score, scoreUpdatedCallback);
  }
  MEMBERS(ScoreTracker, Component, Init)

 private:
  std::unique_ptr<IScoreProvider> scores;
};

// Shows the best scores.
class LbController : public Component {
 public:
  std::vector<Ref<Text>> dailyComponents, weeklyComponents, allTimeComponents;  // three each, best first
  void UpdateDisplay();
  MEMBERS(LbController, Component, dailyComponents, weeklyComponents, allTimeComponents, UpdateDisplay)
};

}  // namespace Leaderboard
