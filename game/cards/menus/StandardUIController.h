#pragma once
#include <climits>

#include "engine/base/OrderedMap.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/shared/core/Singleton.h"

class ArenaRoad;
class BattlePassButton;
class BattlePassController;
class CanvasFindingOpponent;
class CoopModeButton;
class CurrentSale;
class EventRosterInventory;
class FreeChestTimer;
class MainMenuTopBar;
class MultiSalePopup;
class NotifiableBase;
class RewardPopup;
class SalePopup;
class ShopController;
class SocialPageController;
class StandardMenuPageManager;
namespace StandardUI {
class QvToggle;
}
struct IAPItem;
struct NewSeasonInfo;
struct PlayerInfoStatic;
struct SpecialEventInfo;
namespace services {
struct Product;
}
enum class EventID : int;
enum class MatchType : int;
enum class NotifyOption : int;

// MenuCanvasContent.json and the guides use these numbers.
enum class StandardMenuPage : int { MainMenu, Shop, Inventory, Events, Social };

// The fingers with which guides point at parts of the menu. GuideLayer sets them.
struct MenuFingers {
  Ref<SceneObject> upgradeFingerPoint, homeFingerPoint, playFingerPoint, coopFingerPoint, coopChestFingerPoint,
      trophyFingerPoint, rosterFingerPoint, eventsFingerPoint, chestFingerPoint, questFingerPoint, shopFingerPoint;
};

// The main menu of the card game. Everything that it opens goes through this class: windows, popups, badges, matches.
// It exists while the scene "StandardMenu" is loaded; otherwise IfAvailable() returns null. Only KeptParts and
// the objects that it lists are created earlier in that scene.
//   StandardUIController.cpp: pages, windows, badges     MenuPopups.cpp: popups, purchases
//   MenuGreetings.cpp: what is shown when it opens       MenuMatchmaking.cpp: starting matches
//   MenuHighlights.cpp: highlights for guides
//
// Members that MEMBERS doesn't list are set by code instead of content, mostly by the objects that they refer to.
class StandardUIController : public StrictSingleton<StandardUIController>, public MenuFingers {
 public:
  using StandardMenuPage = ::StandardMenuPage;
  using NotifyOption = ::NotifyOption;
  using CardCounts = OrderedMap<const PlayerInfoStatic*, int>;
  using SaleList = std::vector<std::shared_ptr<CurrentSale>>;
  using GrantPurchasedItems =
      Action<const IAPItem&, int, const std::string&, const std::string&, const services::Product&>;
  static constexpr int order = INT_MIN;
  static inline bool StatsWindowDisabled = false;  // while a guide leads the player elsewhere

  // The menu itself
  Ref<SceneObject> canvasMenu;  // everything that is visible; hidden during the search for an opponent
  // Parents of windows. Windows that fill the screen go into `safeAreaContainer`.
  Ref<SceneObject> contentContainer, safeAreaContainer;
  Ref<SceneObject> MainMenu, Shop, Upgrade;  // pages
  Ref<StandardMenuPageManager> mainNavPagination;
  std::vector<Ref<StandardUI::QvToggle>> navBarButtons;  // in the order of the bar, not of StandardMenuPage
  Ref<StandardUI::QvToggle> shopToggleButton;
  Ref<SceneObject> inputBlocker;      // blocks the whole menu until the pages are laid out
  Ref<SceneObject> pageInputBlocker;  // active while a guide locks the tabs
  Ref<SceneObject> screenOverlay;
  Ref<MainMenuTopBar> menuTopBar;
  Ref<Image> menuBaseBG;  // always shows Sprites/Menu/CommonTilingBG; no menu has this image so far
  Ref<Text> menuUsername, menuTrophyCount;
  std::vector<Ref<NotifiableBase>> notifiables;  // the badges, each for a different option
  Ref<SceneObject> topLeftButtonTransform;       // parent of the season pass button
  Ref<FreeChestTimer> freeChestTimer;
  Ref<BattlePassButton> battlePassButton;
  Ref<CoopModeButton> coopModeButton;
  Ref<ShopController> shopController;
  Ref<SocialPageController> socialPageController;
  Ref<EventRosterInventory> activeEventRoster;  // the window, while it is open
  Ref<Button> vipIAPButton;
  Ref<SceneObject> arenaSelect, offerCarousel, shopToasterButton, mainMenuSlot;

