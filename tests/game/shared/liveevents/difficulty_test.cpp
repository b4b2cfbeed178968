#include "engine/platform/Preferences.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/liveevents/difficulty/DDAGameLoop.h"
#include "game/shared/liveevents/difficulty/ELOUtils.h"
#include "game/shared/liveevents/difficulty/EloBracketController.h"
#include "game/shared/liveevents/difficulty/OnboardingPhaseManager.h"
#include "game/shared/liveevents/gameloop/GameLoopManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace StandardModules::DynamicDifficulty::Generic;

namespace {

struct DealingGame : BaseDynamicDifficultyController {
  std::vector<EloGame> deals;
  void LoadDataFromResources() override {
    for (int i = 0; i < 200; ++i) deals.push_back({std::to_string(i), 2000 + 12.f * float(i), ""});
  }
  bool LoadDataFromRemote(Bundle&) override { return false; }
  MEMBERS(DealingGame, BaseDynamicDifficultyController)
};
REGISTER(DealingGame)

struct Rating : PlayerFixture {
  DealingGame* game = nullptr;
  void SetUp() override {
    PlayerFixture::SetUp();
    game = (new SceneObject)->Add<DealingGame>();
    game->OnBundleLoaded();
  }

  struct Tally {
    int played = 0, won = 0;
    double Share() const { return double(won) / played; }
  };
  std::map<GamePhase, Tally> tally;

  // Plays 400 games as a player who is really this good. Returns the player's rating, averaged over the last 100.
  double Settle(float trueElo) {
    constexpr int games = 400, last = 100;
    double sum = 0;
    for (int i = 0; i < games; ++i) {
      const auto deal = game->GetEloGame(game->deals);
      const bool won = Random::Chance(ELOUtils::PredictedWinRate(trueElo, deal->Elo));
      if (i >= games - last) {
        sum += BaseDynamicDifficultyController::PlayerElo() / last;
        Tally& phase = tally[BaseDynamicDifficultyController::LastDealCategory()];
        ++phase.played;
        phase.won += won;
      }
      BaseDynamicDifficultyController::SetLastGameWon(won);
      BaseDynamicDifficultyController::UpdatePlayerElo(won, 1);
      game->UpdateGameResult(won, true, "");
    }
    return sum;
  }
};

}  // namespace

TEST_F(Rating, RatingsMatchThePlayersSkillAndPhasesTheirWinRate) {
  EloConfig::SetKFactor(24);
  constexpr int players = 40;
  for (const float trueElo : {2600.f, 3000.f, 3600.f}) {
    double average = 0;
    for (int i = 0; i < players; ++i) {
      QvPrefs::DeleteAll();
      average += Settle(trueElo) / players;
    }
    EXPECT_NEAR(average, trueElo, 10);
  }
  EXPECT_NEAR(tally[GamePhase::BALANCED].Share(), 0.49, 0.04);
  EXPECT_NEAR(tally[GamePhase::VERYHARD].Share(), 0.30, 0.05);
  EXPECT_NEAR(tally[GamePhase::VERYEASY].Share(), 0.72, 0.04);
}

TEST_F(Rating, AGameLoopDecidesThePhasesIfEnabled) {
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  manager->IsOfflineMode = true;  // uses the experiment variants of the last run
  Preferences::SetInt("experiment-ENABLEDDA-lastValue", 1);
  Preferences::SetInt("experiment-GAMELOOPVARIANT-lastValue", 1);
  const std::string row = JsonText(Json(DDAGameLoopDefaults::TenPhaseSequence));
  GameLoopManager::Initialize(difficultyLoop, R"({"loops": {"default": )" + row + "}}", {}, {}, true);
  Settle(3000);
  EXPECT_EQ(tally.size(), 5u);
  // Settle() counts the last 100 games, and each phase comes twice in ten.
  for (const auto& [phase, games] : tally) EXPECT_EQ(games.played, 20) << NameOf(phase);
}

TEST_F(Rating, TheOnlyDealIsFoundAtAnyDistance) { EXPECT_EQ(game->GetEloGame({{"far", 1e10f, ""}})->Deck, "far"); }

TEST_F(Rating, NewPlayersGoThroughTheFirstPhases) {
  struct {
    const char* results;  // W won, L lost, D a lost daily challenge
    GamePhase phase;      // of the next game
  } cases[] = {{"", GamePhase::WARMUP},          {"LLLLL", GamePhase::WARMUP},   {"LLLLLL", GamePhase::ENGAGEMENT},
               {"WW", GamePhase::ENGAGEMENT},    {"DDDDDDD", GamePhase::WARMUP}, {"WWWW", GamePhase::CHALLENGING},
               {"WWLLL", GamePhase::CHALLENGING}};
  for (const auto& [results, phase] : cases) {
    QvPrefs::DeleteAll();
    const OnBoardingGameMode* next = OnboardingPhaseManager::ProgressOnboardingPhase(false, false);
    for (const char result : std::string(results))
      next = OnboardingPhaseManager::ProgressOnboardingPhase(result == 'W', result == 'D');
    ASSERT_TRUE(next) << results;
    EXPECT_EQ(next->category, phase) << results;
    EXPECT_FALSE(OnboardingPhaseManager::OnboardingDone()) << results;
  }
  QvPrefs::DeleteAll();
  const OnBoardingGameMode* next = OnboardingPhaseManager::ProgressOnboardingPhase(false, false);
  for (int i = 0; i < 5; ++i) next = OnboardingPhaseManager::ProgressOnboardingPhase(true, false);
  EXPECT_FALSE(next);
  EXPECT_TRUE(OnboardingPhaseManager::OnboardingDone());
}

