// Events that arrange the next match.
#include "game/cards/guides/GuideDeed.h"
#include "game/cards/matches/MatchType.h"

namespace {

using Deed = const GuideDeed&;

GuideDeed::Asset AssetTimingAt(Deed e, size_t i) {
  return Parse<GuideDeed::Asset>(e.Text(i)).value_or(GuideDeed::Asset::Default);
}

void RunTutorialAsset(Deed e) {
  if (e.Has(2)) e.controller.QueuePVPAsset(e.Text(0), AssetTimingAt(e, 1));
}

void RunCoopTutorialAsset(Deed e) {
  if (e.Has(2)) e.controller.QueueCoopAsset(e.Text(0), AssetTimingAt(e, 1));
}

void HighlightQuickMatch(Deed) { MenuTutorialController::InvokeHighlightQuickMatch(); }

void ForceGame(Deed e) {
  const MatchType type = e.Has(1) ? Parse<MatchType>(e.Text(0)).value_or(MatchType::New) : MatchType::Tutorial2;
  e.controller.SetGameForced(true, type);
  e.WhenItMovesOn(&MenuTutorial::ClearForcedGame);
}

void QueueCassette(Deed e) {
  if (e.Has(4))
    e.controller.QueueRecording(e.Text(0), e.Text(1), e.Number(2), e.Yes(3));
  else if (e.Has(2))
    e.controller.QueueRecording(e.Text(0), e.Text(1), -1, false);
}

void QueueOpponent(Deed e) {
  // As many cards as Inventory::numCardsInRoster; content names each by its id and its level.
  constexpr size_t cards = 5, firstCard = 6;
  if (!e.Has(5)) return;
  const bool lineUp = e.Yes(5);
  if (lineUp && !e.Has(firstCard + 2 * cards)) return;
  e.controller.QueueOpponent({.nickname = e.Text(0),
                              .trophies = e.Whole(1),
                              .avatar = e.Whole(2),
                              .critMul = e.Number(3),
                              .arena = e.Whole(4)});
  if (!lineUp) return;
  std::vector<int> ids, levels;
  for (size_t i = 0; i < cards; ++i) {
    ids.push_back(e.Whole(firstCard + 2 * i));
    levels.push_back(e.Whole(firstCard + 2 * i + 1));
  }
  e.controller.QueueLoadout(ids, levels);
}

void OverrideEconomyGrant(Deed e) {
  const auto queue = [&](size_t i, void (MenuTutorialController::*gain)(int)) {
    if (e.Has(i + 1) && e.Whole(i, -1) >= 0) (e.controller.*gain)(e.Whole(i));
  };
  queue(0, &MenuTutorialController::QueueTrophyGain);
  queue(1, &MenuTutorialController::QueueCoinGain);
  queue(2, &MenuTutorialController::QueueTicketGain);
}

void OverrideTrophyLoss(Deed e) { e.controller.QueueTrophyLoss(e.Whole(0)); }

void OverrideGameWinChest(Deed e) { e.controller.QueueChestCycle(e.Whole(0)); }

}  // namespace

std::span<const GuideDeed::Kind> GuideDeed::Matches() {
  static const Kind kinds[] = {{Type::RunTutorialAsset, ::RunTutorialAsset},
                               {Type::RunCoopTutorialAsset, ::RunCoopTutorialAsset},
                               {Type::HighlightQuickMatch, ::HighlightQuickMatch},
                               {Type::ForceGame, ::ForceGame},
                               {Type::QueueCassette, ::QueueCassette},
                               {Type::QueueOpponent, ::QueueOpponent},
                               {Type::OverrideEconomyGrant, ::OverrideEconomyGrant},
                               {Type::OverrideTrophyLoss, ::OverrideTrophyLoss},
                               {Type::OverrideGameWinChest, ::OverrideGameWinChest}};
  return kinds;
}
