#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

// Defines the opponents for players whose trophies are within a bracket.
struct TrophyMatchmakingInfo {
  int id = 0;
  int trophyBracketMin = 0, trophyBracketMax = 0;  // inclusive, like all ranges here
  int expectedArenaMin = 0, expectedArenaMax = 0;  // not used so far, nor is tuningVersion
  int enemyTrophyDeviation = 0;                    // how far an opponent's trophies may differ from the player's
  int cardArenaMin = 0, cardArenaMax = 0;          // arenas in which the opponent's cards can be won
  // Levels of the opponent's cards, by rarity
  int commonLevelMin = 0, commonLevelMax = 0, rareLevelMin = 0, rareLevelMax = 0;
  int epicLevelMin = 0, epicLevelMax = 0, legendaryLevelMin = 0, legendaryLevelMax = 0;
  bool startersAllowed = false;  // cards that every player owns from the beginning can be chosen
  bool startersOnly = false;     // no others can be chosen
  float statSuppressor = 0;      // multiplies the pull of the opponent's cards; 1 = unchanged
  std::string maxRarity;
  int tuningVersion = 0;
};
FIELDS(TrophyMatchmakingInfo, id, trophyBracketMin, trophyBracketMax, expectedArenaMin, expectedArenaMax,
       enemyTrophyDeviation, cardArenaMin, cardArenaMax, commonLevelMin, commonLevelMax, rareLevelMin, rareLevelMax,
       epicLevelMin, epicLevelMax, legendaryLevelMin, legendaryLevelMax, startersAllowed, startersOnly, statSuppressor,
       maxRarity, tuningVersion)

// The arenas for which a line-up from content is meant, inclusive.
struct TrophyMatchmakingLoadout {
  int expectedArenaMin = 0, expectedArenaMax = 0;
};
FIELDS(TrophyMatchmakingLoadout, expectedArenaMin, expectedArenaMax)

// Cards with their pull (how many people they draw) instead of their level.
using ValuedMatchup = std::vector<std::pair<const PlayerInfoStatic*, int>>;

// Builds the line-ups of both sides: the player's own from their collection, and a matching one for the opponent. Lives
// on the object that persists across all scenes of the card game, so a match doesn't depend on any page of the menu.
//   LineUps.cpp: opponents by trophies     LineUpsByStrength.cpp: by pull     LoadoutCatalogue.cpp: not used so far
class LineUps : public Component {
 public:
  static inline Ref<LineUps> Instance;

  std::vector<TrophyMatchmakingInfo> trophyMatchmakings;

  // From the bracket of the last opponent.
  float statSuppressor = 1;
  int enemyTrophyDeviation = 0;
  int tuningVersion = 0;
  int tuningBucket = 0;  // id of that bracket

  int enemyExpLevel = 0;  // for computer opponents; 0 = derived from their cards
  float enemyCritMul = 1;

  MatchupList GetUserRoster() const;         // only the player's half
  Json CreateUserPhotonLoadoutHash() const;  // the player's line-up, as announced to the other player in a room

  // Returns the line-ups of both sides for this type of match.
  MatchupList GenerateMatchup(MatchType setMatchType, const ArenaInfo& currentArena);
  // Pass the player's trophies: the opponent is meant to have about as many.
  MatchupList GenerateMatchupLevelUsingTrophies(int opponentTrophies);
  MatchupList GenerateMultiplayerMatchup();
  MatchupList GenerateMatchupFromIDs(const std::vector<int>& opponentIDs, const std::vector<int>& opponentLevels);
  // Takes the cards of both sides; not used so far.
  MatchupList GenerateMatchupFromIDs(const std::vector<int>& playerIDs, const std::vector<int>& playerLevels,
                                     const std::vector<int>& opponentIDs, const std::vector<int>& opponentLevels);
  int GenerateOpponentTrophies();

  // Used if content defines no brackets. Picks cards about as strong as the player's, with a difficulty that depends on
  // how often the player has won.
  MatchupList GenerateMatchupLevel(float difficulty);
  static float CreateMatchupDifficulty(float winRatio, const ArenaInfo& currentArena);
  MatchupList GenerateTutMatchupLevel() const;

  // Same as GenerateMatchupLevel(), but returns the pull of the cards. The difficulty has almost no effect here: it
  // shifts both the target and the allowed range, and the two cancel out.
  ValuedMatchup GenerateMatchup(float difficulty);
  ValuedMatchup GenerateTutMatchup() const;
  // A random card of this type, weaker than the target by min- to maxVariance. If there is none, `playerToMatch`.
  static ValuedMatchup::value_type GetClosestPlayerInfo(const PlayerInfoStatic* playerToMatch, int targetOverall,
                                                        int minVariance, int maxVariance);

  static std::vector<std::vector<TrophyMatchmakingLoadout>> LoadLoadoutCatalog(MatchType matchType,
                                                                               int specialEventID);  // indexed by arena

  void OnCreate() override;
  MEMBERS(LineUps, Component, enemyExpLevel, enemyCritMul)

 private:
  const std::vector<TrophyMatchmakingInfo>& Brackets();  // loaded on first use
  MatchupList::value_type MakeCard(const TrophyMatchmakingInfo& bracket, const std::string& type,
                                   const MatchupList& used) const;
};
