#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchData.h"
#include "game/cards/record/matches/ThisMatch.h"

namespace engine {
class Rect;
class Texture;
}  // namespace engine
struct ChestSlotInfo;
enum class MenuTutorialStep : int;
enum class StandardMenuPage : int;

// The outcome of a match, for all code that counts, rewards or reports matches.
struct MatchSummary {
  MatchType type = MatchType::None;
  MatchResult result = MatchResult::None;
  bool isCustom = false;  // arranged by the two players
  int trophies = 0;       // change caused by the match; negative after a loss
  int coins = 0;          // paid at the end
  int guests = 0;         // guests won by the player's trucks
  int streets = 0;        // fed in a co-op match
};

// Sets up, starts and settles the current match. In a match, the player and an opponent send trucks to the streets of a
// city, to win the guests there. Each truck is a card, and the one with more pull wins all guests of a street (the
// rules are in StreetMatch). Lives on the object that persists across all scenes of the card game (`cards/match`). Its
// sources, by topic:
//   controller/GameController.cpp: kind of match, line-ups, start
//   controller/OpponentSetup.cpp, MatchTrophies.cpp, MatchRewards.cpp, MatchReports.cpp
//   guides/FirstChestGuide.cpp: first matches, first chest, the request for a rating
//   controller/CountryFlags.cpp; controller/MatchMemory.cpp: the entry in the match history
class GameController : public Component, public MatchFacts {
 public:
  using MatchType = ::MatchType;
  using MatchResult = ::MatchResult;
  using ChestFTUEState = ::ChestFTUEState;

  static inline Ref<GameController> Instance;

  // Raised when a match has been settled and the save data is up to date, in the frame that pays the rewards. Not
  // raised for practice.
  static inline Event<const MatchSummary&> MatchEnded;
  // Raised when a match outside of events has been won or lost, before it is paid: guides can still change the rewards.
  static inline Event<MatchType, MatchResult> MatchDecided;
  // Raised before a win brings a chest, with its index in the chest cycle. A guide may replace the chest.
  static inline Event<int> ChestDue;
  static inline Event<> OnSpecialEventGameOver;

  // The current match. The base class has its type and the cards of both sides.
  std::optional<ArenaInfo> currentArena;
  MatchData matchData;
  float AiStatSupressor = 1;         // factor for the pull of a computer opponent's cards
  float StrengthOfOpponent() const;  // AiStatSupressor, or 1 online and in events
  bool MatchupsLocked = false;       // the cards are final, as in online matches
  // Milliseconds until an opponent was found. −1 = nobody was found, empty = there was no search.
  std::optional<int64_t> searchTime;
  bool tasteShown = false;     // whether the search for an opponent has already shown the taste bonuses
  uint64_t MatchSeed() const;  // the same for both players in a room
  // The bonus that this match's random "taste" gives to the pull of trucks of this type ("Striker" …)
  int TasteOf(const std::string& kind) const;
  float eventCriticalDamage = 0;   // set by events, but not used so far
  int eventStartingResources = 0;  // set by events, but not used so far

  void SetMatchType(MatchType currentMatchType, int eventID);
  void SetEventOverrides(float critOverride, int resourceOverride);
  void SetMatchup(MatchupList matchup);  // has no effect while MatchupsLocked
  void SetUserRoster();                  // only the player's cards, until there is an opponent
  void SetDraftEvenMatchup(const MatchupList& draftingEventMatchup);
  bool MatchupContainsVipTower(bool isPlayer) const;
  std::string Rosters(const std::string& splitChar) const;
  void ClearMatchData() { matchData.ResetVars(); }
  void StartGame(const std::string& scene);

  static bool MatchIsPvP(MatchType match);
  static bool MatchIsCoop(MatchType match);
  static bool IsCoopMatchType(MatchType match) { return MatchIsCoop(match); }
  static bool IsMultiplayerMatchtype(MatchType match);
  static bool IsTutorialMatchtype(MatchType match);

