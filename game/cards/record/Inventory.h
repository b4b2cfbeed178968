#pragma once
#include <deque>

#include "game/cards/record/CardCatalogue.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/Singleton.h"

struct CardItem;
struct ChestInfo;
enum class CardType : int;
enum class ChestOrigin : int;
enum class ChestType : int;

// The cards of a line-up: for each kind its places, null where one is empty.
using Roster = OrderedMap<std::string, CardList>;

// All cards of the game and the player's progress with them. Ask FinishedLoading() first.
//   Inventory.cpp: the state of the cards, line-ups, new cards
//   InventoryLoading.cpp: loading and storing
//   InventoryUpgrades.cpp: copies and levels
//   InventoryChests.cpp: what a chest holds
//   InventoryLookups.cpp: questions about cards, and how reports name them
class Inventory : public Singleton<Inventory> {
 public:
  static constexpr int numRosters = PlayerInfoDynamic::lineUps;
  static constexpr int numVipRosters = 1;        // the last ones are for owners of the season's pass
  static constexpr int numCardsInRoster = 5;     // one of each kind
  static constexpr int numCardsInTracking = 16;  // at most, in a report
  static constexpr const char* EXP_AFFORDABLE_UPGRADES = "onlyAffordableUpgrades";  // an experiment
  static const std::map<std::string, std::string> PlayerTypeFormat;                 // a short code for each kind

  static inline Event<const PlayerInfoStatic*> OnPlayerChange;       // copies, lock, level or place; null: of any card
  static inline Event<const PlayerInfoStatic*> OnPlayerChangeLight;  // one of many upgrades at once
  static inline Event<int> OnNumUpgradeChange;                       // how many cards can be upgraded
  static inline Event<> OnUpgraded;                                  // a card by one level
  static inline Event<const CardQuantities&> OnUpgradedAll;          // many at once: by how many levels each
  static inline Event<int> OnNumNewCardChange;                       // how many are new
  static inline Event<> OnNewCards;                                  // some have come
  static inline bool shouldSaveJson = false;                         // with the next write

  OrderedMap<int, const PlayerInfoStatic*> playerInfoStaticDictionary;  // by id, in the order of the catalogue
  std::map<int, PlayerInfoDynamic*> playerInfoDynamicDictionary;        // what the player has, by id of the card
  CardList playerInfoStatic;                                            // the catalogue
  UpgradeInfoData upgradeInfo;
  std::vector<InventoryInfo> inventories;
  std::map<std::string, InventoryInfo> inventoryInfoDictionary;  // by kind
  std::vector<std::string> cardTypes;                            // kinds, as they first occur
  std::map<std::string, PlayerTypeInfo> playerTypeInfoDictionary;
  std::vector<Roster> rosters;
  CardList newCards, upgradeableCards;
  std::map<int, int> levelsBefore;  // by id, of the cards that have grown since the player saw them in a match
  bool inventoryLoading = false;

  static bool FinishedLoading();
  static const InventoryInfo* FirstInventory();
  static void OnPlayerChanged(const PlayerInfoStatic* card) { OnPlayerChange(card); }
  // Sorts commons first, and a card that its chest names (`isGrant`) behind the others of its rarity.
  static float RarityOrder(const std::string& rarity, bool isGrant);
  int MaxLevel() const { return upgradeInfo.maxLevel; }
  void SetMaxLevel(int level) { upgradeInfo.maxLevel = level; }

  // Line-ups
  static bool NeedsPass(int roster) { return roster >= numRosters - numVipRosters; }
  int selectedRoster() const;  // the first one when the pass for the chosen one has ended
  void SetSelectedRoster(int index);
  Roster& roster();  // the selected one; empty before the cards are loaded

  // New cards
  void CheckAndAddToNewCards(const PlayerInfoStatic* card);
  void ViewedNewCard(const PlayerInfoStatic* card);

