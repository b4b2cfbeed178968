#pragma once
#include "game/cards/guides/MenuTutorial.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/windows/PopupControl.h"
#include "game/shared/core/Singleton.h"

class StandardUIController;
struct PlayerInfoStatic;
enum class ChestType : int;
enum class MatchType : int;

// Leads a new player through the menus of the card game. Screens tell it what the player has done, and guides answer.
// What guides have in store for the next match, chest or shop waits here until it is asked for: callers first ask
// whether there is any, and then take it out. Nobody takes out assets of matches and the boosted card so far: a guide
// that is to use them needs that first.
//   MenuTutorialController.cpp: the guides     GuideStores.cpp: what they have in store
//   GuideReports.cpp: what they hear from below
class MenuTutorialController : public StrictSingleton<MenuTutorialController>, public MatchGuidance {
 public:
  using TriggerTiming = TutorialDB::TriggerTiming;
  using AssetTiming = TutorialDB::TutorialAssetTiming;
  using Objects = MenuTutorial::Objects;
  using Texts = std::vector<std::string>;

  static inline Event<>& ClosePopupListenerE = PopupControl::closeAll;
  static inline Event<> onHighlightQuickMatchE;  // points at the button of the quick match
  vec2 navIconMaskSize{200};                     // of the light on a page's button
  bool questHighlightActive = false;             // the quests window points at the quest of the guide
  bool gameForced = false;                       // PLAY starts a match of this type, whatever the arena says
  MatchType forcedMatchType{};

  MenuTutorialController() { autoFlagDDOL = false; }

  // The guides
  void Initialize();  // once the bundles are there
  void LoadTutorials();
  void AddTutorial(const std::string& assetName, const std::string& json);
  void CheckTutorialStart(TriggerTiming timing, const Texts& timingParams = {});
  void CheckContinueAction(MenuTutorialStep step, const Objects& tutorialObjects = {});
  // Extends `completion`, which runs when the display of these cards has ended: then a guide may speak of them.
  void CheckSpecificCardTiming(Action<>& completion, const OrderedMap<const PlayerInfoStatic*, int>& cards);
  bool TutorialActive() const { return !activeTutorials.empty(); }
  static bool TutorialRunning() { return Available() && IfAvailable()->TutorialActive(); }
  static bool VisualTutorialRunning();  // one that points at things or says something
  // Guides that point at things take turns, one in every second visit of the menu: the player has those between to
  // himself. One that had its turn rests until all others had theirs. What a card just won asks for is said at once.
  bool HasTurn(const std::string& guide) const;
  bool TakeTurn(const std::string& guide);  // also for guides that are not of the content; false: it must wait
  static bool WaitingForUsername();
  std::vector<TutorialDB::TutorialEvent> CurrentEvents() const;
  const std::vector<std::shared_ptr<TutorialDB>>& AllTutorials() const { return allTutorials; }
  void InvokeClosePopupListener() { ClosePopupListenerE(); }
  static void InvokeHighlightQuickMatch() { onHighlightQuickMatchE(); }

  void StartTutorial(const std::shared_ptr<TutorialDB>& tutorial, int startIndex);  // ignores timings and conditions
  void SkipCurrentStep();                                                           // to the end of the present section
  void SkipActiveTutorials();
  void SkipAllTutorials();
  void SkipTutorialsOnReset();
  void ClearActiveTutorials();
  void ClearUIElements();
  void ClearQueues();
  void CheckLegacyTutorialsOnSignIn();  // not to be called: by now it would end them for everybody

  // Which match comes next; MatchGuidance has all else about it
  void SetGameForced(bool value) { gameForced = value; }
  void SetGameForced(bool value, MatchType type);
  bool ForceGame() const { return gameForced; }
  MatchType ForceMatchType() const { return forcedMatchType; }
  void QueuePVPAsset(std::string asset, AssetTiming timing) {
    prepared.pvpAssets.push_back({std::move(asset), timing});
  }
  void QueueCoopAsset(std::string asset, AssetTiming timing) {
    prepared.coopAssets.push_back({std::move(asset), timing});
  }
  bool RunPVPAsset() const { return !prepared.pvpAssets.empty(); }
  bool RunCoopAsset() const { return !prepared.coopAssets.empty(); }
  AssetTiming CheckPVPAssetTiming() const { return prepared.pvpAssets.front().timing; }
  AssetTiming CheckCoopAssetTiming() const { return prepared.coopAssets.front().timing; }
  std::string GetPVPAsset() { return Take(prepared.pvpAssets).name; }
  std::string GetCoopAsset() { return Take(prepared.coopAssets).name; }