  // Permanent windows
  Ref<ToasterManager> toasterManager;
  Ref<GenericPopup> genericPopup;
  Ref<RewardPopup> rewardPopup;
  Ref<SalePopup> salePopup;
  Ref<MultiSalePopup> multiSalePopup;
  Ref<SceneObject> purchaseSuccessOverlay, processingTransactionWindow, postTutorialPopup;
  // Only set while these windows are open. The first one is the current screen, despite its name.
  Ref<CanvasFindingOpponent> OldFindingOpponentScreen;
  Ref<SceneObject> openSettingsWindow;

  // Templates of windows and tiles
  Ref<SceneObject> canvasFindOpponent, rosterSwapWindowPrefab, recommendedDecksPrefab, cinemaPopup,
      cinemaCarouselPrefab, battlePassCarouselPrefab, trophyResetPopup, newSeasonPopup, chestWindowPrefab,
      tooltipPrefab, draftEventTowerSelectionPanelPrefab, eventRosterInventoryPrefab, statsWindowPrefab, playerPrefab,
      matchmakingPrefab, arenaPrefab, shopPlayerPrefab, rosterPrefab, loadingPrefab, mainMenuSlotPrefab,
      starterPackPrefab, audioManagerPrefab, vipIapPrefab, tipsWindow, ratePopup, battlePassPrefab,
      battlePassButtonPrefab, battlePassPurchasePopupPrefab, arenaRoadPrefab, recordsWindow, exchangeEventPrefab,
      playerProfileForm, dailyCheckInPrefab, pointEventPrefab, regionSelectForm, languageSelectForm, questPrefab;

  // For guides. "FTUE" is the first-time user experience, with the guides to the first chest and the first upgrade.
  Ref<SceneObject> tutorialMessage;   // the speech bubble, a MenuTutorialMessage; blocks the back key while it is shown
  Ref<SceneObject> highlightOverlay;  // the spotlight, a HighlightOverlay; blocks the back key, too
  Ref<SceneObject> chestFTUE, chestFTUEAnimator, chestFtueAcceptReward, upgradeFtueAccept, equippedFtueAccept;
  Ref<SceneObject> rosterFingerPointParent;
  Ref<SceneObject> ftueGenericWindow;
  Ref<Text> ftueWindowTitle, ftueWindowContent;
  Ref<Rect> pvpButtonTransform, coopButtonTransform, coopChestButtonTransform, trophyRoadTransform, chestSlotTransform,
      questTransform, arenaRoadTransform, mainMenuSlotTransform;
  Ref<SceneObject> coopBattleButton, freeButtons, arenaDisplay, questButton;  // guides may hide these
  Ref<SceneObject> tutorialProgress;
  Ref<Text> tutorialText, nextTutorial;
  Ref<Image> tutorialBar;
  bool CoopTutorialEnabled = true;

  Event<StandardMenuPage> OnPageChanged;

  StandardUIController() { autoFlagDDOL = false; }
  static bool MainMenuActive();
  StandardMenuPage CurrentPage() const { return currentPage; }
  int MaxCoopCount() const;  // co-op matches per day
  void SetMaxCoopCount(int count);
  // The window is created on first use and kept. The same applies to GetArenaRoad().
  BattlePassController* BattlePass();
  ArenaRoad* GetArenaRoad();

  // Pages
  void SetCurrentPage(StandardMenuPage newPage);
  void OnHomeButtonClicked();
  void OnUpgradeButtonClick();
  void OnPlayButtonClicked();
  void OnEventsButtonClick();
  void OnShopButtonClick();
  void OnCoopButtonClicked();
  void OnCoopChestButtonClicked();