  // Loading and storing
  void ReloadInventory(bool immediate);  // whatever it says: now, or after the load that is under way
  static void SetInventoryFromJson(const std::string& json);
  static std::string GetInventoryJson();
  static void SaveInventoryFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  static void SaveInventoryFromCloud(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  void DeleteInventory();
  void SavePlayerInfoDynamicCatalog();
  void GenerateNewPlayerInfoDynamicCatalog();

  // Copies and levels
  using Upgrades = std::vector<std::pair<const PlayerInfoStatic*, int>>;  // how many levels of each card
  Upgrades affordableUpgrades;
  int totalUpgradeCost = 0, totalUpgradeXP = 0, totalUpgrades = 0;  // of all that can be upgraded
  Action<> onUpgradeCount;                                          // they were counted again
  int GetDisplayLevel(const std::string& rarity, int level, int maxUpgrade) const;
  void CheckAndAddToUpgradeableCards(const PlayerInfoStatic* card);
  void CountTotalUpgrades(bool onlyAffordable);
  // False: copies or coins are missing. `light` is for one of many: the caller counts and tells when all are done.
  bool UpgradePlayer(const PlayerInfoStatic* card, bool light = false);
  void UpgradeAllPlayers(Upgrades upgradesToPerform = {});
  void AddCards(const PlayerInfoStatic* card, int numCardsToGive);
  // Sets instead of adding: the card has so many spare copies and this level, whatever it had. A level never falls.
  void AddCards(const PlayerInfoStatic* card, int setCardCount, int setCardLevel);
  void RemoveCards(const PlayerInfoStatic* card, int numCardsToRemove);

  // Chests: the player gets at once what they hold.
  struct BonusCards {
    int id = 0, quantity = 0;
    bool replaces = false;  // as many of the chest's own cards
  };
  static inline Event<ChestType, std::vector<BonusCards>&> OnChestOpening;  // whoever hears it may add cards
  struct ChestRoll {
    int coins = 0, gems = 0;
    CardQuantities cards;
    std::vector<int> grantedIds;  // cards that the chest names
  };
  struct OpenedChests {  // of one kind, all at once
    ChestInfo& chest;
    ChestType type;
    CardQuantities cards;
    int coins, gems, arena;
    ChestOrigin origin;
    int count;
  };
  static inline Event<const OpenedChests&> OnChestsOpened;  // for the screen that shows what was in them
  void AddCardsAtRandom(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId, CardType typeOfCards,
                        ChestOrigin origin, const std::string& chestOriginSuffix = {}, int openTimes = 1);
  ChestRoll RollChestOpen(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId, CardType typeOfCards,
                          ChestOrigin origin);
  void AddCardsByType(ChestInfo& chestInfo, CardQuantities& playerCardsAndCount, int arenaId, CardType cardType,
                      ChestOrigin origin);
  void AddCardsToChest(CardQuantities& playerCardsAndCount, int totalCards, int cardSplit, CardList& poolOfCards,
                       ChestOrigin origin);
  void AddTutorialCards(const CardList& poolOfAvailableCards, CardQuantities& playerCardsAndCount);
  // Neither `origin` nor `arenaId` changes anything.
  void RemoveGuaranteedCards(ChestInfo& chestInfo, ChestOrigin origin, int arenaId, int cardID, int cardQuantity);
  static void ResetGuaranteeReduction(ChestInfo& chestInfo);
  std::vector<StandardModule::ExtensionMethods::Seed> ChestSeedParams(ChestOrigin origin);  // of the next draw

  // Cards by their id. One that does not exist is not owned, and has no copies.
  const PlayerInfoStatic* GetPlayerInfoStatic(int id) const;
  bool IsPlayerUnlocked(int id) const;
  int GetPlayerCopies(int id) const;
  int GetPlayerLevel(int id) const;
  bool IsPlayerUpgradeable(int id) const;
  bool IsPlayerInActiveRoster(int id, int slot = -1);  // at that place within its kind; −1: at any
  // The card that would add most to the line-up in place of one of its kind; none while all there are the best.
  const PlayerInfoStatic* StrongestWaiting();

  // Choices among all cards
  CardList GetValidPlayersForEvent(const CardList& cards, bool useDefaultInventory,
                                   const std::vector<int>& validPlayers) const;
  CardList GetValidPlayersForInventory(const CardList& cards) const;
  const PlayerInfoStatic* GetNonSelectedPlayer() const;
  std::string GetBestRoster() const;
  // Of a rarity, `cardClass`. With `inclusions` only those count, whatever their arena.
  CardList GetPoolOfAvailableCards(const std::string& cardClass, int arenaId, ChestOrigin origin,
                                   const CardList* exclusions = nullptr, const CardList* inclusions = nullptr,
                                   bool unownedCardsOnly = false, bool skipUnownedCheck = false);
  CardList GetPoolOfCards(int arenaId);
  CardList GetAllPoolOfCards(int arenaId, bool nonDiscoverble);
  // The pool alone says which cards there are, whatever `arenaId` and `origin` are.
  const PlayerInfoStatic* GetRandomAvailableCard(const std::string& cardClass, int arenaId, ChestOrigin origin,
                                                 int& cardId, const std::string& cardPool = {});
  // True for the number of a card. For a rarity it draws one now, and says false; then `cardId` is −1 if there is none.
  // Any other word gives the first card, 0.
  bool ParseCardRewardID(const std::string& rewardId, int& cardId, const std::string& cardPool = {});
  CardList GetPlayersUnlockedAtArena(int arena) const;
  std::pair<int, int> GetCollectionProgress() const;  // cards owned, and cards that can be owned

  // How reports name the cards of a reward
  static std::string GetEndStateCardString();
  static std::string GetEndStateCardString(const std::string& cardID, const std::string& cardCount);
  static std::string GetEndStateCardString(int cardID, int cardCount);
  static std::string GetEndStateCardString(const std::string& cardID, int cardCount);
  static std::string GetEndStateCardString(int cardID, const std::string& cardCount);
  static std::string GetEndStateCardString(const std::deque<CardItem>& cardQueue);
  static std::string UpdateEndStateCardString(std::string current, int count);

  void OnCreate() override;
  void OnLateUpdate() override;
  void OnDestroy() override { SaveDue(); }
  MEMBERS(Inventory, Component, ReloadInventory)

 private:
  struct Texts;  // the catalogue and the player's cards, as read

  // Loading
  void LoadInventory();
  Texts ReadTexts();
  static PlayerInfoDynamicCatalog ReadState();
  void TakeCatalogue(Texts& texts);
  void ProcessInventoryData();
  void AddMissingState();
  void PlaceInRosters(const PlayerInfoStatic* card, PlayerInfoDynamic& state);
  void FillRosters();
  void GiveStarter(const PlayerInfoStatic* card, PlayerInfoDynamic& state);
  bool AssignPlayerToNextSlot(int roster, const PlayerInfoStatic* card);
  static PlayerInfoDynamic CreatePlayerInfoDynamic(const PlayerInfoStatic& card);
  void SaveDue();  // passes changed cards to FileSave

  void CheckAndAddToNewCardsLight(const PlayerInfoStatic* card);
  void TriggerNumNewCardChange();
  void Unlock(const PlayerInfoStatic* card, bool notice);
  void RemoveFromUpgradeableCards(const PlayerInfoStatic* card);
  friend struct PlayerInfoStatic;

  std::optional<PlayerInfoDynamicCatalog> playerInfoDynamicCatalog;
  std::string inventoryDynamicText;  // set by SetInventoryFromJson, for the next load
  bool finishedLoading = false, needsReload = false;
  double retryAt = 0;  // when a load that failed is tried again
};