  // The next chest, and the shop's prices
  void SetBoostedCard(int id, int chance, int decay, int backupID);
  void ClearBoostedCard();
  int GetBoostedCard() const { return boostedCard; }              // −1: none
  int GetBoostedCardChance() const { return boostedCardChance; }  // percent
  void ApplyBoostDecay();
  void QueueCard(int id, int quantity);
  void QueueCard(int id, int quantity, bool replace);
  void SetCardReplacement(bool replace) { isCardReplacement = replace; }
  bool IsCardReplacement() const { return isCardReplacement; }  // in place of as many of the chest's own cards
  bool AddBonusCardsToChest();                                  // whether there are any: the caller adds them
  int GetChestCardID() { return Take(prepared.cardIDs); }
  int GetChestCardQuantity() { return Take(prepared.cardQuantities); }
  const std::deque<int>& GetChestCardIDQueue() const { return prepared.cardIDs; }
  const std::deque<int>& GetChestCardQuantityQueue() const { return prepared.cardQuantities; }
  void SetOverrideChestPrice(ChestType type, int newPrice) { chestPrices[type] = newPrice; }
  bool OverrideChestPrice(ChestType type) const { return chestPrices.count(type) > 0; }
  int GetOverrideChestPrice(ChestType type, int currentPrice) const {
    return LookupOr(chestPrices, type, currentPrice);
  }
  void ClearChestPriceOverride(ChestType type) { chestPrices.erase(type); }
  void ClearChestPriceOverride() { chestPrices.clear(); }

  // The menu's pages: whether each is there, by StandardMenuPage, and the place of the tab it opens on
  void SetOverrideMenuCanvasContent(std::vector<bool> pages, int startingPage);
  bool OverrideMenuCanvasContent() const { return livePages.has_value(); }
  const std::vector<bool>& GetOverrideMenuCanvasContent() const { return *livePages; }
  int GetMenuCanvasStartingPage() const { return menuCanvasStartingPage; }
  void ClearMenuCanvasContentOverride() { livePages.reset(); }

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
  bool TryToStart(const std::shared_ptr<TutorialDB>& tutorial, TriggerTiming timing, const Texts& timingParams);
  bool CheckActiveTutorials(const TutorialDB& tutorial, int index, TriggerTiming timing) const;
  void CheckLegacyTutorialsForVersion();
  static void Store(const std::string& tutorialID, int step);
  void EndWithMenu();
  template <class F>
  void EachRunning(F&& visit);  // also those that begin meanwhile

  std::vector<std::shared_ptr<TutorialDB>> allTutorials;
  std::vector<std::shared_ptr<MenuTutorial>> activeTutorials;  // in the order in which they began
  Ref<StandardUIController> menu;                              // in which they point at things
  bool menuOpen = false;                                       // there was a menu at the last check
  std::string guidedThisVisit;                                 // the one guide that may point at things in this menu
  bool guidedLastVisit = false;
  std::vector<std::string> resting;  // those that did so in the menus before

  struct Prepared {
    std::deque<MatchAsset> pvpAssets, coopAssets;
    std::deque<int> cardIDs, cardQuantities;  // one of each for a card: who takes from the one takes from the other
  } prepared;                                 // for the next match and chest, emptied by ClearQueues()
  int boostedCard = -1, boostedCardChance = 0, boostDecay = 0;
  bool isCardReplacement = false;
  std::map<ChestType, int> chestPrices;
  std::optional<std::vector<bool>> livePages;
  int menuCanvasStartingPage = 0;
};