  // About the current match; false if there is no controller.
  static bool IsMultiplayerGame();
  static bool IsCoopGame();
  static bool IsPVPGame();
  static bool IsTutorialGame();
  static bool IsBoostedGame();  // whether a boost was active when the match started
  static bool IsTutorialGameOrTutorialCassette();
  static bool IsSpecialEventGame() { return false; }  // always false so far
  static bool IsSpecialEvent_TrapMatch() { return false; }
  static bool IsSpecialEvent_MergeBonus() { return false; }
  static bool IsSpecialEvent_MoveTowers() { return false; }

  // In a room
  static bool IsMasterClient();  // whether this device controls the room; always true in matches that aren't online
  static bool IsPlayerHost() { return _isPlayerHost; }
  static void SetIsPlayerHost(bool value);
  static void ResetHostState();
  bool OtherPlayerJoinedMultiplayerRoom() const { return _otherPlayerJoinedMultiplayerRoom; }
  void SetOtherPlayerJoinedMultiplayerRoom(bool value) { _otherPlayerJoinedMultiplayerRoom = value; }
  static bool IsInCustomMatch();  // stays true until the player leaves the result, even if the room is closed by then
  bool IsPractice() const { return currentArena && currentArena->tutorialReplay; }

  // The opponent
  // CreateOpponent() calls the other three, as far as the type of match needs them.
  void CreateOpponent(MatchType setMatchType);
  void CreateOpponentLoadout(MatchType setMatchType, bool aiFallbackLoadout);  // the cards of both sides
  void SetOpponentLoadout(MatchType setMatchType);  // the opponent's strength, and the cards of the second guided match
  void SetOpponentProfile(MatchType setMatchType);  // name, avatar, trophies and arena

  // Trophies
  int gameStartTrophyDeduct = 0;  // what the start has deducted; zero or negative
  int trophyWin = 0;              // for winning the current match, without the bonus for a streak
  int trophyLose = 0;             // for losing it; zero or negative
  int previousTrophies = 0;       // the player's trophies before the match
  int pregameWinStreak = 0;       // wins in a row before the match
  static bool IsTrophyDeductionAllowed(MatchType setmatchType);
  void GameStartDeductTrophies(MatchType setmatchType);
  int CalculateGameOverTrophyDiff(MatchResult matchResult);  // consumes a change that a guide has queued
  int PreviewTrophyDiff(MatchResult matchResult) const;      // ignores guides and streaks, and changes nothing
  // The bonus starts with the second win in a row.
  static int GetTrophiesForWinStreak(int winStreak, bool isWinStreakForTrophiesActive);
  static int TrophiesForPresentStreak();  // already counts a match that has just been won

  // Rewards. A boosted win multiplies trophies and coins, and adds gems. templates/cards/match.json sets COIN_BOOST. If
  // you change the factors, also change the text PVPBoost, which says "2x" in every language.
  int TROPHY_BOOST = 2;                                     // factor for trophies
  int COIN_BOOST = 5;                                       // factor for coins
  int GEM_BOOST = 1;                                        // gems added
  int trophyBoost = 1;                                      // factor for the last match's trophies; 1 without a boost
  int coinBoost = 1;                                        // factor for its coins; 1 without a boost
  int gemBoost = 0;                                         // gems added to it
  int currencyGrant = 0;                                    // coins paid for the last match
  int battlePassPointGrant = 0;                             // season pass points; always 0 so far
  std::shared_ptr<const ChestSlotInfo> latestGrantedChest;  // from the last match; null if it brought none
  // The last match brought no chest, because there was no free slot or the day's chests were used up.
  bool latestSlotsFull = false;
  bool menuAwaitsResult = false;  // the menu hasn't been open since the last match
  struct Economy {
    int coins = 0, gems = 0, trophies = 0;
  };
  // Settles the match, and returns its rewards. `arena`: −1 = the player's.
  Economy GameOverEconomyGrant(MatchResult matchResult, int bonusCoinGrant, int arena);
  int CalculateGameOverCoinGrant(MatchResult matchResult) const;
  std::shared_ptr<const ChestSlotInfo> DetermineAndGrantReward();
  // What a boost adds to a match that is over. A copy, since the next match may have begun by the time the ad ends.
  struct PostgameBoost {
    uint64_t matchSeed = 0;  // identifies the match
    int coins = 0, trophies = 0, arena = -1;
    MatchData match;  // its entry in the match history
  };
  bool CanBoostAfterwards() const;
  PostgameBoost BoostOfLastMatch() const;
  void PostgameBoostGameOverEconomy(const PostgameBoost& boost);  // at most once per match
  static inline Event<int, int> BoostedAfterwards;                // the coins and trophies that the boost has added
  void AppendMatchHistory();
  void SaveCoopHiscore() {}