TEST_F(Rating, WinningAndLosingStreaksForceAPhase) {
  struct {
    GamePhase last;
    bool won;
    float winRate;
    std::optional<GamePhase> phase;  // none = random, but never very hard
  } cases[] = {{GamePhase::EASY, true, 0.8f, GamePhase::VERYHARD},
               {GamePhase::VERYHARD, true, 0.8f, {}},
               {GamePhase::EASY, false, 0.3f, GamePhase::VERYEASY},
               {GamePhase::VERYEASY, false, 0.3f, GamePhase::BALANCED},
               {GamePhase::EASY, false, 0.5f, {}}};
  for (const auto& [last, won, winRate, phase] : cases)
    for (int i = 0; i < 50; ++i) {
      const GamePhase next = OnboardingPhaseManager::GetNextMainGameDeck(last, won, winRate)->category;
      if (phase)
        ASSERT_EQ(next, *phase);
      else
        ASSERT_NE(next, GamePhase::VERYHARD);
    }
}

TEST_F(Rating, ANewConfigKeepsTheOverriddenKFactor) {
  EloConfig::SetKFactor(16);
  EloConfig::SetKFactor(0);
  EloConfig::LoadFromJson(R"({"version": 5, "eloSettings": {"kFactor": 24, "scaleDivisor": null},
    "warmup": {"seeds": {"easy": ["1"], "none": []}, "seedsEasy": ["2"], "seedsHard": ["3"]},
    "warmupSeeds": {"hard": ["4"], "more": ["5"]}, "lossCondition": {"minMovesToLose": 3}, "minMovesToLose": 4,
    "stockModeElo": {"enableEloOnline": true, "enableElo": true},
    "main": [{"category": "HARD", "chancePercentage": 100}]})");
  const auto& config = EloConfig::Config();
  EXPECT_EQ(config.version, 5);
  EXPECT_EQ(EloConfig::KFactor(), 16);
  EXPECT_EQ(EloConfig::ScaleDivisor(), 400);
  EXPECT_EQ(config.warmup.seeds,
            (std::map<std::string, std::vector<std::string>>{{"easy", {"1"}}, {"hard", {"3"}}, {"more", {"5"}}}));
  EXPECT_EQ(config.lossCondition.minMovesToLose, 4);
  EXPECT_EQ(config.modeElo.enabledModes, (std::map<std::string, bool>{{"enableElo", true}, {"online", true}}));
  EXPECT_TRUE(config.onboarding.empty());
  EXPECT_EQ(config.main.at(0).category, GamePhase::BALANCED) << "no phase is called HARD";
  for (const char* text : {" ", "{broken", "3"}) {
    EloConfig::LoadFromJson(text);
    EXPECT_EQ(EloConfig::Config().main.size(), 5u) << text;
  }
  EXPECT_EQ(EloConfig::KFactor(), 16);

  EloConfig::LoadFromJson(R"({"eloSettings": {"scaleDivisor": 0}})");
  EXPECT_EQ(EloConfig::ScaleDivisor(), 400);
  BaseDynamicDifficultyController::SetPlayerElo(3150);
  BaseDynamicDifficultyController::SetPlayerElo(std::nanf(""));
  EXPECT_EQ(BaseDynamicDifficultyController::PlayerElo(), 3150);
}

TEST_F(Rating, BracketsFollowTheRating) {
  BaseDynamicDifficultyController::SetPlayerElo(3150);
  EloConfig::SetKFactor(16);
  (new SceneObject)->Add<EloBracketController>();
  std::vector<std::string> entered;
  EloBracketController::OnBracketChange.Add([&](const EloDivision& bracket) { entered.push_back(bracket.name); });
  EXPECT_EQ(EloBracketController::CurrentBracket()->name, "CORNER III");
  EXPECT_EQ(EloBracketController::GetNextElo()->name, "BOULEVARD I");
  EXPECT_EQ(EloBracketController::UnprocessedEloChanges.size(), 1u);

  BaseDynamicDifficultyController::SetPlayerElo(3210);
  EXPECT_EQ(EloBracketController::UnprocessedEloChanges.back().from, 3200)
      << "the change starts at the floor of the new bracket";
  for (const float elo : {5000.f, 3810.f, 100.f}) BaseDynamicDifficultyController::SetPlayerElo(elo);
  EXPECT_EQ(entered, std::vector<std::string>({"BOULEVARD I", "SKYLINE III", "SKYLINE I", "KERB I"}));
  EXPECT_EQ(EloBracketController::GetPreviousElo()->name, "KERB I") << "there is no bracket below the lowest";
}
