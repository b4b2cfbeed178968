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
  int trophies = 0;       // the change since before the match, negative when lost
  int coins = 0;          // paid at the end
  int crowds = 0;         // won by the player
  int streets = 0;        // fed together
};

// The match that is being set up, played or settled. It belongs to the object that all scenes of the card game keep
// (`cards/match`). Its sources, by topic:
//   controller/GameController.cpp: kind of match, line-ups, start
//   controller/OpponentSetup.cpp, MatchTrophies.cpp, MatchRewards.cpp, MatchReports.cpp
//   guides/FirstChestGuide.cpp: first matches, first chest, the request for a rating
//   controller/CountryFlags.cpp; controller/MatchMemory.cpp: what the history keeps of a match
class GameController : public Component, public MatchFacts {
 public:
  using MatchType = ::MatchType;
  using MatchResult = ::MatchResult;
  using ChestFTUEState = ::ChestFTUEState;

  static inline Ref<GameController> Instance;

  // A match has been settled. Raised last, in the frame that pays: the record already holds all of it.
  static inline Event<const MatchSummary&> MatchEnded;
  // One outside of events has been won or lost, and is paid next: guides may still change what it brings.
  static inline Event<MatchType, MatchResult> MatchDecided;
  static inline Event<int> ChestDue;  // a win brings the one at this place in the cycle, unless a guide wants another
  static inline Event<> OnSpecialEventGameOver;

  // The match, see MatchFacts
  std::optional<ArenaInfo> currentArena;
  MatchData matchData;
  float AiStatSupressor = 1;         // what the computer's cards are multiplied by …
  float StrengthOfOpponent() const;  // … in this match
  bool MatchupsLocked = false;
  std::optional<int64_t> searchTime;           // milliseconds until an opponent came, −1: nobody has; none: no search
  bool tasteShown = false;                     // the search has shown today's taste already
  uint64_t MatchSeed() const;                  // the same for both players in a room
  int TasteOf(const std::string& kind) const;  // today's extra pull of trucks of this kind ("Striker" …)
  float eventCriticalDamage = 0;               // of the event, like the next one; matches use neither so far
  int eventStartingResources = 0;

  void SetMatchType(MatchType currentMatchType, int eventID);
  void SetEventOverrides(float critOverride, int resourceOverride);
  void SetMatchup(MatchupList matchup);  // refused while locked
  void SetUserRoster();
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

  // Of the present match; false without a controller.
  static bool IsMultiplayerGame();
  static bool IsCoopGame();
  static bool IsPVPGame();
  static bool IsTutorialGame();
  static bool IsBoostedGame();  // as it was when the match began
  static bool IsTutorialGameOrTutorialCassette();
  static bool IsSpecialEventGame() { return false; }  // even during an event: the guides' steps for events are not used
  static bool IsSpecialEvent_TrapMatch() { return false; }
  static bool IsSpecialEvent_MergeBonus() { return false; }
  static bool IsSpecialEvent_MoveTowers() { return false; }

  // In a room
  static bool IsMasterClient();  // true outside a room
  static bool IsPlayerHost() { return _isPlayerHost; }
  static void SetIsPlayerHost(bool value);
  static void ResetHostState();
  bool OtherPlayerJoinedMultiplayerRoom() const { return _otherPlayerJoinedMultiplayerRoom; }
  void SetOtherPlayerJoinedMultiplayerRoom(bool value) { _otherPlayerJoinedMultiplayerRoom = value; }
  static bool IsInCustomMatch();  // until the player leaves its result, even if the room is closed by then
  bool IsPractice() const { return currentArena && currentArena->tutorialReplay; }

  // The opponent
  void CreateOpponent(MatchType setMatchType);
  void CreateOpponentLoadout(MatchType setMatchType, bool aiFallbackLoadout);
  void SetOpponentLoadout(MatchType setMatchType);
  void SetOpponentProfile(MatchType setMatchType);

  // Trophies
  int gameStartTrophyDeduct = 0;  // what the start took, zero or negative
  int trophyWin = 0;
  int trophyLose = 0;  // zero or negative
  int previousTrophies = 0, pregameWinStreak = 0;
  static bool IsTrophyDeductionAllowed(MatchType setmatchType);
  void GameStartDeductTrophies(MatchType setmatchType);
  int CalculateGameOverTrophyDiff(MatchResult matchResult);  // uses up what a guide has in store for it
  int PreviewTrophyDiff(MatchResult matchResult) const;      // before guides and streaks; changes nothing
  // Begins with the second win in a row.
  static int GetTrophiesForWinStreak(int winStreak, bool isWinStreakForTrophiesActive);
  static int TrophiesForPresentStreak();  // a win that has just ended counts already

