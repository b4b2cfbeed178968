// Events that arrange the next match.
#include "game/cards/guides/GuideEvent.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/MatchType.h"

namespace {

void RunTutorialAsset(const GuideEvent& e) {
  if (e.Needs(2)) e.controller.QueuePVPAsset(e.Text(0), e.ReadEnum(1, GuideEvent::Asset::Default));
}

void RunCoopTutorialAsset(const GuideEvent& e) {
  if (e.Needs(2)) e.controller.QueueCoopAsset(e.Text(0), e.ReadEnum(1, GuideEvent::Asset::Default));
}

void HighlightQuickMatch(const GuideEvent&) { MenuTutorialController::InvokeHighlightQuickMatch(); }

void ForceGame(const GuideEvent& e) {
  const MatchType type = e.Has(1) ? e.ReadEnum(0, MatchType::New) : MatchType::Tutorial2;
  e.controller.SetGameForced(true, type);
  e.AddCleanUp(&MenuTutorial::ClearForcedGame);
}

// Queues a cassette, which is the recording of a match, for the next opponent.
void QueueCassette(const GuideEvent& e) {
  if (e.Has(4))
    e.controller.QueueRecording(e.Text(0), e.Text(1), e.ReadFloat(2), e.ReadBool(3));
  else if (e.Needs(2))
    e.controller.QueueRecording(e.Text(0), e.Text(1), /*matchmakingTime*/ -1, /*hidesCancelButton*/ false);
}

void QueueOpponent(const GuideEvent& e) {
  // First the opponent's values, then whether its cards follow, each with its id and its level.
  constexpr size_t valueCount = 5, firstCard = valueCount + 1, cardCount = Inventory::numCardsInRoster;
  const bool hasLineUp = e.ReadBool(valueCount);
  if (!e.Needs(hasLineUp ? firstCard + 2 * cardCount : valueCount)) return;
  e.controller.QueueOpponent({.nickname = e.Text(0),
                              .trophies = e.ReadInt(1),
                              .avatar = e.ReadInt(2),
                              .critMul = e.ReadFloat(3),
                              .arena = e.ReadInt(4)});
  if (!hasLineUp) return;
  std::vector<int> ids, levels;
  for (size_t i = 0; i < cardCount; ++i) {
    ids.push_back(e.ReadInt(firstCard + 2 * i));
    levels.push_back(e.ReadInt(firstCard + 2 * i + 1));
  }
  e.controller.QueueLoadout(std::move(ids), std::move(levels));
}

void OverrideEconomyGrant(const GuideEvent& e) {
  const auto queue = [&](size_t i, void (MenuTutorialController::*gain)(int)) {
    if (const int amount = e.ReadInt(i, -1); amount >= 0) (e.controller.*gain)(amount);
  };
  queue(0, &MenuTutorialController::QueueTrophyGain);
  queue(1, &MenuTutorialController::QueueCoinGain);
  queue(2, &MenuTutorialController::QueueTicketGain);
}

void OverrideTrophyLoss(const GuideEvent& e) { e.controller.QueueTrophyLoss(e.ReadInt(0)); }

void OverrideGameWinChest(const GuideEvent& e) { e.controller.QueueChestCycle(e.ReadInt(0)); }

}  // namespace

std::span<const GuideEvent::Handler> GuideEvent::Matches() {
  static const Handler handlers[] = {{Type::RunTutorialAsset, ::RunTutorialAsset},
                                     {Type::RunCoopTutorialAsset, ::RunCoopTutorialAsset},
                                     {Type::HighlightQuickMatch, ::HighlightQuickMatch},
                                     {Type::ForceGame, ::ForceGame},
                                     {Type::QueueCassette, ::QueueCassette},
                                     {Type::QueueOpponent, ::QueueOpponent},
                                     {Type::OverrideEconomyGrant, ::OverrideEconomyGrant},
                                     {Type::OverrideTrophyLoss, ::OverrideTrophyLoss},
                                     {Type::OverrideGameWinChest, ::OverrideGameWinChest}};
  return handlers;
}