  // Matches
  // Starts a match against a computer opponent, or against the player that StartFindingOpponent() has found.
  void StartMatchmaking(MatchType matchType, int eventID);  // −1 = no event
  void StartTutorialMatchmaking();
  void StartCoopTutorialMatchmaking();
  void StartFindingOpponent(MatchType matchType, bool custom, int eventID);  // searches online; `custom`: for a friend
  void StartCoopGame();
  void StartMultiplayerCoopMatchMaking();
  void OpenFindingOpponentWindow(MatchType matchType, bool isFinding, bool custom, int eventID);
  void SetOpponentNickAndTrophies();
  void StopSearchClock();             // an opponent was found
  static void DeductCoopTurnCount();  // uses up one of the co-op matches of the day

  // Windows
  void OpenStatsWindow(const PlayerInfoStatic* card);
  void OpenRosterSwapWindow(const PlayerInfoStatic* card);
  void OpenEventRosterSwapWindow(const PlayerInfoStatic* card);
  void OpenRecommendedDecks();
  void OpenStarterPackWindow();
  void OpenBattlePass();
  void CloseBattlePass();
  void ReloadBattlePassTiers();
  void OpenArenaRoad();
  void CloseArenaRoad();
  void OpenExchangePopup();
  void OpenDailyCheckInPopup();
  void OpenPointEventPopup();
  void ShowCinemaPopup();
  void OpenRegionSelect();
  void OpenLanguageSelect();
  void OpenQuestDisplay();
  void ShowPostTutorialChestWindow();
  void ShowTrophyResetPopup(const NewSeasonInfo& newSeasonInfo);
  void OpenCanvas(SceneObject* window);
  void CloseWindow(SceneObject* window);
  // This function and the next do nothing yet.
  void OpenDraftEventTowerSelectionPanel(EventID, const SpecialEventInfo&) {}
  void OpenEventRosterInventory(EventID, const SpecialEventInfo&) {}

  // Popups
  void ShowGenericPopup(const GenericPopup::Question& question);
  void ShowAdNotReady();  // no ad is loaded, or it can't be shown
  void ShowRewardPopup(const CardCounts& cardQuantities, int coins = 0, int gems = 0, int eventTickets = 0,
                       const std::string& rewardTitle = {}, Action<> okButtonCallback = {},
                       const std::string& additionalText = {}, const std::vector<int>& emotes = {},
                       const std::vector<int>& avatars = {});
  void ShowRewardPopup(const PlayerInfoStatic* card, int quantity, int coins = 0, int gems = 0, int eventTickets = 0,
                       const std::string& rewardTitle = {}, Action<> okButtonCallback = {},
                       const std::vector<int>& emotes = {}, const std::vector<int>& avatars = {});
  void ShowUpgradePopup(const PlayerInfoStatic* card, int fromLevel, int toLevel, Action<> okButtonCallback = {});
  void ShowUpgradedAllPopup(const CardCounts& cardsUpgraded, const std::string& title, Action<> okButtonCallback = {});
  void ShowExperienceLevelUpPopup(int fromXPLevel, int toXPLevel, int fromMultiplier, int toMultiplier,
                                  Action<> okButtonCallback = {});
  void ShowSalePopup(const std::shared_ptr<CurrentSale>& sale, Action<> purchaseCallback, Action<> cancelButtonCallback,
                     const std::string& eventTypeField);
  void ShowMultiSalePopup(const SaleList& sales, bool stacked, const std::string& eventTypeField);
  void ShowBattlePassPurchasePopup();
  // Tells the player that they can't afford something, and leads to the shop.
  void ShowPinchPopup(bool isGems, Action<> okButtonCallback = {});
  void ShowStakePinch();  // the same for the stake of an arena; may also suggest cheaper arenas
  void ShowRatePopup();
  void ShowInvite(const std::string& friendId);  // in a toast, unless the social page is open

  // Purchases. Items are granted once the player has confirmed the overlay.
  void ShowPurchaseSuccessOverlay(GrantPurchasedItems myCallback, const IAPItem& item, int index,
                                  const std::string& payload, const std::string& receiptID,
                                  const services::Product& product);
  void HidePurchaseSuccessOverlay();
  void CheckVIPFeatures();
  void BuyVipModePurchse();
  void OnPremiumCoopModePurchse();

