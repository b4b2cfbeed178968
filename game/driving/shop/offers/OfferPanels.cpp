#include "game/driving/shop/offers/OfferPanels.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "services/Settings.h"

REGISTER(StarterPackUI)
REGISTER(StarterPackOffer)
REGISTER(SalePanel)
REGISTER(OfferPanel)
REGISTER(OfferPanelNewShop)
REGISTER(OffersTab)

namespace {

constexpr const char *firstPackId = "starterpack.02.199", *secondPackId = "starterpack.01.499";  // numbered backwards

// Contents of the starter packs, as granted by PlayerInfo::StarterPackPurchased, and the discount shown. Other products
// use the amounts in the catalogue. A new pack also needs a duration in StarterPackScreenManager.cpp and a line in
// ShowCurrentOffer().
struct PackContents {
  const char* product;
  int coins, diamonds, keys, percentage;
};
constexpr PackContents packContents[] = {
    {secondPackId, PlayerInfo::NUM_STARTER_PACK_2_COINS, PlayerInfo::NUM_STARTER_PACK_2_DIAMONDS, 0, 60},
    {firstPackId, PlayerInfo::NUM_STARTER_PACK_1_COINS, PlayerInfo::NUM_STARTER_PACK_1_DIAMONDS,
     PlayerInfo::NUM_STARTER_PACK_1_BRONZE_KEYS, 50}};

const PackContents* ContentsOf(const std::string& productId) {
  for (const PackContents& pack : packContents)
    if (productId.find(pack.product) != std::string::npos) return &pack;
  return nullptr;
}

void WriteNumber(const Ref<Text>& text, int number) { SetText(text, Format("{0:N0}", number)); }
const IAPItem* FindOffer(const std::string& productId) {
  const int index = Purchaser::instance && !productId.empty() ? Purchaser::GetItemIndex(productId) : -1;
  return index < 0 ? nullptr : &Purchaser::instance->iapItems[index];
}

}  // namespace

void StarterPackUI::SetStarterPackData(const IAPItem* itemToShow, const std::string& productId, TimeSpan timeRemaining,
                                       bool isDebugMode) {
  if (!itemToShow) return LogError("StarterPackUI: IAPItem is null for productId: {}", productId);
  const PackContents catalogue{"", itemToShow->currency, itemToShow->premiumCurrency, 0, itemToShow->salePercentage};
  const PackContents* known = ContentsOf(productId);
  const PackContents& pack = known ? *known : catalogue;
  WriteNumber(starterPackCoinText, pack.coins);
  WriteNumber(starterPackDiamondText, pack.diamonds);
  WriteNumber(starterPackKeysText, pack.keys);
  ShowPart(keysObject, pack.keys > 0);
  SetText(starterPackSalePercentageText, Say("{0}% OFF", pack.percentage));
  if (isDebugMode && timeRemaining <= TimeSpan{})  // testers see an example
    timeRemaining = TimeSpan::Days(5) + TimeSpan::Hours(10) + TimeSpan::Minutes(30);
  SetText(starterPackTimerText, OfferTimeText(timeRemaining));

  if (!starterPackPurchaseButton) return;
  starterPackPurchaseButton->productId = productId;
  starterPackPurchaseButton->originalProductId.clear();
  if (starterPackPurchaseButton->originalTMPText) starterPackPurchaseButton->originalTMPText->object->SetActive(false);
  starterPackPurchaseButton->SetInfo();
}

void StarterPackOffer::OnEnable() {
  const std::string id = services::Settings::Text("store.prefix") + productId;
  view->SetStarterPackData(FindOffer(id), id, StarterPackScreenManager::GetCurrentStarterPackTimeRemaining(),
                           /*isDebugMode*/ false);
}

void SalePanel::SetSaleSKU() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const IAPItem* item = FindOffer(player ? player->SaleSkuToShow() : "");
  ShowPart(nothingOnOffer, !item);
  ShowSale(item);
  if (!item) return carPurchaseButton->SetInteractable(false);
  const std::string& title = Remote().saleTitleText;
  SetText(saleTitle, title.empty() ? Say("TIER SALE") : Say(title));
  WriteNumber(coinCurrencyText, item->currency);
  WriteNumber(diamondCurrencyText, item->premiumCurrency);
  SetText(salePercentageText, PercentText(item->salePercentage));
  carPurchaseButton->productId = item->productID;
  carPurchaseButton->originalProductId = item->originalPrice;  // an id, despite its name
  if (carPurchaseButton->originalTMPText) carPurchaseButton->originalTMPText->object->SetActive(true);
  carPurchaseButton->SetInfo();
}

void OfferPanel::OnEnable() {
  SetSaleSKU();
  const int pack = StarterPackScreenManager::GetCurrentStarterPack();
  const TimeSpan left = StarterPackScreenManager::GetCurrentStarterPackTimeRemaining();
  StarterPackScreen* const screens[] = {starterPack1Screen.Get(), starterPack2Screen.Get()};
  const StarterPackScreen* current = pack < 0 ? nullptr : screens[pack - 1];
  for (StarterPackScreen* screen : screens) {
    if (!screen) continue;
    if (screen == current)
      screen->Show(left);
    else
      screen->Hide();
  }
  ShowPart(repeatingOfferPanel, !current);  // the popup of a starter pack replaces it
}

