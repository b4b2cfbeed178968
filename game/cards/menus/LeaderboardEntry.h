#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"

// The base of the leaderboard rows. A row shows a place, and one or two players with their five cards, which some names
// call towers.
class LeaderboardRow : public Component {
 public:
  using Catalogue = std::vector<const PlayerInfoStatic*>;  // indexed by card id; null where there is no such card
  using Labels = std::vector<Ref<Text>>;

  Ref<Text> Position;
  std::vector<std::string> positionSprites;  // icons for the first places; the last one is for all others
  Ref<Image> positionImage;
  MEMBERS(LeaderboardRow, Component, Position, positionSprites, positionImage)

 protected:
  void ShowPosition(int position);
  // With fewer than five `ids`, shows the first five cards of the catalogue. Cards without a level show none.
  static void ShowCards(const Ref<StaticRosterDisplay>& roster, const Labels& labels, const std::vector<int>& ids,
                        const std::vector<int>& levels, const Catalogue& catalogue);
};

class LeaderboardEntry : public LeaderboardRow {
 public:
  Ref<Text> PlayerName, PlayerTrophies;
  Labels PlayerCardLevels;
  Ref<StaticRosterDisplay> playerRoster;
  bool isVip = false;

  void PopulateData(const std::string& playerName, int playerTrophies, int playerPosition,
                    const std::vector<int>& playerTowerIDs, const std::vector<int>& playerTowerLevels,
                    const Catalogue& playerStatic, bool vip);
  MEMBERS(LeaderboardEntry, LeaderboardRow, PlayerName, PlayerTrophies, PlayerCardLevels, playerRoster)
};

// Shows two players who played co-op together, and how many waves they reached.
class CoopLeaderboardEntry : public LeaderboardRow {
 public:
  Ref<Text> PlayerOneName, PlayerOneTrophies, PlayerTwoName, PlayerTwoTrophies, CoopWave;
  Ref<SceneObject> WaveContainer;
  Labels PlayerOneCardLevels, PlayerTwoCardLevels;
  Ref<StaticRosterDisplay> playerOneRoster, playerTwoRoster;
  bool isP1Vip = false, isP2Vip = false;

  void PopulateData(const std::string& playerOneName, int playerOneTrophies, const std::vector<int>& playerOneTowerIDs,
                    const std::vector<int>& playerOneTowerLevels, const std::string& playerTwoName,
                    int playerTwoTrophies, const std::vector<int>& playerTwoTowerIDs,
                    const std::vector<int>& playerTwoTowerLevels, const Catalogue& playerStatic, int position,
                    int coopWave, bool p1Vip, bool p2Vip);
  MEMBERS(CoopLeaderboardEntry, LeaderboardRow, PlayerOneName, PlayerOneTrophies, PlayerTwoName, PlayerTwoTrophies,
          CoopWave, WaveContainer, PlayerOneCardLevels, PlayerTwoCardLevels, playerOneRoster, playerTwoRoster)
};
