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

// The cards of a line-up: the slots for each card type, null where a slot is empty.
using Roster = OrderedMap<std::string, CardList>;

// Keeps all cards of the game and the player's progress with them. Check FinishedLoading() first. In function names
// here, a "player" is a card, as in IsPlayerUnlocked(), and a "roster" is a line-up: the cards that are taken into a
// match.
//   Inventory.cpp: the state of the cards, line-ups, new cards
//   InventoryLoading.cpp: loading and saving
//   InventoryUpgrades.cpp: copies and levels
//   InventoryChests.cpp: what a chest holds
//   InventoryLookups.cpp: finding cards, and listing them in reports
class Inventory : public Singleton<Inventory> {
 public:
  static constexpr int numRosters = PlayerInfoDynamic::lineUps;
  static constexpr int numVipRosters = 1;        // the last ones, which require the season pass
  static constexpr int numCardsInRoster = 5;     // one of each type
  static constexpr int numCardsInTracking = 16;  // listed in a report, at most
  static constexpr const char* EXP_AFFORDABLE_UPGRADES = "onlyAffordableUpgrades";  // name of an experiment
  static const std::map<std::string, std::string> PlayerTypeFormat;                 // a short code for each card type

  // The card's copies, lock, level or slot have changed. Null: any card may have changed.
  static inline Event<const PlayerInfoStatic*> OnPlayerChange;
  // Like OnPlayerChange, but for a card within a batch upgrade.
  static inline Event<const PlayerInfoStatic*> OnPlayerChangeLight;
  static inline Event<int> OnNumUpgradeChange;               // how many cards can be upgraded
  static inline Event<> OnUpgraded;                          // one card has gained one level
  static inline Event<const CardQuantities&> OnUpgradedAll;  // after a batch upgrade: levels gained by each card
  static inline Event<int> OnNumNewCardChange;               // number of new cards
  static inline Event<> OnNewCards;                          // new cards may have been added
  static inline bool shouldSaveJson = false;                 // there are changes for the next save

  // All cards by id, in the order of the catalogue.
  OrderedMap<int, const PlayerInfoStatic*> playerInfoStaticDictionary;
  std::map<int, PlayerInfoDynamic*> playerInfoDynamicDictionary;  // the player's progress, by card id
  CardList playerInfoStatic;                                      // all cards, in the order of the catalogue
  UpgradeInfoData upgradeInfo;
  std::vector<InventoryInfo> inventories;                        // the card types
  std::map<std::string, InventoryInfo> inventoryInfoDictionary;  // the same, by the name of the type
  std::vector<std::string> cardTypes;                            // in the order in which they first occur
  std::map<std::string, PlayerTypeInfo> playerTypeInfoDictionary;
  std::vector<Roster> rosters;
  CardList newCards, upgradeableCards;
  std::map<int, int> lastSeenLevels;  // by id: the level last seen in a match, for cards upgraded since
  bool inventoryLoading = false;

  static bool FinishedLoading();
  static const InventoryInfo* FirstInventory();
  static void OnPlayerChanged(const PlayerInfoStatic* card) { OnPlayerChange(card); }
  // Sort key: commons first. A card that the chest lists by id (`isGrant`) comes after the others of its rarity.
  static float RarityOrder(const std::string& rarity, bool isGrant);
  int MaxLevel() const { return upgradeInfo.maxLevel; }
  void SetMaxLevel(int level) { upgradeInfo.maxLevel = level; }

  // Line-ups
  static bool NeedsPass(int roster) { return roster >= numRosters - numVipRosters; }
  int selectedRoster() const;  // 0 if the chosen one requires a season pass that the player doesn't have
  void SetSelectedRoster(int index);
  Roster& roster();  // the selected one; empty before the cards are loaded

  // New cards, which the player has not looked at yet
  void CheckAndAddToNewCards(const PlayerInfoStatic* card);
  void ViewedNewCard(const PlayerInfoStatic* card);

