#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/Experiments.h"

// The level that players see. All rarities end at the same one, so rarer cards, which have fewer levels, start higher.
// `maxUpgrade` is the number of levels for a rarity that is missing in `upgradeInfo`.
int Inventory::GetDisplayLevel(const std::string& rarity, int level, int maxUpgrade) const {
  if (const InventoryItemUpgrade* row = Lookup(upgradeInfo.data, rarity)) maxUpgrade = int(row->required.size());
  return maxUpgrade < 1 ? level + 1 : level + MaxLevel() - maxUpgrade + 1;
}

void Inventory::CheckAndAddToUpgradeableCards(const PlayerInfoStatic* card) {
  if (Contains(upgradeableCards, card)) return;
  upgradeableCards.push_back(card);
  OnNumUpgradeChange(int(upgradeableCards.size()));
}

void Inventory::RemoveFromUpgradeableCards(const PlayerInfoStatic* card) {
  if (std::erase(upgradeableCards, card) > 0) OnNumUpgradeChange(int(upgradeableCards.size()));
}

void Inventory::CountTotalUpgrades(bool onlyAffordable) {
  totalUpgrades = totalUpgradeCost = totalUpgradeXP = 0;
  affordableUpgrades.clear();
  if (onlyAffordable && ExperimentValue(EXP_AFFORDABLE_UPGRADES) == 1 && UserData::FinishedLoading()) {
    int budget = UserData::Instance->FreemiumCurrency();
    CardList cheapestFirst = upgradeableCards;
    std::stable_sort(cheapestFirst.begin(), cheapestFirst.end(), [](const auto* a, const auto* b) {
      return a->GetUpgradeCurrencyCost() < b->GetUpgradeCurrencyCost();
    });
    for (const PlayerInfoStatic* card : cheapestFirst) {
      int count = 0, unusedCost = 0, unusedExperience = 0;
      const int pending = card->GetPendingUpgrades(unusedCost, unusedExperience);
      for (int level = card->Level(); count < pending; ++level, ++count) {
        const int price = card->GetUpgradeCurrencyCost(level);
        if (budget < price) break;
        budget -= price;
        totalUpgradeCost += price;
        totalUpgradeXP += card->GetExperienceGains(level);
      }
      totalUpgrades += count;
      if (count > 0) affordableUpgrades.emplace_back(card, count);
    }
  } else {
    for (const PlayerInfoStatic* card : upgradeableCards) {
      int cost = 0, experience = 0;
      totalUpgrades += card->GetPendingUpgrades(cost, experience);
      totalUpgradeCost += cost;
      totalUpgradeXP += experience;
    }
  }
  onUpgradeCount();
}

bool Inventory::UpgradePlayer(const PlayerInfoStatic* requested, bool light) {
  const PlayerInfoStatic* card = requested ? GetPlayerInfoStatic(requested->id) : nullptr;
  if (!card || !card->IsUpgradeable() || !UserData::FinishedLoading()) return false;
  const Ref<UserData>& user = UserData::Instance;
  const int coins = card->GetUpgradeCurrencyCost(), copies = card->GetUpgradeCardCost();
  const int experience = card->GetExperienceGains();
  if (!user->Pay(UserData::Currency::Coins, coins)) return false;

  lastSeenLevels.emplace(card->id, card->Level());
  card->SetLevel(card->Level() + 1);
  card->SetCardCount(card->CardCount() - copies);
  if (light)
    OnPlayerChangeLight(card);
  else
    OnPlayerChange(card);
  user->SetExperiencePoints(user->ExperiencePoints() + experience);
  PlayerPrefsHandler::Instance()->SetSkipUpgradeTutorial(true);

  // Move the card to the end of the list, so that a batch upgrades all cards in turn.
  std::erase(upgradeableCards, card);
  if (card->IsUpgradeable()) upgradeableCards.push_back(card);
  if (!light) {
    OnNumUpgradeChange(int(upgradeableCards.size()));
    CountTotalUpgrades(true);
    user->CalculateUpgradeModifier();
  }
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "upgrade_card",
                              .game_mode = fmt::format("{}_0_0_{}_0", -coins, experience),
                              .end_state = fmt::format("{}_{}", card->id, copies),
                              .currentLevel = card->DisplayLevel()});
  OnUpgraded();
  return true;
}

void Inventory::UpgradeAllPlayers(Upgrades upgradesToPerform) {
  CardQuantities upgraded;
  const auto upgrade = [&](const PlayerInfoStatic* card) {
    if (!UpgradePlayer(card, /*light*/ true)) return false;
    ++upgraded[card];
    return true;
  };
  for (const auto& [card, count] : upgradesToPerform)
    for (int i = 0; i < count; ++i)
      if (!upgrade(card)) break;
  if (upgradesToPerform.empty())  // upgrade all cards in turn until the player can't pay for the next one
    while (!upgradeableCards.empty())
      if (!upgrade(upgradeableCards.front())) break;

  OnNumUpgradeChange(int(upgradeableCards.size()));
  CountTotalUpgrades(true);
  if (UserData::FinishedLoading()) UserData::Instance->CalculateUpgradeModifier();
  OnUpgradedAll(upgraded);
}

// Adds a card to those that the player owns, and to the new ones. `notify` also raises the events for new cards.
void Inventory::Unlock(const PlayerInfoStatic* card, bool notify) {
  card->SetIsLocked(false);
  if (notify)
    CheckAndAddToNewCards(card);
  else
    CheckAndAddToNewCardsLight(card);
  const CardReport::Values report = {
      .counter = "currency_grant", .type = "unlock_card", .end_state = std::to_string(card->id)};
  CardReport::Send("Search", report);
  if (card->rarity == "Legendary") CardReport::Send("Legendary_Unlocked", report);
}

void Inventory::AddCards(const PlayerInfoStatic* card, int numCardsToGive) {
  if (card->IsLocked()) {
    Unlock(card, /*notify*/ true);
    --numCardsToGive;  // the first copy unlocks the card
  }
  card->SetCardCount(card->CardCount() + numCardsToGive);
  OnPlayerChange(card);
  CountTotalUpgrades(true);
}

void Inventory::AddCards(const PlayerInfoStatic* card, int setCardCount, int setCardLevel) {
  card->SetCardCount(setCardCount);
  card->SetLevel(setCardLevel);
  if (card->IsLocked()) Unlock(card, /*notify*/ true);
  card->CheckIfIsUpgradeable();
  OnPlayerChange(card);
  CountTotalUpgrades(true);
}

void Inventory::RemoveCards(const PlayerInfoStatic* card, int numCardsToRemove) {
  if (card->IsLocked()) return;
  card->SetCardCount(card->CardCount() - numCardsToRemove);
  OnPlayerChange(card);
  CountTotalUpgrades(true);
}