  // Badges
  void SetNotification(NotifyOption notifyOption, bool notify);
  void CheckPromoCodeNotification();
  void CheckVersionUpdate();
  void CheckDailyCheckInNotification();

  // Shown when the menu opens; see PopupManager.h
  Routine DisplayMainMenuPopups();
  void GreetPlayer();
  void CheckSeasonEnd();
  static bool SeasonActive();
  void VerifyAndGiveGrant();                        // offers a gift from a push message
  void CheckExistingSales(bool checkFirstSession);  // `checkFirstSession`: at most once per session
  void ShowExistingSalePopup(const std::shared_ptr<CurrentSale>& existingSale);
  void SetPopupSaleGracePeriod(int hours);  // pauses the offers
  void CheckPointEvent();
  void CheckForRemoteConfigPopup();
  void CheckCustomPopup();
  void CheckRateDialog();
  void CheckCosmeticUnlocks();
  void CheckAdCinema() {}  // does nothing yet
  void SetReturningFromGameParticles();

  // Highlights for guides. A size of (0, 0) keeps the current one.
  void HighlightUIElement(bool active, vec3 targetPosition, vec2 overlaySize, bool overrideCanvasSorting);
  void HighlightUIElement(bool active, Rect* targetRect, vec2 offsetPosition, vec2 overlaySize,
                          bool overrideCanvasSorting);
  void HighlightPVPButton(bool show);
  void HighlightCoopChestButton(bool show);
  void HighlightCoopButton(bool show);
  void HighlightTrophyRoad(bool show);
  void HighlightChestSlot(bool show);
  void HighlightQuests(bool show);
  void HighlightRect(Rect* rt, bool show);
  void HighlightTransform(Transform* target, bool show);
  void HighlightArenaRoad(bool show, float size_x, float size_y, float offset_x, float offset_y);
  void HighlightArenaRoadReward(const std::string& ID, float size_x, float size_y, float offset_x, float offset_y);
  void HighlightMainMenuSlot(bool show);
  void EndHighlights();
  void SetActiveUpgradeFingerPoint(bool isActive);
  void SetActiveHomeFingerPoint(bool isActive);
  void SetActiveTrophyFingerPoint(bool isActive);
  void SetActiveCoopChestFingerPoint(bool isActive);
  void SetActivePlayFingerPoint(bool isActive);
  void SetActiveCoopFingerPoint(bool isActive);
  void SetActiveEventsFingerPoint(bool isActive);
  void SetActiveChestFingerPoint(bool isActive);
  void SetActiveQuestFingerPoint(bool isActive);
  void SetActiveShopFingerPoint(bool isActive);
  void SetActiveRosterFingerPoint(bool isActive, Rect* target = nullptr);  // at a card, or a button in its window
  void SetActiveChestFtueAcceptRewardPanel(bool isActive);
  void SetActiveUpgradeFtueAcceptPanel(bool isActive);
  void SetActiveEquippedFtueAcceptPanel(bool isActive);
  int NavBarButtonOf(StandardMenuPage page) const;  // index in `navBarButtons`; −1 = the page has no button
  void LockNavBarButtons(int keepUnlocked);         // except for the one with this index
  void UnlockNavBarButtons();
  void SetCoopBattleButtonActive(bool active);
  void SetFreeButtonsActive(bool active);
  void SetArenaDisplayActive(bool active);
  void SetQuestButtonActive(bool active);
  void ControlMainMenuTopBar(bool active);
  void SetTutorialBarProgress(float fillCurrent, float fillMax, const std::string& fillText,
                              const std::string& nextText);

