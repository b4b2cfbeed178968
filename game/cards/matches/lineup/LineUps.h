#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

// What opponents are like for players whose trophies are within a bracket.
struct TrophyMatchmakingInfo {
  int id = 0;
  int trophyBracketMin = 0, trophyBracketMax = 0;  // both included, like all ranges here
  int expectedArenaMin = 0, expectedArenaMax = 0;  // not used so far, nor is tuningVersion
  int enemyTrophyDeviation = 0;                    // how many trophies more or less an opponent may have
  int cardArenaMin = 0, cardArenaMax = 0;          // where his cards can be won
  int commonLevelMin = 0, commonLevelMax = 0, rareLevelMin = 0, rareLevelMax = 0;
  int epicLevelMin = 0, epicLevelMax = 0, legendaryLevelMin = 0, legendaryLevelMax = 0;
  bool startersAllowed = false, startersOnly = false;
  float statSuppressor = 0;  // what the pull of his cards is multiplied by: 1 leaves it as it is
  std::string maxRarity;
  int tuningVersion = 0;
};
FIELDS(TrophyMatchmakingInfo, id, trophyBracketMin, trophyBracketMax, expectedArenaMin, expectedArenaMax,
       enemyTrophyDeviation, cardArenaMin, cardArenaMax, commonLevelMin, commonLevelMax, rareLevelMin, rareLevelMax,
       epicLevelMin, epicLevelMax, legendaryLevelMin, legendaryLevelMax, startersAllowed, startersOnly, statSuppressor,
       maxRarity, tuningVersion)

// For which arenas a line-up of the content is meant, both included.
struct TrophyMatchmakingLoadout {
  int expectedArenaMin = 0, expectedArenaMax = 0;
};
FIELDS(TrophyMatchmakingLoadout, expectedArenaMin, expectedArenaMax)

// Cards with their pull (how many people they draw) instead of their level.
using ValuedMatchup = std::vector<std::pair<const PlayerInfoStatic*, int>>;

// The cards of both sides: the player's own from his collection, the opponent's made to fit. It belongs to the object
// that all scenes of the card game keep, so a match needs no page of the menu.
//   LineUps.cpp: opponents by trophies     LineUpsByStrength.cpp: by pull     LoadoutCatalogue.cpp: not used so far
class LineUps : public Component {
 public:
  static inline Ref<LineUps> Instance;

  std::vector<TrophyMatchmakingInfo> trophyMatchmakings;

  // Of the bracket that the last opponent came from.
  float statSuppressor = 1;
  int enemyTrophyDeviation = 0, tuningVersion = 0, tuningBucket = 0;

  int enemyExpLevel = 0;  // of computer opponents; 0: by their cards
  float enemyCritMul = 1;

  MatchupList GetUserRoster() const;         // the player's half alone
  Json CreateUserPhotonLoadoutHash() const;  // what others in a room must know about the player's line-up

  MatchupList GenerateMatchup(MatchType setMatchType, const ArenaInfo& currentArena);
  // The opponent is meant to have as many trophies as the player, so these are the player's.
  MatchupList GenerateMatchupLevelUsingTrophies(int opponentTrophies);
  MatchupList GenerateMultiplayerMatchup();
  MatchupList GenerateMatchupFromIDs(const std::vector<int>& opponentIDs, const std::vector<int>& opponentLevels);
  // For both sides; not used so far
  MatchupList GenerateMatchupFromIDs(const std::vector<int>& playerIDs, const std::vector<int>& playerLevels,
                                     const std::vector<int>& opponentIDs, const std::vector<int>& opponentLevels);
  int GenerateOpponentTrophies();

  // How opponents are made while the content has no brackets: by how often the player has won, from cards about as
  // strong as his.
  MatchupList GenerateMatchupLevel(float difficulty);
  static float CreateMatchupDifficulty(float winRatio, const ArenaInfo& currentArena);
  MatchupList GenerateTutMatchupLevel() const;

  // The same, by the cards' pull. The difficulty hardly counts here: what it adds is taken away again.
  ValuedMatchup GenerateMatchup(float difficulty);
  ValuedMatchup GenerateTutMatchup() const;
  static ValuedMatchup::value_type GetClosestPlayerInfo(const PlayerInfoStatic* playerToMatch, int targetOverall,
                                                        int minVariance, int maxVariance);

  static std::vector<std::vector<TrophyMatchmakingLoadout>> LoadLoadoutCatalog(MatchType matchType,
                                                                               int specialEventID);  // by arena

  void OnCreate() override;
  MEMBERS(LineUps, Component, enemyExpLevel, enemyCritMul)

 private:
  const std::vector<TrophyMatchmakingInfo>& Brackets();  // read when first asked for
  MatchupList::value_type MakeCard(const TrophyMatchmakingInfo& bracket, const std::string& kind,
                                   const MatchupList& used) const;
};
