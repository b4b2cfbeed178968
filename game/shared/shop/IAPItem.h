#pragma once
#include "game/Game.h"

// What a product is, by a word of its id. Players' histories hold the ids, so they never change.
inline bool IsRacePass(const std::string& productId) { return productId.find("racepass") != std::string::npos; }
inline bool IsStarterPack(const std::string& productId) { return productId.find("starterpack") != std::string::npos; }

enum class PType { Consumable, NonConsumable, Subscription };

// A row of the purchase catalogue: what a product costs and gives, and for offers also when and to whom they are made.
struct IAPRawItem {
  std::string productID;    // of the store; its words decide what is granted, see PurchaseItemController
  std::string uniqueID;     // of the row; up to its first "_" it is the text tag of the product's name
  std::string productName;  // where no language is chosen
  // A name or number of PType. In the driving game a NonConsumable ends advertisements and gives nothing else.
  std::string productType;
  std::string platform;  // "Android", "IOS" or empty for all
  float price = 0;       // US dollars

  // What it gives
  int currency = 0;         // coins, diamonds, keys or attempts, by the kind of product
  int premiumCurrency = 0;  // diamonds of a package
  int freemiumCurrency = 0;
  std::string chestId, specialGrant;
  std::string pass;  // the season's pass that it brings, "race" or "feast"
  std::vector<int> emotes, avatars;
  bool notPremiumSubscription = false, notUnlimitedEnergy = false;
  int subscriptionDays = 0;  // for which it is paid at once

  // How it is shown
  // By which a button names it as its `productIndex`. Of an offer, the first arena where the shop picks it by itself.
  int standardUiPosition = 0;
  int salePercentage = 0, saleGraphic = 0, priority = 0;
  float saleValue = 0;
  std::string originalPrice;  // the product at full price
  std::string saleGroup, overridePrefab, promoString;
  bool saleGroupNameAsBanner = false, showChestAsItems = false;

  // When it is offered, and how often
  bool isSaleItem = false, popupOffer = false, popupNextSession = false, expireWithArena = false, showAllArenas = false,
       skipOfferedCheck = false, ignoreGracePeriod = false;
  int saleActiveMinutes = 0, reqTrophies = 0, maxTrophies = 0, popupAfterHours = 0, abtest = 0;
  int64_t startDateTicks = 0, endDateTicks = 0;      // UTC; 0 and 0: always
  int maxSalePurchases = 1, maxPurchasesAtOnce = 1;  // less than 0: no limit
  int collectionSaleCount = 0, collectionBunch = 0;
  std::string saleCollection;
};

FIELDS(IAPRawItem, productID, uniqueID, productName, productType, platform, price, currency, premiumCurrency,
       freemiumCurrency, chestId, specialGrant, pass, emotes, avatars, notPremiumSubscription, notUnlimitedEnergy,
       subscriptionDays, standardUiPosition, salePercentage, saleGraphic, priority, saleValue, originalPrice, saleGroup,
       overridePrefab, promoString, saleGroupNameAsBanner, showChestAsItems, isSaleItem, popupOffer, popupNextSession,
       expireWithArena, showAllArenas, skipOfferedCheck, ignoreGracePeriod, saleActiveMinutes, reqTrophies, maxTrophies,
       popupAfterHours, abtest, startDateTicks, endDateTicks, maxSalePurchases, maxPurchasesAtOnce, collectionSaleCount,
       collectionBunch, saleCollection)

// The same, ready for use.
struct IAPItem : IAPRawItem {
  IAPItem() = default;
  explicit IAPItem(IAPRawItem rawData);

  PType productType = PType::Consumable;  // in place of the text of that name
  int validCollectionSaleCount = 0;       // both are set while the game runs
  bool tempDouble = false;

  std::string ProductName() const;
  std::string ToString() const { return "IAPItem: " + productName + " (" + productID + ")"; }
  bool WithinTimeframe() const;  // between its dates; of several rows for a product, an order takes such a one first
  bool IsInSeason() const;       // the same, but a row that lacks one of the dates is always in season
  bool InCollection() const { return !saleCollection.empty(); }
  bool HasUniqueID() const { return !uniqueID.empty(); }
};

// The rows of a catalogue's text that are sold here. Throws when the text is not a catalogue.
std::vector<IAPItem> ReadCatalogue(const std::string& text);