  // Scenes. Matches have no menu, so they call FadeToNewScene() and SetLoadingPrefab() in SceneChange.h.
  static void FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});
  static void SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab);
  void ReloadMainScene();
  void DestroyBannerBlockers();
  void OpenFacebook();
  void OpenInstagram();
  void OnShareButtonClicked();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(StandardUIController, Component, canvasMenu, contentContainer, safeAreaContainer, MainMenu, Shop, Upgrade,
          mainNavPagination, navBarButtons, shopToggleButton, inputBlocker, pageInputBlocker, screenOverlay, menuTopBar,
          menuBaseBG, menuUsername, menuTrophyCount, notifiables, topLeftButtonTransform, vipIAPButton, arenaSelect,
          offerCarousel, shopToasterButton, mainMenuSlot, toasterManager, genericPopup, rewardPopup,
          purchaseSuccessOverlay, processingTransactionWindow, postTutorialPopup, canvasFindOpponent,
          rosterSwapWindowPrefab, recommendedDecksPrefab, cinemaPopup, cinemaCarouselPrefab, battlePassCarouselPrefab,
          trophyResetPopup, newSeasonPopup, chestWindowPrefab, tooltipPrefab, draftEventTowerSelectionPanelPrefab,
          eventRosterInventoryPrefab, statsWindowPrefab, playerPrefab, matchmakingPrefab, arenaPrefab, shopPlayerPrefab,
          rosterPrefab, loadingPrefab, mainMenuSlotPrefab, starterPackPrefab, audioManagerPrefab, vipIapPrefab,
          tipsWindow, ratePopup, battlePassPrefab, battlePassButtonPrefab, battlePassPurchasePopupPrefab,
          arenaRoadPrefab, recordsWindow, exchangeEventPrefab, playerProfileForm, dailyCheckInPrefab, pointEventPrefab,
          regionSelectForm, languageSelectForm, questPrefab, tutorialMessage, highlightOverlay, chestFTUE,
          chestFTUEAnimator, chestFtueAcceptReward, upgradeFtueAccept, equippedFtueAccept, upgradeFingerPoint,
          homeFingerPoint, playFingerPoint, coopFingerPoint, coopChestFingerPoint, trophyFingerPoint, rosterFingerPoint,
          rosterFingerPointParent, eventsFingerPoint, chestFingerPoint, questFingerPoint, shopFingerPoint,
          ftueGenericWindow, ftueWindowTitle, ftueWindowContent, pvpButtonTransform, coopButtonTransform,
          coopChestButtonTransform, trophyRoadTransform, chestSlotTransform, questTransform, arenaRoadTransform,
          mainMenuSlotTransform, coopBattleButton, freeButtons, arenaDisplay, questButton, tutorialProgress,
          tutorialText, nextTutorial, tutorialBar, OnHomeButtonClicked, OnUpgradeButtonClick, OnPlayButtonClicked,
          OnEventsButtonClick, OnShopButtonClick, OnCoopButtonClicked, OnCoopChestButtonClicked, StartCoopGame,
          StartMultiplayerCoopMatchMaking, OpenRecommendedDecks, OpenStarterPackWindow, OpenBattlePass, CloseBattlePass,
          OpenArenaRoad, CloseArenaRoad, OpenExchangePopup, OpenDailyCheckInPopup, OpenPointEventPopup, ShowCinemaPopup,
          OpenRegionSelect, OpenLanguageSelect, OpenQuestDisplay, ShowBattlePassPurchasePopup, ShowRatePopup,
          HidePurchaseSuccessOverlay, BuyVipModePurchse, OpenFacebook, OpenInstagram, OnShareButtonClicked)

 private:
  GenericPopup::Question PinchQuestion(bool isGems, Action<> okButtonCallback);
  Routine ToastInvite(std::string friendId);
  void EnableInput();
  void SceneLoaded();

  StandardMenuPage currentPage = StandardMenuPage::MainMenu;
  Ref<BattlePassController> battlePass;
  Ref<ArenaRoad> arenaRoad;
  std::vector<bool> navBarButtonState;  // which ones were interactable before a guide locked them
  Action<> pendingPurchase;             // granted when the player confirms the overlay
  bool _resetPhotonToJoined = false;    // done once, in the menu's first frame
};

// Conditions for quests.
struct StandardUIConditions {
  static bool IsPayer();
  static bool HasClaimedAnyQuest();
};
