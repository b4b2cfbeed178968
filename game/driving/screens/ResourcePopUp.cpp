#include "game/driving/screens/ResourcePopUp.h"

#include "engine/base/Format.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(ResourcePopUp)

namespace {

using Kind = ResourcePopUp::ResourceType;

std::string NameOfResource(Kind type) {
  switch (type) {
    case Kind::Fuel:
      return SayTagged("txtFuel", "Fuel");
    case Kind::Gem:
      return SayTagged("txtGems", "Gems");
    case Kind::Coins:
      return SayTagged("txtCoins", "Coins");
    case Kind::Keys:
      return SayTagged("txtKeys", "Keys");
  }
  return "";
}

struct KeyKind {
  const char* product;  // part of the product ids
  std::string name;
  const char* colour;
  std::shared_ptr<Texture> ResourcePopUp::* picture;
};
KeyKind KeyKindOf(ResourcePopUp::KeyType type) {
  using enum ResourcePopUp::KeyType;
  switch (type) {
    case Bronze:
      return {"bronzekeys", SayTagged("txtBronzeKeys", "Bronze Keys"), "bronze", &ResourcePopUp::bronzeKeySprite};
    case Silver:
      return {"silverkeys", SayTagged("txtSilverKeys", "Silver Keys"), "silver", &ResourcePopUp::silverKeySprite};
    case Gold:
      break;
  }
  return {"goldkeys", SayTagged("txtGoldKeys", "Gold Keys"), "gold", &ResourcePopUp::goldKeySprite};
}

// Packs with a single resource give its amount as `currency`, but some packs of diamonds as `premiumCurrency`.
int AmountOf(const IAPItem& item, Kind type) {
  return type == Kind::Gem && item.currency <= 0 ? item.premiumCurrency : item.currency;
}

bool Fits(const IAPItem& item, Kind type, ResourcePopUp::KeyType keyType) {
  if (Purchaser::BelongsToCardGame(item.productID)) return false;  // the card game has its own currencies
  const auto has = [&](const char* word) { return item.productID.find(word) != std::string::npos; };
  switch (type) {
    case Kind::Gem:
      return has("diamond") || has("gem");
    case Kind::Coins:
      return has("coin");
    case Kind::Keys:
      return has(KeyKindOf(keyType).product);
    case Kind::Fuel:
      break;  // not sold in the store
  }
  return false;
}

}  // namespace

const IAPItem* ResourcePopUp::ClosestProduct(const std::vector<IAPItem>& products, ResourceType type, KeyType keyType,
                                             int missingAmount) {
  const IAPItem *smallestSufficient = nullptr, *largest = nullptr;
  for (const IAPItem& item : products) {
    const int amount = AmountOf(item, type);
    if (item.productID.empty() || !Fits(item, type, keyType)) continue;
    const bool sufficient = amount > 0 && amount >= missingAmount;
    if (sufficient && (!smallestSufficient || amount < AmountOf(*smallestSufficient, type))) smallestSufficient = &item;
    if (!largest || amount > AmountOf(*largest, type)) largest = &item;
  }
  return smallestSufficient ? smallestSufficient : largest;
}

int ResourcePopUp::FindClosestIAPAmount(ResourceType type, int missingAmount) {
  const Purchaser* purchaser = Purchaser::instance.Get();
  if (!purchaser || purchaser->iapItems.empty()) {
    LogWarning("ResourcePopUp: Purchaser.instance or iapItems is null");
    return 0;
  }
  closestIAPProductId.clear();
  const IAPItem* product = ClosestProduct(purchaser->iapItems, type, currentKeyType, missingAmount);
  if (!product) {
    if (type == ResourceType::Keys)
      LogWarning(
          "ResourcePopUp: No {0} key IAPs found! You may need to add {0} key packages to your IAP configuration.",
          std::string(NameOf(currentKeyType)));
    return 0;
  }
  closestIAPProductId = product->productID;
  const int amount = AmountOf(*product, type);
  if (amount < missingAmount) Log("ResourcePopUp: New largest match - {} with {}", product->productID, amount);
  return amount;
}

void ResourcePopUp::SetResourceText(int amount, const std::string& context) {
  if (currentResourceType == ResourceType::Keys) return SetResourceText(amount, KeyType::Bronze);
  Report("appears");
  PurchaseGameMode = context;
  ShowMissing(amount, NameOfResource(currentResourceType));
}

void ResourcePopUp::SetResourceText(int amount, KeyType keyType) {
  currentKeyType = keyType;
  if (currentResourceType != ResourceType::Keys) {
    PurchaseGameMode = "upgrade_pinch";
    return;
  }
  PurchaseGameMode = "crates_pinch";
  Report("appears");
  const KeyKind kind = KeyKindOf(keyType);
  resourceColor = Theme::ColourNamed(kind.colour);
  ShowMissing(amount, kind.name);
  if (!keyImage) return;
  keyImage->picture = this->*kind.picture;
  keyImage->colour = resourceColor;
}

void ResourcePopUp::ShowMissing(int amount, const std::string& name) {
  FindClosestIAPAmount(currentResourceType, amount);
  const std::string missing = Format("<color={0}>{1:N0} {2}</color>", Theme::CodeOf(resourceColor), amount, name);
  SetText(resourceText, SayTagged("txtMissingResource", "You are missing {0}.", missing));
  UpdatePurchaseButton();
}

void ResourcePopUp::UpdatePurchaseButton() {
  if (!purchaseButton) return;
  if (closestIAPProductId.empty())
    return LogWarning("ResourcePopUp: No closest IAP found, CarPurchaseButton will use its default productId");
  purchaseButton->productId = closestIAPProductId;
  purchaseButton->SetInfo();
}

int ResourcePopUp::GetShopSection(ResourceType type) {
  static const std::map<ResourceType, int> sections = {{ResourceType::Gem, CurrencyShopPopup::DiamondSection},
                                                       {ResourceType::Coins, CurrencyShopPopup::CoinSection},
                                                       {ResourceType::Keys, CurrencyShopPopup::KeysSection}};
  return LookupOr(sections, type, CurrencyShopPopup::OfferSection);
}

void ResourcePopUp::OpenShop(ResourceType type) {
  CurrencyShopPopup* shop = CanvasManager::Instance()->newShopPopUp.Get();
  if (!Remote().UseNewShop2025 || !shop) return;
  Hide();
  shop->OpenShop(CanvasManager::Instance()->currentUIState);
  shop->ScrollToSection(GetShopSection(type));
}

void ResourcePopUp::OnPressedMoreOffers() {
  Report("more_offers");
  OpenShopForCurrentResource();
}

void ResourcePopUp::OnPressedClose() {
  Report("X");
  if (animator)
    animator->Play("GenericWindow_2025_Disappear");
  else
    Hide();
}

void ResourcePopUp::Report(const char* type) const {
  const bool keys = currentResourceType == ResourceType::Keys;
  Assets::Scripts::PlayerStat::Report("Join Group", {.counter = keys ? "crates_pinch_popup" : "upgrading_pinch_popup",
                                                     .type = type,
                                                     .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}
