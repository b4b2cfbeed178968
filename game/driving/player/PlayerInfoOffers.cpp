#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Settings.h"

using Assets::Scripts::PlayerStat;

void PlayerInfo::RecordPurchase(const std::string& skuID) {
  userData->purchasedIAPData.Change([&](PurchasedIAPData& data) { data.AddPurchasedSkuID(skuID); });
  SaveFileManager::SaveNow();
}

// Purchases are granted as soon as the save data is loaded.
void PlayerInfo::OfferPurchased(const std::string& skuID, int currency, int premiumCurrency) {
  AddUserDataInitializedCallback([=, this] {
    AddCurrency(ResourceType::Diamond, premiumCurrency);
    AddCurrency(ResourceType::Coin, currency);
    RecordPurchase(skuID);
  });
}

void PlayerInfo::KeyOfferPurchased(const std::string& skuID, int bronzeKeys, int silverKeys, int goldKeys) {
  AddUserDataInitializedCallback([=, this] {
    AddCurrency(ResourceType::BronzeKey, bronzeKeys);
    AddCurrency(ResourceType::SilverKey, silverKeys);
    AddCurrency(ResourceType::GoldKey, goldKeys);
    RecordPurchase(skuID);
  });
}

void PlayerInfo::StarterPackPurchased(const std::string& productId) {
  const bool isPack1 = productId.find("starterpack.02") != std::string::npos;
  if (!isPack1 && productId.find("starterpack.01") == std::string::npos)
    return LogError("[PlayerInfo] {} was paid for, but nothing here says what it holds", productId);
  AddUserDataInitializedCallback([=, this] {
    const int keys = isPack1 ? NUM_STARTER_PACK_1_BRONZE_KEYS : 0,
              coins = isPack1 ? NUM_STARTER_PACK_1_COINS : NUM_STARTER_PACK_2_COINS,
              diamonds = isPack1 ? NUM_STARTER_PACK_1_DIAMONDS : NUM_STARTER_PACK_2_DIAMONDS,
              car = isPack1 ? STARTER_PACK_1_CAR_ID : STARTER_PACK_2_CAR_ID;
    AddCurrency(ResourceType::BronzeKey, keys);
    AddCurrency(ResourceType::Coin, coins);
    AddCurrency(ResourceType::Diamond, diamonds);
    AddCarOrCopy(car);
    PlayerStat::Report("Search", {.counter = "currency_grant",
                                  .type = "purchase",
                                  .type_2 = productId,
                                  .game_mode = PlayerStat::CarAndSkin(),
                                  .game_mode_2 = fmt::format("{}_{}_none", car, GetCarLevel(car)),
                                  .end_state = AllAmounts({{ResourceType::Coin, coins},
                                                           {ResourceType::Diamond, diamonds},
                                                           {ResourceType::BronzeKey, keys}})});
  });
}

void PlayerInfo::AddFreeBonusSubscriptionCar(const std::string& productId) {
  if (productId.find("subscription.01") != std::string::npos)
    AddUserDataInitializedCallback([this] { AddCarOrCopy(SUBSCRIPTION_BONUS_CAR_ID); });
}

// Returns the cheapest package that the player hasn't bought yet. The first zone features one package, and each further
// zone one more. Once the player has bought those, returns an empty string. OfferPanels.cpp recognises packages by the
// same part of their ids. "package.03.199" is left out; the catalogue doesn't have it at present.
std::string PlayerInfo::SaleSkuToShow() const {
  if (!userData || !Purchaser::instance) return "";
  const std::string package = services::Settings::Text("store.prefix") + "package.03";
  std::vector<IAPItem> offers;
  for (const IAPItem& item : Purchaser::instance->iapItems)
    if (item.productID.find(package) != std::string::npos && item.productID != package + ".199") offers.push_back(item);
  std::stable_sort(offers.begin(), offers.end(), [](const IAPItem& a, const IAPItem& b) { return a.price < b.price; });
  for (size_t i = 0; i < offers.size(); ++i) {
    if (!userData->purchasedIAPData->IsSkuIDAlreadyPurchased(offers[i].productID)) return offers[i].productID;
    if (int(i) >= CurrentZoneId()) return "";
  }
  return offers.empty() ? "" : offers.back().productID;  // with fewer packages than zones, the last one stays on sale
}

void PlayerInfo::ScheduleNotification(int notificationId, const std::string& type) {
  if (userData) userData->ScheduledNotifications.Change([&](auto& planned) { planned[notificationId] = type; });
}
void PlayerInfo::DeleteNotificaiton(int notificationId) {
  if (userData)
    userData->ScheduledNotifications.Change([&](auto& planned) { return planned.erase(notificationId) > 0; });
}

void PlayerInfo::Rating() {
  QvGameManager* manager = QvGameManager::IfAvailable();
  if (!manager) return;
  manager->ShowRatePopup();
  PlayerStat::Report("Rating", {.counter = "rate_me", .type = "view"});
}
