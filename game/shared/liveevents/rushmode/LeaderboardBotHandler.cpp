#include "game/shared/liveevents/rushmode/LeaderboardBotHandler.h"

#include <sstream>

#include "engine/assets/Resources.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::QvRushMode::Leaderboard {
namespace {

constexpr int minBots = 80, maxBots = 354;
constexpr float minGoalScore = 10;
constexpr const char *goalKey = "RUSH_BOT_GOAL_SCORE", *stateKey = "RUSH_BOT_STATE";
constexpr const char* stateFile = SaveSystem::Backends::LocalBackend::botScores;

std::vector<std::string> ShuffledNames() {
  std::vector<std::string> names;
  std::istringstream lines(Resources::Text("Names/nicknames").value_or("Rival"));
  for (std::string name; std::getline(lines, name);) names.push_back(name);
  StandardModule::ExtensionMethods::Shuffle(names);
  return names;
}

}  // namespace

void LeaderboardBotHandler::Init(bool loadBotState) {
  bots.clear();
  if (loadBotState) {
    bots = SaveFileManager::Get(stateKey, bots, stateFile);
    return;
  }
  const std::vector<std::string> names = ShuffledNames();
  const int count = Random::Range(minBots, maxBots + 1);
  for (int i = 0; i < count; ++i) bots.push_back({.botname = names[size_t(i) % names.size()], .botRank = i});
}

int LeaderboardBotHandler::GoalScore() { return QvPrefs::GetInt(goalKey); }

// The n-th bot aims for about 1/n of this score, give or take a few points.
void LeaderboardBotHandler::SetGoalScore(int score) {
  QvPrefs::SetInt(goalKey, score);
  for (size_t i = 0; i < bots.size(); ++i)
    bots[i].botGoalScore = std::max(minGoalScore, float(score) / float(i + 1) - Random::Range(-2.f, 3.f));
  SortBy(&BotInfo::botGoalScore);
  SaveBotState();
}

// With n seconds left, each bot gains 0.5/n to 2/n of the points that it still needs, so it ends close to its goal.
void LeaderboardBotHandler::UpdateBot(int secondsLeft) {
  const float steps = float(std::max(1, secondsLeft));
  for (BotInfo& bot : bots) bot.botScore += Random::Range(0.5f, 2.f) * (bot.botGoalScore - bot.botScore) / steps;
  SaveBotState();
}

int LeaderboardBotHandler::FindPlayerRank(int playerScore) {
  if (bots.empty()) return 0;
  SortBy(&BotInfo::botScore);
  const int count = int(bots.size());
  for (int i = 0; i < count; ++i)
    if (bots[i].botScore < float(playerScore)) return i;
  // Nobody is behind the last bot, so the rank is made up: the more points the player lacks, the lower it is.
  constexpr float ranksPerPoint = 2.3456788f;
  const float missing = std::nearbyint(bots.back().botScore) - float(playerScore);
  return std::max(count, int(missing * ranksPerPoint));
}

std::vector<BotInfo> LeaderboardBotHandler::GetAllLeaderboardList(const BotInfo& player) {
  SortBy(&BotInfo::botScore);
  std::vector<BotInfo> rows = bots;
  const auto firstBehind =
      std::find_if(rows.begin(), rows.end(), [&](const BotInfo& bot) { return bot.botScore < player.botScore; });
  if (firstBehind != rows.end()) rows.insert(firstBehind, player);
  return rows;
}

void LeaderboardBotHandler::SortBy(float BotInfo::* score) {
  std::stable_sort(bots.begin(), bots.end(),
                   [&](const BotInfo& one, const BotInfo& other) { return one.*score > other.*score; });
}

// Stores the structs, which only become text when the file is written.
void LeaderboardBotHandler::SaveBotState() const { SaveFileManager::Set(stateKey, bots, stateFile); }

}  // namespace StandardModules::QvRushMode::Leaderboard
