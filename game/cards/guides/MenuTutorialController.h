#pragma once
#include "game/cards/guides/MenuTutorial.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/windows/PopupControl.h"
#include "game/shared/core/Singleton.h"

class StandardUIController;
struct PlayerInfoStatic;
enum class ChestType : int;
enum class MatchType : int;

// Runs the guides: tutorials that lead new players through the menus of the card game. Screens report to it what the
// player has done. It also keeps the prices that guides have changed, and what they have queued for the next match and
// chest. Callers first ask whether a queue has an entry, and then take it out (Get…).
//   MenuTutorialController.cpp: the guides     GuideStores.cpp: what they have queued
//   GuideReports.cpp: events that they listen to
class MenuTutorialController : public StrictSingleton<MenuTutorialController>, public MatchGuidance {
 public:
  using TriggerTiming = TutorialDB::TriggerTiming;
  using AssetTiming = TutorialDB::TutorialAssetTiming;
  using Objects = MenuTutorial::Objects;
  using Texts = std::vector<std::string>;

  static inline Event<>& ClosePopupListenerE = PopupControl::closeAll;
  static inline Event<> onHighlightQuickMatchE;  // asks the QuickMatchPopup to point at its button
  vec2 navIconMaskSize{200};                     // size of the spotlight that a guide puts on a tab
  bool questHighlightActive = false;             // the quests window points at the guide's quest
  bool gameForced = false;                       // PLAY starts a match of `forcedMatchType`, whatever the arena
  MatchType forcedMatchType{};

  MenuTutorialController() { autoFlagDDOL = false; }

  // The guides
  void Initialize();  // call once the bundles are loaded
  void LoadTutorials();
  void AddTutorial(const std::string& assetName, const std::string& json);
  // Starts the guides that are due at this moment.
  void CheckTutorialStart(TriggerTiming timing, const Texts& timingParams = {});
  // Call when the player has done something: continues the guides that wait for it.
  void CheckContinueAction(MenuTutorialStep action, const Objects& tutorialObjects = {});
  // Extends `completion`, which runs after these cards have been shown, so that a guide about one of them can start.
  void CheckSpecificCardTiming(Action<>& completion, const OrderedMap<const PlayerInfoStatic*, int>& cards);
  bool TutorialActive() const { return !activeTutorials.empty(); }
  static bool TutorialRunning() { return Available() && IfAvailable()->TutorialActive(); }
  static bool VisualTutorialRunning();  // whether a guide is running that points at something or shows a message
  // Guides that start when the menu opens take turns. After a visit of the menu with a guide, the next visit has none,
  // so that players are left alone in between. A guide that had its turn has to wait until no other guide wants one.
  // Guides about a card that was just won don't wait for a turn.
  bool HasTurn(const std::string& guide) const;
  bool TakeTurn(const std::string& guide);  // also for guides that content doesn't define; false if it has to wait
  static bool WaitingForUsername();
  std::vector<TutorialDB::TutorialEvent> CurrentEvents() const;
  const std::vector<std::shared_ptr<TutorialDB>>& AllTutorials() const { return allTutorials; }
  void InvokeClosePopupListener() { ClosePopupListenerE(); }
  static void InvokeHighlightQuickMatch() { onHighlightQuickMatchE(); }

  void StartTutorial(const std::shared_ptr<TutorialDB>& tutorial, int startIndex);  // ignores timings and conditions
  void SkipCurrentStep();  // skips the rest of each running guide's section; at its last step, also the next section
  void SkipActiveTutorials();   // marks the running guides as finished
  void SkipAllTutorials();      // marks all guides as finished, and the guided matches, too
  void SkipTutorialsOnReset();  // marks those with `SkipIfDataResets` as finished
  void ClearActiveTutorials();  // stops the running guides, which can start again later, and clears the queues
  void ClearUIElements();       // hides the spotlight and the speech bubble
  void ClearQueues();
  void CheckLegacyTutorialsOnSignIn();  // don't call this: it would now end them for every player

  // The type of the next match; MatchGuidance has everything else about it
  void SetGameForced(bool value) { gameForced = value; }
  void SetGameForced(bool value, MatchType type);
  bool ForceGame() const { return gameForced; }
  MatchType ForceMatchType() const { return forcedMatchType; }
  // Guided matches ("assets"). A queued one would start again and again, since nothing calls Get…Asset() so far.
  void QueuePVPAsset(std::string asset, AssetTiming timing) { queues.pvpAssets.push_back({std::move(asset), timing}); }
  void QueueCoopAsset(std::string asset, AssetTiming timing) {
    queues.coopAssets.push_back({std::move(asset), timing});
  }
  bool RunPVPAsset() const { return !queues.pvpAssets.empty(); }
  bool RunCoopAsset() const { return !queues.coopAssets.empty(); }
  AssetTiming CheckPVPAssetTiming() const { return queues.pvpAssets.front().timing; }
  AssetTiming CheckCoopAssetTiming() const { return queues.coopAssets.front().timing; }
  std::string GetPVPAsset() { return Take(queues.pvpAssets).name; }
  std::string GetCoopAsset() { return Take(queues.coopAssets).name; }

