#pragma once
#include "game/Game.h"

// A word in the product id tells the kind of product. Purchase histories contain the ids, so they never change.
inline bool IsRacePass(const std::string& productId) { return productId.find("racepass") != std::string::npos; }
inline bool IsStarterPack(const std::string& productId) { return productId.find("starterpack") != std::string::npos; }

enum class PType { Consumable, NonConsumable, Subscription };

// A row of the purchase catalogue: price and contents of a product, and for offers also when and to whom they are made.
struct IAPRawItem {
  std::string productID;    // id in the store; words in it decide what is granted, see PurchaseItemController
  std::string uniqueID;     // id of the row; the part before the first "_" is the text tag of the product's name
  std::string productName;  // used if there is no translation
  // Name or number of a PType. In the driving game, a NonConsumable removes ads and gives nothing else.
  std::string productType;
  std::string platform;  // "Android", "IOS" or empty for all
  float price = 0;       // US dollars

  // What it gives
  int currency = 0;         // coins, diamonds, keys or attempts, depending on the product
  int premiumCurrency = 0;  // diamonds in a package
  int freemiumCurrency = 0;
  std::string chestId, specialGrant;
  std::string pass;  // the season pass that it includes, "race" or "feast"
  std::vector<int> emotes, avatars;
  bool notPremiumSubscription = false, notUnlimitedEnergy = false;
  int subscriptionDays = 0;  // length of the period that is paid for

  // How it is shown
  // Buttons refer to a product by this number, as `productIndex`. For offers, it is the first arena where the shop
  // shows them automatically.
  int standardUiPosition = 0;
  int salePercentage = 0, saleGraphic = 0, priority = 0;
  float saleValue = 0;
  std::string originalPrice;  // id of the same product at full price
  std::string saleGroup, overridePrefab, promoString;
  bool saleGroupNameAsBanner = false, showChestAsItems = false;

  // When it is offered, and how often
  bool isSaleItem = false, popupOffer = false, popupNextSession = false, expireWithArena = false, showAllArenas = false,
       skipOfferedCheck = false, ignoreGracePeriod = false;
  int saleActiveMinutes = 0, reqTrophies = 0, maxTrophies = 0, popupAfterHours = 0, abtest = 0;
  int64_t startDateTicks = 0, endDateTicks = 0;      // UTC; both 0: always
  int maxSalePurchases = 1, maxPurchasesAtOnce = 1;  // below 0: no limit
  // Sales can belong to a collection. It offers up to `collectionBunch` of them, and then none until `popupAfterHours`
  // have passed, see SaleOffers.cpp. Nothing uses `collectionSaleCount` yet.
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

// A row of the catalogue, ready for use.
struct IAPItem : IAPRawItem {
  IAPItem() = default;
  explicit IAPItem(IAPRawItem rawData);

  PType productType = PType::Consumable;  // replaces the text of the same name
  // Set while the game runs: how many sales of collections could be offered when this one was chosen at random
  int validCollectionSaleCount = 0;
  // Nothing uses this yet.
  bool tempDouble = false;

  std::string ProductName() const;
  std::string ToString() const { return "IAPItem: " + productName + " (" + productID + ")"; }
  bool WithinTimeframe() const;  // between its dates; if a product has several rows, an order prefers such a row
  bool IsInSeason() const;       // the same, but also true if one of the dates is missing
  bool InCollection() const { return !saleCollection.empty(); }
  bool HasUniqueID() const { return !uniqueID.empty(); }
};

// Returns the rows of a catalogue that are sold here. Throws if `text` isn't a catalogue.
std::vector<IAPItem> ReadCatalogue(const std::string& text);
