#include "game/cards/arenas/history/MatchHistory.h"

#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/text/Say.h"

REGISTER(DisplayedMatch)
REGISTER(MatchHistory)
REGISTER(FindMatchHistory)

namespace {

constexpr size_t cardsPerSide = Inventory::numCardsInRoster;  // matches with another number of cards are left out

struct SideOfMatch {
  int trophies, life, exp, loadout;
  float crit;
  const std::vector<int>& cards;
  const std::vector<int>& levels;
  const std::vector<int>& performers;  // the cards that have a percentage
  const std::vector<int>& percents;    // one for each of `performers`
};

// The heading above a duel.
const char* HeadingOf(MatchResult result) {
  switch (result) {
    case MatchResult::Win:
      return ToSay("Victory");
    case MatchResult::Lose:
      return ToSay("Defeat");
    case MatchResult::Draw:
      return ToSay("Draw");
    case MatchResult::None:
      break;
  }
  return ToSay("None");  // translated as "Gone home"
}

void ShowIfPositive(int number, const Ref<Text>& text, const Ref<SceneObject>& container) {
  ShowPart(container, number >= 1);
  SetText(text, std::to_string(number));
}

// Whether a side has exactly the cards and levels that a row shows. The id of a card is also its index in the
// catalogue.
bool FitsRow(const std::vector<int>& ids, const std::vector<int>& levels, const CardList& catalogue) {
  return ids.size() == cardsPerSide && levels.size() == cardsPerSide &&
         std::all_of(ids.begin(), ids.end(), [&](int id) { return id >= 0 && size_t(id) < catalogue.size(); });
}

void ShowSide(const DisplayedMatch::Side& row, const SideOfMatch& side, const CardList& catalogue) {
  SetText(row.trophies, Format("<sprite=trophy> {0:N0}", side.trophies));
  for (size_t i = 0; i < row.hearts.size(); ++i) ShowPart(row.hearts[i], side.life > int(i));
  ShowIfPositive(side.exp, row.exp, row.expContainer);
  ShowIfPositive(side.loadout, row.loadout, row.loadoutContainer);
  ShowPart(row.critContainer, side.crit > 0);
  SetText(row.crit, fmt::format("{:.0f}%", side.crit * 100));

  CardList cards;
  for (int id : side.cards) cards.push_back(catalogue[id]);
  StaticRosterDisplay::Labels labels;
  for (size_t i = 0; i < std::min(side.percents.size(), side.performers.size()); ++i)
    labels.emplace_back(side.performers[i], fmt::format("{}%", side.percents[i]));
  if (row.roster) row.roster->ManualInitializeWithInfo(cards, labels);
  for (size_t i = 0; i < cardsPerSide; ++i) {
    if (i < row.cardLevels.size()) SetText(row.cardLevels[i], std::to_string(side.levels[i]));
    if (row.roster && i < row.roster->staticPlayerCards.size())
      if (const Ref<LevelBarStyle>& bar = row.roster->staticPlayerCards[i].barStyle) bar->SetLevel(side.levels[i]);
  }
}

}  // namespace

void DisplayedMatch::PopulateData(const MatchData& data, const CardList& playerStatic) {
  SetText(PlayerName, data.playerName);
  SetText(OpponentName, StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(data.opponentName, data.isP2Vip));
  ShowSide(player,
           {.trophies = data.playerTrophies,
            .life = data.playerLife,
            .exp = data.playerExp,
            .loadout = data.playerLoadout,
            .crit = data.playerCrit,
            .cards = data.playerTowerIDs,
            .levels = data.playerTowerLevels,
            .performers = data.playerPerformanceID,
            .percents = data.playerTowerPercent},
           playerStatic);
  ShowSide(opponent,
           {.trophies = data.opponentTrophies,
            .life = data.opponentLife,
            .exp = data.opponentExp,
            .loadout = data.opponentLoadout,
            .crit = data.opponentCrit,
            .cards = data.opponentTowerIDs,
            .levels = data.opponentTowerLevels,
            .performers = data.opponentPerformanceID,
            .percents = data.opponentTowerPercent},
           playerStatic);

  const auto result = ::MatchResult(data.result);
  const bool coop = GameController::MatchIsCoop(::MatchType(data.type));
  SetText(MatchResult, coop ? "" : Say(HeadingOf(result)));
  SetText(MatchType, coop ? Say("COOP") : Say("PVP"));
  ShowPart(VictoryObject, !coop && result == ::MatchResult::Win);
  ShowPart(DefeatObject, !coop && result == ::MatchResult::Lose);
  ShowPart(TrophyDiffContainer, !coop);
  ShowPart(WaveContainer, coop);
  if (coop) {
    ShowPart(player.heartContainer, false);
    ShowPart(opponent.heartContainer, false);
    SetText(CoopWave, std::to_string(data.waveCount));
  } else {
    SetText(TrophyDiff, fmt::format("{}{}", data.trophyDiff >= 1 ? "+" : "", data.trophyDiff));
  }
}

void MatchHistory::OnStart() {
  std::vector<MatchData> matches = MatchHistoryFile::Newest(DISPLAYED_MATCHES);
  const CardList catalogue = Inventory::FinishedLoading() ? Inventory::Instance()->playerInfoStatic : CardList();
  std::erase_if(matches, [&](const MatchData& match) {
    return !FitsRow(match.playerTowerIDs, match.playerTowerLevels, catalogue) ||
           !FitsRow(match.opponentTowerIDs, match.opponentTowerLevels, catalogue);
  });
  ShowPart(noMatches, matches.empty());
  if (matchPrefab)
    ShowRows(matchObjects, matches, matchPrefab.Get(), matchContainer.Get(),
             [&](DisplayedMatch& row, const MatchData& match) { row.PopulateData(match, catalogue); });
  CardReport::Send("Tutorial Complete", {.counter = "menu", .type = "match_history"});
}

void FindMatchHistory::OpenPanel() {
  const auto* menu = StandardUIController::IfAvailable();
  if (historyPanel && menu) CopyObject(historyPanel.Get(), menu->contentContainer.Get())->SetActive(true);
}
