// Steps for play scripts in the card game's menu:
//   reward 4 card 9     gives copies of a card, and shows them like any reward
//   reward 13 cards     the same with one copy each of the first 13 cards, shown with coins and gems
//   collected           marks everything at home as collected: the rewards of the trophy road, and the free baskets
#include "engine/play/PlayScript.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/shared/core/GameClock.h"

namespace {

const PlayVerb rewardVerb("reward", [](PlayStep& step) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!step.WaitFor(menus && Inventory::FinishedLoading())) return false;
  Inventory& inventory = *Inventory::Instance();
  const int count = std::stoi(step.Argument(1));
  CardQuantities cards;
  if (step.Argument(2) == "card")
    cards[inventory.GetPlayerInfoStatic(std::stoi(step.Argument(3)))] = count;
  else
    for (int i = 0; i < count; ++i) cards[inventory.playerInfoStatic.at(size_t(i))] = 1;
  for (const auto& [card, copies] : cards) inventory.AddCards(card, copies);
  const bool many = cards.size() > 1;
  menus->ShowRewardPopup(cards, /*coins*/ many ? 58 : 0, /*gems*/ many ? 3 : 0);
  return true;
});

const PlayVerb collectedVerb("collected", [](PlayStep& step) {
  FreeChestTimer* basket = Find<FreeChestTimer>();
  if (!step.WaitFor(basket && UserData::FinishedLoading())) return false;
  UserData& player = *UserData::Instance;
  for (const TrophyRewardInfo& reward : ArenaRoadData::Shared().Rewards())
    if (ArenaRoadData::Claimable(reward)) player.userDataInfo.trophyRewardsProgress.push_back(reward.uniqueID);
  UserData::OnTrophyRewardChange.Raise();
  basket->SetNumFreeChests(0);
  FreeChestTimer::SetLastChestOpen(GameClock::UtcNowTicks());
  return true;
});

}  // namespace
