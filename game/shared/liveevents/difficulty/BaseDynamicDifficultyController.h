#pragma once
#include "game/shared/liveevents/difficulty/EloConfig.h"

namespace engine {
class Bundle;
}

namespace StandardModules::DynamicDifficulty::Generic {

// A deal of cards that can be offered, and the Elo rating that measures its difficulty.
struct EloGame {
  std::string Deck;  // identifies the deal
  float Elo = 0;
  std::string GameType;  // mode key: selects the loop of difficulties
};

// Picks deals that suit the player's skill: it keeps the player's Elo rating, turns the current phase (such as EASY)
// into a range of ratings around that, and prefers deals that the player hasn't had lately. A game derives a class that
// provides the deals, calls GetEloGame() before each game, and then reports the result:
//
//   SetLastGameWon(won);
//   UpdatePlayerElo(won, 1);
//   controller->UpdateGameResult(won, true, "");
class BaseDynamicDifficultyController : public Component {
 public:
  // The player
  static float PlayerElo();
  static void SetPlayerElo(float elo);
  static inline Event<float> OnPlayerEloUpdate;
  static float lastPlayedGameElo();  // rating of the latest deal; 0 = none yet
  static int EloGamesPlayed();
  static int EloGamesWins();
  static std::vector<int> Last20Games();  // 1 won, 0 lost, −1 not played; oldest first
  static bool LastGameWon();
  static void SetLastGameWon(bool won);
  static bool IsLastGameDailyChallenge();  // such games don't count in a new player's first phases
  static void SetIsLastGameDailyChallenge(bool isDailyChallenge);  // call it after each game: the value is kept
  static GamePhase LastDealCategory();                             // phase of the latest deal
  static float GetPlayerWinRate();
  static float GetModifiedElo(bool won, float scale);  // what the player's rating would become

  // A result. `proceedGameLoop` moves on to the next phase of the loop; an empty `modeKey` means the latest mode.
  static void UpdatePlayerElo(bool won, float scale);
  void UpdateGameResult(bool won, bool proceedGameLoop, const std::string& modeKey);

  // Picks the next game from the pool, see EloGameSelection.cpp. Empty if there is nothing to choose from.
  std::optional<EloGame> GetEloGame(const std::vector<EloGame>& deckPool);
  std::optional<EloGame> GetEloGame(const std::vector<EloGame>& deckPool, const std::string& modeKey);
  // The same, but a new player doesn't advance to the next phase.
  std::optional<EloGame> GetEloGameWithoutProgress(const std::vector<EloGame>& deckPool,
                                                   const OnBoardingGameMode* currentOnboardingPhase,
                                                   const std::string& modeKey);
  static const MainGameMode* GetNextMainGameMode(const std::vector<int>& last20Games, const std::string& modeKey);
  static std::string GetModeKey(const std::vector<EloGame>& deckPool);

  // Remote switches
  static bool EnableDDA();
  static bool ShowEloBar();
  static bool EnableEloVisualsNoEloLossPopup();
  static int GameLoopVariant();
  static bool EnableDDAGameLoop();  // phases follow a loop instead of being drawn at random
  static bool EnableELOVisuals();   // determined once, then cached
  static void RefreshEloVisualsCache() { cachedEloVisuals.reset(); }

  void OnBundleLoaded();
  void OnCreate() override;
  void OnStart() override { OnPlayerEloUpdate(PlayerElo()); }
  MEMBERS(BaseDynamicDifficultyController, Component)

 protected:
  virtual void LoadDataFromResources() = 0;
  virtual bool LoadDataFromRemote(Bundle& dataBundle) = 0;  // false if it has nothing useful

 private:
  // Stored by EloGameSelection.cpp when it picks a deal
  static constexpr const char *dealtEloKey = "lastPlayedGameElo", *dealtPhaseKey = "LastDealCategory";
  void InitLast20ShuffledGames();
  bool LoadFromBundle();
  void Remember(const EloGame& game);

  std::vector<std::string> last20ShuffledGames;  // decks, oldest first
  bool eloLoadedFromBundle = false;
  static inline std::optional<bool> cachedEloVisuals;
};

}  // namespace StandardModules::DynamicDifficulty::Generic

using StandardModules::DynamicDifficulty::Generic::BaseDynamicDifficultyController;