  // What a match pays. A boosted win multiplies trophies and coins, and adds gems. templates/cards/match.json sets
  // COIN_BOOST, and the text PVPBoost says "2x" in every language.
  int TROPHY_BOOST = 2, COIN_BOOST = 5, GEM_BOOST = 1;
  int trophyBoost = 1, coinBoost = 1, gemBoost = 0;
  int currencyGrant = 0, battlePassPointGrant = 0;
  std::shared_ptr<const ChestSlotInfo> latestGrantedChest;  // of the last match, if it brought one
  bool latestSlotsFull = false;
  bool menuAwaitsResult = false;  // the menu has not been there since the last match
  struct Economy {
    int coins = 0, gems = 0, trophies = 0;
  };
  Economy GameOverEconomyGrant(MatchResult matchResult, int bonusCoinGrant, int arena);  // −1: the player's arena
  int CalculateGameOverCoinGrant(MatchResult matchResult) const;
  std::shared_ptr<const ChestSlotInfo> DetermineAndGrantReward();
  // What a boost adds to a match that is over. Its advertisement may end when the player is in the next one.
  struct PostgameBoost {
    uint64_t matchSeed = 0;  // of the match that it belongs to
    int coins = 0, trophies = 0, arena = -1;
    MatchData match;  // as the history has it
  };
  bool CanBoostAfterwards() const;
  PostgameBoost BoostOfLastMatch() const;
  void PostgameBoostGameOverEconomy(const PostgameBoost& boost);  // once a match
  static inline Event<int, int> BoostedAfterwards;                // the coins and trophies that this has brought
  void AppendMatchHistory();
  void SaveCoopHiscore() {}

  // Reports
  // `customGameMode` is not sent: both line-ups stand in its place.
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
  static bool GuidesFirstChest();  // nothing else may greet the player meanwhile
  Routine CheckForTutorial(int waitFrames);
  void InitTutorialOne(bool isFirstTutorial);
  void SetChestFTUECurrentState(ChestFTUEState state);
  void ResumeFirstChest();  // in each new menu
  // What the player does on the way from the first chest to the second match.
  void FirstChestHears(MenuTutorialStep step);

  // Flags of countries
  std::shared_ptr<Texture> flagSprite;
  static std::shared_ptr<Texture> TextureFromSprite(const std::shared_ptr<Texture>& sprite);  // a copy to change
  Routine ShowFlags();

  // The request for a rating
  bool checkRateOnReturnToMenu = false;
  void ShowRateDialog(bool forceStoreOpen);
  void StartGoogleReview();

  static inline bool heartLimitReminderShown = false;

  void OnCreate() override;
  void OnQuit() override;
  MEMBERS(GameController, Component, TROPHY_BOOST, COIN_BOOST, GEM_BOOST, checkRateOnReturnToMenu)

 private:
  static std::optional<MatchType> DueTutorial();  // the guided match that begins as soon as the menu comes up
  void OnChestFtueStateChanged();
  void FirstChestPageChanged(StandardMenuPage page);
  void PointAtFirstCard();
  void ResumeFirstUpgrade();
  static void RememberGuidedMatch(const MatchSummary& match);
  static Routine AskForReview();
  void Begin(const std::string& scene);  // everybody is ready: takes stake and trophies
  void GiveUpStart();
  struct Trophies {
    int win = 0, lose = 0;
  };
  Trophies TrophiesAtStake() const;  // before guides change them
  Economy SettleMatch(MatchResult matchResult, int bonusCoinGrant, int arena);
  void SettleSpecialEvent(MatchResult matchResult);
  void SettlePractice(MatchResult matchResult);

  bool _otherPlayerJoinedMultiplayerRoom = false;
  bool boosted = false;
  uint64_t matchSeed = 0;
  uint64_t boostedAfterwards = 0;  // the seed of the last match that was boosted when it was over
  bool underWay = false;           // begun and not settled yet
  bool custom = false;             // as its room said when it began
  static inline bool _isPlayerHost = true, _isPlayerHostSet = false;
};