  // Loading and saving
  void ReloadInventory(bool immediate);  // loads now, or after the load in progress; `immediate` is ignored
  static void SetInventoryFromJson(const std::string& json);  // replaces the player's cards
  static std::string GetInventoryJson();
  // Both write the file. SaveInventoryFromCloud() then also loads the cards again.
  static void SaveInventoryFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  static void SaveInventoryFromCloud(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  void DeleteInventory();                      // replaces the player's cards with those of a new player
  void SavePlayerInfoDynamicCatalog();         // marks the cards as changed, for the next save
  void GenerateNewPlayerInfoDynamicCatalog();  // like DeleteInventory(), but doesn't save them

  // Copies and levels
  using Upgrades = std::vector<std::pair<const PlayerInfoStatic*, int>>;  // cards, each with its number of upgrades
  Upgrades affordableUpgrades;
  int totalUpgradeCost = 0, totalUpgradeXP = 0, totalUpgrades = 0;  // as of the last CountTotalUpgrades()
  Action<> onUpgradeCount;                                          // called after each count
  int GetDisplayLevel(const std::string& rarity, int level, int maxUpgrade) const;
  void CheckAndAddToUpgradeableCards(const PlayerInfoStatic* card);
  void CountTotalUpgrades(bool onlyAffordable);  // `onlyAffordable` needs the experiment EXP_AFFORDABLE_UPGRADES
  // Returns false if copies or coins are missing. `light` is for batches: the caller updates the totals and raises the
  // remaining events when all are done.
  bool UpgradePlayer(const PlayerInfoStatic* card, bool light = false);
  void UpgradeAllPlayers(Upgrades upgradesToPerform = {});  // by default as many as the player can pay for
  void AddCards(const PlayerInfoStatic* card, int numCardsToGive);
  // Sets the number of spare copies and the level instead of adding to them. The level never goes down.
  void AddCards(const PlayerInfoStatic* card, int setCardCount, int setCardLevel);
  void RemoveCards(const PlayerInfoStatic* card, int numCardsToRemove);

  // Chests. Their contents are given to the player at once.
  struct BonusCards {
    int id = 0, quantity = 0;
    bool replaces = false;  // they replace as many of the chest's guaranteed cards
  };
  static inline Event<ChestType, std::vector<BonusCards>&> OnChestOpening;  // listeners may add cards
  struct ChestRoll {
    int coins = 0, gems = 0;
    CardQuantities cards;
    std::vector<int> grantedIds;  // cards that the chest lists by id, and bonus cards
  };
  struct OpenedChests {  // chests of one type, opened together
    ChestInfo& chest;    // often a temporary copy, so don't keep a reference
    ChestType type;
    CardQuantities cards;
    int coins, gems, arena;
    ChestOrigin origin;
    int count;
  };
  static inline Event<const OpenedChests&> OnChestsOpened;  // for the screen that shows what was in them
  // Opens a chest `openTimes` times. Gives the player what was in it, and raises OnChestsOpened.
  void AddCardsAtRandom(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId, CardType typeOfCards,
                        ChestOrigin origin, const std::string& chestOriginSuffix = {}, int openTimes = 1);
  // Draws the contents of one chest. The player gets the cards at once, but not yet the coins and gems.
  ChestRoll RollChestOpen(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId, CardType typeOfCards,
                          ChestOrigin origin);
  // Adds the cards of one rarity to the contents.
  void AddCardsByType(ChestInfo& chestInfo, CardQuantities& playerCardsAndCount, int arenaId, CardType cardType,
                      ChestOrigin origin);
  // Draws up to `cardSplit` cards from the pool, and gives the player `totalCards` copies, split among them.
  void AddCardsToChest(CardQuantities& playerCardsAndCount, int totalCards, int cardSplit, CardList& poolOfCards,
                       ChestOrigin origin);
  void AddTutorialCards(const CardList& poolOfAvailableCards, CardQuantities& playerCardsAndCount);
  // Lowers the number of copies that the chest guarantees for this card's rarity. `origin` and `arenaId` are ignored.
  void RemoveGuaranteedCards(ChestInfo& chestInfo, ChestOrigin origin, int arenaId, int cardID, int cardQuantity);
  static void ResetGuaranteeReduction(ChestInfo& chestInfo);  // also clears the bonus coins and gems
  std::vector<StandardModule::ExtensionMethods::Seed> ChestSeedParams(ChestOrigin origin);  // a new seed for each draw

  // Cards by id. An unknown id counts as a card that the player doesn't own.
  const PlayerInfoStatic* GetPlayerInfoStatic(int id) const;
  bool IsPlayerUnlocked(int id) const;
  int GetPlayerCopies(int id) const;
  int GetPlayerLevel(int id) const;
  bool IsPlayerUpgradeable(int id) const;
  bool IsPlayerInActiveRoster(int id, int slot = -1);  // in that slot of its type; −1: in any slot
  // The owned card that would strengthen the line-up most by replacing one of its type; null if none would.
  const PlayerInfoStatic* BestCardForLineUp();

  // Filtering and choosing cards
  CardList GetValidPlayersForEvent(const CardList& cards, bool useDefaultInventory,
                                   const std::vector<int>& validPlayers) const;
  CardList GetValidPlayersForInventory(const CardList& cards) const;
  const PlayerInfoStatic* GetNonSelectedPlayer() const;
  // For reports: the strongest card that the player owns for each slot of the line-up.
  std::string GetBestRoster() const;
  // Cards of one rarity (`cardClass`) that can be found up to this arena. If `inclusions` are given, only those are
  // considered, whatever their arena. With `unownedCardsOnly`, or if ChurnManager wants it for this origin, cards that
  // the player owns are left out unless there are no others. `skipUnownedCheck` always includes them.
  CardList GetPoolOfAvailableCards(const std::string& cardClass, int arenaId, ChestOrigin origin,
                                   const CardList* exclusions = nullptr, const CardList* inclusions = nullptr,
                                   bool unownedCardsOnly = false, bool skipUnownedCheck = false);
  // The cards whose first arena is this one, without starters.
  CardList GetPoolOfCards(int arenaId);
  // The cards of all arenas up to this one: those that can be found, or with `nonDiscoverble` those that can't.
  CardList GetAllPoolOfCards(int arenaId, bool nonDiscoverble);
  // `arenaId` and `origin` are ignored: the card pool alone decides which cards are available.
  const PlayerInfoStatic* GetRandomAvailableCard(const std::string& cardClass, int arenaId, ChestOrigin origin,
                                                 int& cardId, const std::string& cardPool = {});
  // Returns true if `rewardId` is the id of a card. For a rarity, it draws a card and returns false; `cardId` is −1 if
  // no card was available. For any other text, it returns false and sets `cardId` to 0.
  bool ParseCardRewardID(const std::string& rewardId, int& cardId, const std::string& cardPool = {});
  CardList GetPlayersUnlockedAtArena(int arena) const;
  std::pair<int, int> GetCollectionProgress() const;  // cards owned, and cards that can be owned

  // The cards of a reward, as reports list them
  static std::string GetEndStateCardString();
  static std::string GetEndStateCardString(const std::string& cardID, const std::string& cardCount);
  static std::string GetEndStateCardString(int cardID, int cardCount);
  static std::string GetEndStateCardString(const std::string& cardID, int cardCount);
  static std::string GetEndStateCardString(int cardID, const std::string& cardCount);
  static std::string GetEndStateCardString(const std::deque<CardItem>& cardQueue);
  static std::string UpdateEndStateCardString(std::string current, int count);  // adds "0_0" for missing cards

  void OnCreate() override;
  void OnLateUpdate() override;
  void OnDestroy() override { SaveIfChanged(); }
  MEMBERS(Inventory, Component, ReloadInventory)

 private:
  struct ParsedData;  // the catalogue and the player's cards

  // Loading
  void LoadInventory();
  ParsedData ReadData();
  static PlayerInfoDynamicCatalog ReadState();
  void ApplyCatalogue(ParsedData& parsed);
  void ProcessInventoryData();
  void AddMissingState();
  void PlaceInRosters(const PlayerInfoStatic* card, PlayerInfoDynamic& state);
  void FillRosters();
  void UnlockStarter(const PlayerInfoStatic* card, PlayerInfoDynamic& state);
  bool AssignPlayerToNextSlot(int roster, const PlayerInfoStatic* card);
  static PlayerInfoDynamic CreatePlayerInfoDynamic(const PlayerInfoStatic& card);
  void SaveIfChanged();  // passes changed cards to FileSave

  void CheckAndAddToNewCardsLight(const PlayerInfoStatic* card);
  void TriggerNumNewCardChange();
  void Unlock(const PlayerInfoStatic* card, bool notify);
  void RemoveFromUpgradeableCards(const PlayerInfoStatic* card);
  friend struct PlayerInfoStatic;

  std::optional<PlayerInfoDynamicCatalog> playerInfoDynamicCatalog;
  std::string inventoryDynamicText;  // set by SetInventoryFromJson, for the next load
  bool finishedLoading = false, needsReload = false;
  double retryAt = 0;  // time of the next attempt after a failed load; 0: none
};
