#include "game/cards/menus/LeaderboardEntry.h"

#include "engine/base/Format.h"
#include "game/cards/windows/texts/TextStyles.h"

REGISTER(LeaderboardRow)
REGISTER(LeaderboardEntry)
REGISTER(CoopLeaderboardEntry)

using StandardUI::Scripts::Utils::TextStyles;

void LeaderboardRow::ShowPosition(int position) {
  Position->SetWords(std::to_string(position));
  const int last = int(positionSprites.size()) - 1;
  if (last >= 0) positionImage->icon = positionSprites[std::clamp(position - 1, 0, last)];
}

void LeaderboardRow::ShowCards(const Ref<StaticRosterDisplay>& roster, const Labels& labels,
                               const std::vector<int>& ids, const std::vector<int>& levels,
                               const Catalogue& catalogue) {
  const Catalogue lineUp = StaticRosterDisplay::LineUpOf(ids, catalogue);
  Catalogue cards;
  std::vector<int> cardLevels;
  for (size_t i = 0; i < lineUp.size(); ++i) {
    if (!lineUp[i]) continue;  // skip missing cards; the others move up and keep their levels
    cards.push_back(lineUp[i]);
    if (i < levels.size()) cardLevels.push_back(levels[i]);
  }
  roster->ManualInitializeWithInfo(cards, {});

  for (size_t i = 0; i < labels.size(); ++i) {
    const bool hasLevel = i < cardLevels.size();
    labels[i]->object->SetActive(hasLevel);
    if (!hasLevel) continue;
    labels[i]->SetWords(std::to_string(cardLevels[i]));
    if (i >= roster->staticPlayerCards.size()) continue;
    if (const Ref<LevelBarStyle>& bar = roster->staticPlayerCards[i].barStyle) bar->SetLevel(cardLevels[i]);
  }
}

void LeaderboardEntry::PopulateData(const std::string& playerName, int playerTrophies, int playerPosition,
                                    const std::vector<int>& playerTowerIDs, const std::vector<int>& playerTowerLevels,
                                    const Catalogue& playerStatic, bool vip) {
  PlayerTrophies->SetWords(Format("{0:N0}", playerTrophies));
  ShowPosition(playerPosition);
  isVip = vip;
  SetText(PlayerName, TextStyles::ApplyUsernameStyle(playerName, isVip));
  ShowCards(playerRoster, PlayerCardLevels, playerTowerIDs, playerTowerLevels, playerStatic);
}

void CoopLeaderboardEntry::PopulateData(const std::string& playerOneName, int playerOneTrophies,
                                        const std::vector<int>& playerOneTowerIDs,
                                        const std::vector<int>& playerOneTowerLevels, const std::string& playerTwoName,
                                        int playerTwoTrophies, const std::vector<int>& playerTwoTowerIDs,
                                        const std::vector<int>& playerTwoTowerLevels, const Catalogue& playerStatic,
                                        int position, int coopWave, bool p1Vip, bool p2Vip) {
  isP1Vip = p1Vip;
  isP2Vip = p2Vip;
  SetText(PlayerOneName, TextStyles::ApplyUsernameStyle(playerOneName, isP1Vip));
  SetText(PlayerTwoName, TextStyles::ApplyUsernameStyle(playerTwoName, isP2Vip));
  PlayerOneTrophies->SetWords(Format("{0:N0}", playerOneTrophies));
  PlayerTwoTrophies->SetWords(Format("{0:N0}", playerTwoTrophies));
  CoopWave->SetWords(std::to_string(coopWave));
  ShowPosition(position);
  ShowCards(playerOneRoster, PlayerOneCardLevels, playerOneTowerIDs, playerOneTowerLevels, playerStatic);
  ShowCards(playerTwoRoster, PlayerTwoCardLevels, playerTwoTowerIDs, playerTwoTowerLevels, playerStatic);
  WaveContainer->SetActive(true);
}
