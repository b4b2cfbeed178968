#include "game/cards/store/shop/PurchaseChestButton.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"

REGISTER(PurchaseChestButton)

namespace {

// In gems. Only used if the daily deals can't be read. Otherwise, DEALS in tools/cards/data/tables.py sets the prices.
constexpr int legendaryDealPrice = 500;

struct SoldChest {
  const char* word;
  ChestType type, looksLike;
  int price;  // −1: the chest's own price
};
// The first entry whose `word` is part of `chestType` applies, so words come before shorter ones that they contain.
constexpr SoldChest soldChests[] = {
    {"daily", ChestType::SilverChest, ChestType::SilverChest, 0},
    {"new_legendary_deal", ChestType::NewLegendaryChest, ChestType::LegendaryChest, legendaryDealPrice},
    {"legendary_deal", ChestType::LegendaryChest, ChestType::LegendaryChest, legendaryDealPrice},
    {"gold", ChestType::GoldChest, ChestType::GoldChest, -1},
    {"platinum", ChestType::PlatinumChest, ChestType::PlatinumChest, -1},
    {"king", ChestType::KingChest, ChestType::KingChest, -1},
    {"lightning", ChestType::LightningChest, ChestType::LightningChest, -1},
};

std::string CardsIn(const ChestInfo& chest) {
  const std::pair<const char*, int> cards[] = {{"Common", chest.guaranteedCardsCommon + chest.newCardsCommon},
                                               {"Rare", chest.guaranteedCardsRare + chest.newCardsRare},
                                               {"Epic", chest.guaranteedCardsEpic + chest.newCardsEpic},
                                               {"Legendary", chest.guaranteedCardsLegendary + chest.newCardsLegendary}};
  std::string text;
  for (const auto& [rarity, count] : cards)
    if (count > 0) text += fmt::format("{}{}{}", text.empty() ? "" : "  ", RarityIcon(rarity), count);
  return text;
}

}  // namespace

void PurchaseChestButton::OnEnable() { Subscribe(UserData::OnTourChange, &PurchaseChestButton::SetInfo); }
void PurchaseChestButton::OnStart() { SetInfo(); }

void PurchaseChestButton::SetInfo() {
  if (!uiButton) uiButton = Get<Button>();
  if (!UserData::FinishedLoading()) return;
  const std::string words = LowerCase(chestType);
  const auto* sold = std::ranges::find_if(
      soldChests, [&](const SoldChest& chest) { return words.find(chest.word) != std::string::npos; });
  if (sold == std::end(soldChests)) {
    if (uiButton) uiButton->interactable = false;
    return LogError("[PurchaseChestButton] No chest is sold by the word \"{}\".", chestType);
  }
  const int arena = UserData::Instance->Arena();
  Chests& chests = *Chests::Instance();
  const ChestInfo* info = chests.GetChestInfo(sold->type, arena);
  chestId = int(sold->type);
  if (skipPriceSet)
    price = currentDailyPlayerDynamic->price;  // set each time, because a guide may have changed it below
  else if (sold->price >= 0)
    price = sold->price;
  else if (info)
    price = info->shopPrice;

  const int priceBeforeGuide = price;
  if (const auto* guides = MenuTutorialController::IfAvailable(); guides && guides->OverrideChestPrice(sold->type))
    price = guides->GetOverrideChestPrice(sold->type, price);
  if (info) {
    SetText(chestText, Chests::ChestName(*info));
    SetText(cardsText, CardsIn(*info));
  }
  Chests::SetChestSprite(sold->looksLike, chestSprite.Get());
  SetText(arenaText, Say("Arena {0}", arena + 1));
  ShowPart(freeContainer, price < 1);
  SetPriceText(priceBeforeGuide);
}

void PurchaseChestButton::SetPriceText(int priceBeforeGuide) {
  const bool bought = currentDailyPlayerDynamic && currentDailyPlayerDynamic->purchased;
  if (uiButton) uiButton->interactable = !bought;
  if (bought)
    SetText(priceText, Say("Purchased"));
  else if (price != priceBeforeGuide)
    SetText(priceText, fmt::format("<s>{}</s> {}", priceBeforeGuide, ShopPrices::Text(price, /*isGems*/ true)));
  else
    SetText(priceText, ShopPrices::Text(price, /*isGems*/ true));
}

void PurchaseChestButton::OverrideChestType(const std::string& overrideChestType, const DailyPlayerDynamic& deal) {
  ShowPart(chestShine, false);
  chestType = overrideChestType;
  currentDailyPlayerDynamic = deal;
  skipPriceSet = deal.price >= 0 && deal.generatedFromJson;
  SetInfo();
}

void PurchaseChestButton::OpenPurchaseChestWindow() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!ConnectionCheck() || !menus || !menus->chestWindowPrefab || !menus->contentContainer) return;
  Log("Chest ID: {}", chestId);
  Log("Price {}", price);
  ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType(chestId), UserData::Instance->Arena());
  if (!chest) return LogError("[PurchaseChestButton] There is no chest {}.", chestId);
  SceneObject* window = CopyObject(menus->chestWindowPrefab.Get(), menus->contentContainer.Get());
  // Only daily deals are marked as bought, and only this word tells them from other chests. Without it in its name, a
  // new kind of chest deal could be bought again and again.
  const bool dailyDeal = chestType.find("legendary_deal") != std::string::npos;
  if (auto* shown = window->GetInChildren<ChestPurchaseWindow>(Inactive::Include))
    shown->Initialize(*chest, price, chestSprite, /*showPurchaseButton*/ true, dailyDeal, ChestOrigin::Unassigned);
}