  // The next chest, and the shop's prices. Chests should contain the boosted card more often, but don't so far.
  void SetBoostedCard(int id, int chance, int decay, int backupID);
  void ClearBoostedCard();
  int GetBoostedCard() const { return boostedCard; }              // −1 = none
  int GetBoostedCardChance() const { return boostedCardChance; }  // percent
  void ApplyBoostDecay();                                         // lowers the chance by `decay`
  void QueueCard(int id, int quantity);
  void QueueCard(int id, int quantity, bool replace);
  void SetCardReplacement(bool replace) { isCardReplacement = replace; }
  // Whether the queued cards replace as many of the cards that the chest would hold otherwise.
  bool IsCardReplacement() const { return isCardReplacement; }
  bool AddBonusCardsToChest();  // returns whether cards are queued for the chest; the caller has to add them
  int GetChestCardID() { return Take(queues.cardIDs); }
  int GetChestCardQuantity() { return Take(queues.cardQuantities); }
  const std::deque<int>& GetChestCardIDQueue() const { return queues.cardIDs; }
  const std::deque<int>& GetChestCardQuantityQueue() const { return queues.cardQuantities; }
  void SetOverrideChestPrice(ChestType type, int newPrice) { chestPrices[type] = newPrice; }
  bool OverrideChestPrice(ChestType type) const { return chestPrices.count(type) > 0; }
  int GetOverrideChestPrice(ChestType type, int currentPrice) const {
    return LookupOr(chestPrices, type, currentPrice);
  }
  void ClearChestPriceOverride(ChestType type) { chestPrices.erase(type); }
  void ClearChestPriceOverride() { chestPrices.clear(); }

  // Overrides the tabs of the menu: which pages are available, indexed by StandardMenuPage, and which tab opens first.
  void SetOverrideMenuCanvasContent(std::vector<bool> pages, int startingPage);
  bool OverrideMenuCanvasContent() const { return availablePages.has_value(); }
  const std::vector<bool>& GetOverrideMenuCanvasContent() const { return *availablePages; }
  int GetMenuCanvasStartingPage() const { return menuCanvasStartingPage; }
  void ClearMenuCanvasContentOverride() { availablePages.reset(); }

  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(MenuTutorialController, Component, navIconMaskSize, SkipCurrentStep, SkipActiveTutorials, SkipAllTutorials)

 private:
  friend class MenuTutorial;
  struct MatchAsset {
    std::string name;
    AssetTiming timing = AssetTiming::Default;
  };

  void Listen();
  void SceneLoaded(Scene* scene);
  Routine CheckStandardMenu();
  std::optional<int> StepToStart(const TutorialDB& tutorial, TriggerTiming timing, const Texts& timingParams) const;
  bool CheckActiveTutorials(const TutorialDB& tutorial, int index, TriggerTiming timing) const;
  void CheckLegacyTutorialsForVersion();
  static void Store(const std::string& tutorialID, int step);
  void CheckMenuClosed();
  template <class F>
  void ForEachRunning(F&& visit);  // including guides that start meanwhile

  std::vector<std::shared_ptr<TutorialDB>> allTutorials;
  std::vector<std::shared_ptr<MenuTutorial>> activeTutorials;  // in the order in which they started
  Ref<StandardUIController> menu;                              // the open menu
  bool menuOpen = false;                                       // there was a menu at the last check
  std::string guidedThisVisit;  // the only guide that can point at things until the menu closes; empty = none yet
  bool guidedLastVisit = false;
  std::vector<std::string> hadTurn;  // guides that had their turn, and have to wait for the others

  struct Queues {
    std::deque<MatchAsset> pvpAssets, coopAssets;
    std::deque<int> cardIDs, cardQuantities;  // parallel lists, so always take from both
  } queues;                                   // for the next match and chest, emptied by ClearQueues()
  int boostedCard = -1;                       // id; −1 = none
  int boostedCardChance = 0;                  // percent
  int boostDecay = 0;                         // percentage points by which ApplyBoostDecay() lowers the chance
  bool isCardReplacement = false;
  std::map<ChestType, int> chestPrices;
  std::optional<std::vector<bool>> availablePages;
  int menuCanvasStartingPage = 0;
};