void OfferPanel::OnUpdate() {
  if (!nothingOnOffer || !nothingOnOffer->ActiveSelf()) carPurchaseButton->SetInfo();
}

std::string OfferPanelNewShop::GetCurrentModeString() const {
  constexpr const char* names[] = {"Normal", "Starter Pack 1", "Starter Pack 2"};
  return currentTestMode >= 0 && currentTestMode < int(std::size(names)) ? names[currentTestMode] : "Unknown";
}

void OfferPanelNewShop::OnEnable() {
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Add(this, &OfferPanelNewShop::OnItemPurchased);
  ShowCurrentOffer();
}

void OfferPanelNewShop::OnDisable() {
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Remove(this, &OfferPanelNewShop::OnItemPurchased);
}

void OfferPanelNewShop::OnUpdate() {
  const std::pair pack(StarterPackScreenManager::GetCurrentStarterPack(),
                       OfferTimeText(StarterPackScreenManager::GetCurrentStarterPackTimeRemaining()));
  const bool hasChanged = pack != shownPack;
  shownPack = pack;
  if (hasChanged) ShowCurrentOffer();
  if (regularSaleUI && regularSaleUI->Active()) carPurchaseButton->SetInfo();
}

void OfferPanelNewShop::RefreshOffer() {
  ShowPart(discountsGO, currentTestMode == 0);
  ShowPart(saleTitle, currentTestMode == 0);
  ShowCurrentOffer();
}

void OfferPanelNewShop::ShowCurrentOffer() {
  SetText(timerText, OfferTimeText(StarterPackScreenManager::GetCurrentStarterPackTimeRemaining()));
  const int pack = currentTestMode == 0 ? StarterPackScreenManager::GetCurrentStarterPack() : currentTestMode;
  const std::string prefix = services::Settings::Text("store.prefix");
  if (pack == 1) return SetStarterPackSKU(prefix + firstPackId, /*spriteIndex*/ 1);
  if (pack == 2) return SetStarterPackSKU(prefix + secondPackId, /*spriteIndex*/ 0);
  if (currentTestMode == 0) SetSaleSKU();
}

// The sprites are in the order of the ids, so 1 belongs to the first pack and 0 to the second.
void OfferPanelNewShop::SetStarterPackSKU(const std::string& starterPackProductId, int spriteIndex) {
  const IAPItem* item = FindOffer(starterPackProductId);
  if (!item) {
    LogWarning("[OfferPanelNewShop] the catalogue has no {}", starterPackProductId);
    return carPurchaseButton->SetInteractable(false);
  }
  ShowPart(nothingOnOffer, false);
  ShowPart(regularSaleUI, false);
  ShowPart(discountsGO, false);
  ShowPart(saleTitle, false);
  if (timerText) timerText->object->Parent()->SetActive(true);
  const bool isFirstPack = spriteIndex == 1;
  StarterPackUI& shown = isFirstPack ? *starterPack1UI : *starterPack2UI;
  StarterPackUI& hidden = isFirstPack ? *starterPack2UI : *starterPack1UI;
  hidden.Hide();
  shown.SetStarterPackData(item, starterPackProductId, StarterPackScreenManager::GetCurrentStarterPackTimeRemaining(),
                           currentTestMode != 0);
  shown.Show();
  if (!offerImage || size_t(spriteIndex) >= starterPackSprites.size()) return;
  offerImage->picture = starterPackSprites[spriteIndex];
  offerImage->object->SetActive(true);
}

void OfferPanelNewShop::ShowSale(bool isOnSale) {
  starterPack1UI->Hide();
  starterPack2UI->Hide();
  ShowPart(regularSaleUI, isOnSale);
  ShowPart(discountsGO, isOnSale);
  ShowPart(saleTitle, isOnSale);
  if (timerText) timerText->object->Parent()->SetActive(false);
  ShowPart(plusTxt, isOnSale);
  if (!offerImage) return;
  if (fallbackOfferSprite) offerImage->picture = fallbackOfferSprite;
  offerImage->object->SetActive(isOnSale && fallbackOfferSprite);
}

void OfferPanelNewShop::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                        const services::Product&) {
  const std::string& id = item.productID;
  if (IsStarterPack(id)) {
    CanvasManager* canvas = CanvasManager::IfAvailable();
    if (!canvas) return;
    if (canvas->processingTransaction) canvas->processingTransaction->SetActive(false);
    canvas->Run(ShowBoughtCar());
  } else if (id.find(services::Settings::Text("store.prefix") + "package.03") != std::string::npos) {
    // A discounted package. PlayerInfo::SaleSkuToShow recognises them by the same part of the id.
    RefreshOffer();
  }
}

// Closes the shop. In the garage, the player then sees the new car. During a race, the race just goes on.
Routine OfferPanelNewShop::ShowBoughtCar() {
  co_await RealSeconds(0.5f);
  CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas) co_return;
  if (canvas->newShopPopUp && canvas->newShopPopUp->object->Active()) canvas->newShopPopUp->CloseShop();
  if (GameplayManager::Instance()->gameState == GameState::IN_GARAGE) canvas->SwitchToGarage(nullptr);
}
