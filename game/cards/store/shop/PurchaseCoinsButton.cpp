#include "game/cards/store/shop/PurchaseCoinsButton.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(PurchaseCoinsButton)
REGISTER(CurrencyExchange)

void PurchaseCoinsButton::Init(const CurrencyXcInfo& entry, const DailyPlayerDynamic* deal) {
  if (!uiButton) uiButton = Get<Button>();
  cost = entry.cost;
  payout = entry.payout;
  const std::string ads = Free() && deal ? ShopPrices::AdsLeft(*deal) : "";
  const bool available = !deal || !deal->purchased || !ads.empty();
  SetText(payoutText, Format("{0:#,#}", payout));
  SetText(descriptionText, Say(entry.title));
  SetText(priceTMPText, available ? ShopPrices::Text(cost, /*isGems*/ true) : Say("Purchased"));
  SetText(watchAdText, ads);
  if (activeImage && size_t(entry.imageIndex) < resourceImages.size())
    activeImage->picture = resourceImages[entry.imageIndex];
  ShowPart(watchAdObj, !ads.empty());
  ShowPart(freeContainer, Free());
  ShowPart(checkMark, !available);
  if (uiButton) uiButton->interactable = available;
  object->SetActive(true);
}

void PurchaseCoinsButton::PurchaseCoins() {
  if (!ConnectionCheck()) return;
  if (Free()) {
    if (DailyDeals::Instance) DailyDeals::Instance->ClaimFreeDeal();
    return;
  }
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !menus->contentContainer || !currencyWindowPrefab) return;
  Copy(currencyWindowPrefab.Get(), menus->contentContainer.Get())
      ->Initialize({.image = activeImage,
                    .description = descriptionText ? descriptionText->Words() : "",
                    .payoutText = Format("{0:#,#}", payout),
                    .payout = payout,
                    .price = cost});
}

bool CurrencyExchange::LoadCatalog() {
  CurrencyXcCatalog parsed;
  AssetManager* assets = AssetManager::IfAvailable();
  const auto text = assets ? assets->LoadCurrencyXcData() : std::nullopt;
  if (!text || !Guard("[CurrencyExchange] data", [&] { FromText(*text, "currencyExchange", parsed); })) return false;
  catalog = std::move(parsed);
  return true;
}

void CurrencyExchange::DisplayCatalog() {
  if (!exchangePrefab) return;
  for (const CurrencyXcInfo& entry : catalog.entries) Copy(exchangePrefab.Get(), object)->Init(entry);
}

void CurrencyExchange::OnStart() {
  if (LoadCatalog()) DisplayCatalog();
}