  // Reports
  // `customGameMode` is not sent: both line-ups are sent in its place.
  void SendEventLevelComplete(MatchResult setMatchResult, const std::string& customType,
                              const std::string& customGameMode, const std::string& customGameMode2,
                              const std::string& customType2);
  void SendEventReportComplete(const std::string& type, const std::string& type2, const std::string& gameMode2,
                               const std::string& bossInfo, const std::string& endState);
  std::string Event_Type() const;
  std::string Event_Type_2() const;
  std::string Event_Game_Mode() const;
  std::string Event_Game_Mode_2() const;
  std::string Event_Cosmetics() const;
  std::string ReportUserTracking() const;
  std::string RosterStats() const;
  std::string Event_BossInfo() const;

  // First matches and the first chest
  static bool IsFirstChestGuided();  // while true, no other greetings are shown
  Routine CheckForTutorial(int waitFrames);
  void InitTutorialOne(bool isFirstTutorial);  // starts the first or the second guided match
  void SetChestFTUECurrentState(ChestFTUEState state);
  void ResumeFirstChest();  // called whenever a new menu opens
  // Continues the guide between the first chest and the second match. Call it with each action of the player.
  void OnFirstChestAction(MenuTutorialStep action);

  // Flags of countries
  std::shared_ptr<Texture> flagSprite;
  static std::shared_ptr<Texture> TextureFromSprite(const std::shared_ptr<Texture>& sprite);  // an editable copy
  Routine ShowFlags();

  // The request for a rating
  bool checkRateOnReturnToMenu = false;
  void ShowRateDialog(bool forceStoreOpen);  // true: the player has asked for it, so it is shown even if it isn't due
  void StartGoogleReview();

  // The reminder about the daily limit of season pass points appears only once per session.
  static inline bool heartLimitReminderShown = false;

  void OnCreate() override;
  void OnQuit() override;
  MEMBERS(GameController, Component, TROPHY_BOOST, COIN_BOOST, GEM_BOOST, checkRateOnReturnToMenu)

 private:
  static std::optional<MatchType> DueTutorial();  // the guided match to start as soon as the menu opens
  void OnChestFtueStateChanged();
  void FirstChestPageChanged(StandardMenuPage page);
  void PointAtFirstCard();
  void ResumeFirstUpgrade();
  static void OnMatchEnded(const MatchSummary& match);
  static Routine AskForReview();
  void Begin(const std::string& scene);  // takes the stake and trophies, once both players are ready
  void GiveUpStart();
  struct Trophies {
    int win = 0, lose = 0;
  };
  Trophies TrophiesAtStake() const;  // before guides change them
  Economy SettleMatch(MatchResult matchResult, int bonusCoinGrant, int arena);
  void CountResult(bool won);
  Economy PayWin(int arena);
  void RefundStart();
  void SettleSpecialEvent(MatchResult matchResult);

  bool _otherPlayerJoinedMultiplayerRoom = false;
  bool boosted = false;
  uint64_t matchSeed = 0;
  uint64_t lastBoostedSeed = 0;                 // the last match that was boosted after its end
  bool underWay = false;                        // started, but not settled yet
  bool custom = false;                          // whether the match started in a custom room
  static inline bool _isPlayerHost = true;      // whether this device plays the first side in StreetMatch
  static inline bool _isPlayerHostSet = false;  // not used so far
};
