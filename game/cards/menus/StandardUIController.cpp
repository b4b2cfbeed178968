#include "game/cards/menus/StandardUIController.h"

#include "engine/assets/Resources.h"
#include "engine/platform/OpenAddress.h"
#include "game/cards/arenas/ArenaReached.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/UpgradeAll.h"
#include "game/cards/collection/lineup/RosterSwapWindow.h"
#include "game/cards/friends/SocialPageController.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/MainMenuTopBar.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/RecordsWindow.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/events/EventRosterInventory.h"
#include "game/cards/store/popups/CommunityPopup.h"
#include "game/cards/store/popups/TrophyResetPopup.h"
#include "game/cards/store/sales/SalePopup.h"
#include "game/cards/windows/SceneChange.h"
#include "game/cards/windows/Tooltip.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Settings.h"

REGISTER(StandardUIController)

namespace {

// Opens a window in the menu. Null if content has none.
SceneObject* Open(const Ref<SceneObject>& window, const Ref<SceneObject>& parent) {
  return window && parent ? CopyObject(window.Get(), parent.Get()) : nullptr;
}
SceneObject* OpenInOverlay(const Ref<SceneObject>& window) {
  return window ? Canvas::Show(window.Get(), "ui/cards/overlay") : nullptr;
}

// Creates a window on first use, still closed, and keeps it.
template <class T>
T* CreateOnce(Ref<T>& kept, const Ref<SceneObject>& window, const Ref<SceneObject>& parent) {
  if (!kept)
    if (SceneObject* made = Open(window, parent)) {
      kept = made->GetInChildren<T>(Inactive::Include);
      made->SetActive(false);
    }
  return kept.Get();
}

void TellGuides(MenuTutorialStep step, const MenuTutorialController::Objects& objects = {}) {
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(step, objects);
}

// Moves the guide about the first chest on to its next state.
void AdvanceFirstChest(ChestFTUEState from, ChestFTUEState to, bool onlyFirstMatch = true) {
  GameController* match = GameController::Instance.Get();
  if (match && match->ChestFTUECurrentState() == from && (!onlyFirstMatch || match->matchType == MatchType::Tutorial))
    match->SetChestFTUECurrentState(to);
}

// Replaces a template with the one that overrides it, if content has one: "statsWindow" with
// Prefabs/OverrideStatsWindow.
void OverridePrefab(Ref<SceneObject>& window) {
  if (!window) return;
  std::string name = window->name;
  if (!name.empty()) name[0] = char(std::toupper(static_cast<unsigned char>(name[0])));
  const std::string path = "Prefabs/Override" + name;
  if (!Resources::Path(path, "template").empty()) window = Template::Load(path);
}

void FollowSocialPage(const char* name) {
  StandardModule::PlayerStat::Report("Add to Cart", {.type = "SocialMedia", .end_state = name});
  Log("opened {}", name);
  OpenAddress(Settings::Text(std::string("support.") + name));
}

}  // namespace

bool StandardUIController::MainMenuActive() {
  const StandardUIController* menus = IfAvailable();
  return menus && menus->canvasMenu && menus->canvasMenu->Active();
}

int StandardUIController::MaxCoopCount() const { return PlayerPrefsHandler::Instance()->MaxCoopMode(); }
void StandardUIController::SetMaxCoopCount(int count) { PlayerPrefsHandler::Instance()->SetMaxCoopMode(count); }

// --- Lifecycle

void StandardUIController::OnCreate() {
  StrictSingleton::OnCreate();
  for (NotifiableBase* badge : object->AllInChildren<NotifiableBase>(Inactive::Include)) badge->Join(*this);
  salePopup = object->GetInChildren<SalePopup>(Inactive::Include);  // inactive until there is a sale
  multiSalePopup = object->GetInChildren<MultiSalePopup>(Inactive::Include);
  ToasterManager::OfMenu = toasterManager;
  TooltipPrefab::OfMenu = tooltipPrefab;
  // Only these templates can be overridden.
  for (Ref<SceneObject>* window : {&statsWindowPrefab,
                                   &playerPrefab,
                                   &canvasFindOpponent,
                                   &arenaPrefab,
                                   &shopPlayerPrefab,
                                   &rosterPrefab,
                                   &rosterSwapWindowPrefab,
                                   &loadingPrefab,
                                   &mainMenuSlotPrefab,
                                   &starterPackPrefab,
                                   &audioManagerPrefab,
                                   &vipIapPrefab,
                                   &tipsWindow,
                                   &ratePopup,
                                   &battlePassPrefab,
                                   &battlePassButtonPrefab,
                                   &battlePassPurchasePopupPrefab,
                                   &arenaRoadPrefab,
                                   &recordsWindow,
                                   &playerProfileForm,
                                   &pointEventPrefab,
                                   &questPrefab})
    OverridePrefab(*window);
  if (menuBaseBG) menuBaseBG->picture = AssetManager::GetSprite("Sprites/Menu/CommonTilingBG");

  if (!mainNavPagination) return;
  const GameController* match = GameController::Instance.Get();
  if (match && match->menuAwaitsResult && match->matchType == MatchType::SpecialEvent)
    mainNavPagination->QueuePageChange(int(StandardMenuPage::Events));
  if (!mainNavPagination->scrollSnapRect) return;
  ShowPart(inputBlocker, true);  // until the pages are laid out
  mainNavPagination->scrollSnapRect->OnSetupComplete.Add(this, &StandardUIController::EnableInput);
}

void StandardUIController::EnableInput() { ShowPart(inputBlocker, false); }

void StandardUIController::OnEnable() {
  StrictSingleton::OnEnable();
  Subscribe(Scene::loaded, &StandardUIController::SceneLoaded);
  Subscribe(QvPhotonFriends::OnPossibleInvite, &StandardUIController::ShowInvite);
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    Subscribe(ads->OnRewardedAdFailedToDisplayCallback, &StandardUIController::ShowAdNotReady);
  if (LocalizationManager::IsActive())
    Subscribe(LocalizationManager::OnLanguageChangedEvent, &StandardUIController::ReloadMainScene);
}

// Unfreezes the menu after a paused match. This overrides all earlier TimeHolds.
void StandardUIController::SceneLoaded() { Time::scale = 1; }

void StandardUIController::OnStart() {
  StrictSingleton::OnStart();
  if (!AudioManager::instance && audioManagerPrefab) CopyObject(audioManagerPrefab.Get());
  if (ProjectControl::PlayMenuMusic()) AudioManager::FadeIn("Menu_Music", AudioManager::menuVolume, 2);
  if (const Arena* arenas = Arena::instance.Get()) {
    ShowPart(coopBattleButton, arenas->showCoopMode);
    if (arenas->showQuests) QuestManager::CheckQuests(true);
  }
  ArenaReached::ShowIfNew();
  Run(DisplayMainMenuPopups());
  CheckVIPFeatures();
  CheckPromoCodeNotification();
  SetReturningFromGameParticles();
  CheckCosmeticUnlocks();
  if (RecordsWindow::notifyAvatar || RecordsWindow::notifyEmotes) SetNotification(NotifyOption::ProfileWindow, true);
}

void StandardUIController::OnUpdate() {
  if (_resetPhotonToJoined) return;
  _resetPhotonToJoined = true;
  if (QvPhotonManager::Instance) QvPhotonManager::Instance->ResetPhotonToJoinedStatus();
}

// --- Pages

void StandardUIController::SetCurrentPage(StandardMenuPage newPage) {
  if (newPage == currentPage) return;
  currentPage = newPage;
  OnPageChanged.Raise(newPage);
}

void StandardUIController::OnHomeButtonClicked() {
  AdvanceFirstChest(ChestFTUEState::CardSelected, ChestFTUEState::HomeClicked);
  TellGuides(MenuTutorialStep::HomeClicked);
}

void StandardUIController::OnUpgradeButtonClick() {
  const GameController* match = GameController::Instance.Get();
  if (match && match->matchType == MatchType::Tutorial &&
      match->ChestFTUECurrentState() == ChestFTUEState::RewardsCollected)
    ShowPart(upgradeFingerPoint, false);
  AdvanceFirstChest(ChestFTUEState::RewardsCollected, ChestFTUEState::OpenUpgradePage);
  TellGuides(MenuTutorialStep::RosterClicked);
}

void StandardUIController::OnPlayButtonClicked() {
  AdvanceFirstChest(ChestFTUEState::HomeClicked, ChestFTUEState::PlayClicked, false);  // after any match
  TellGuides(MenuTutorialStep::PvpButtonClicked);
}

void StandardUIController::OnEventsButtonClick() { TellGuides(MenuTutorialStep::EventsClicked); }
void StandardUIController::OnShopButtonClick() { TellGuides(MenuTutorialStep::ShopClicked); }
void StandardUIController::OnCoopButtonClicked() { TellGuides(MenuTutorialStep::CoopButtonClicked); }
void StandardUIController::OnCoopChestButtonClicked() { TellGuides(MenuTutorialStep::CoopChestClicked); }

// --- Windows

void StandardUIController::OpenStatsWindow(const PlayerInfoStatic* card) {
  if (StatsWindowDisabled || !contentContainer) return;
  SceneObject* opened = Open(statsWindowPrefab, contentContainer->Parent());
  StatsWindow* window = opened ? opened->GetInChildren<StatsWindow>() : nullptr;
  if (!window) return;
  window->Initialize(card);
  TellGuides(MenuTutorialStep::CardSelected, {window});
}

void StandardUIController::OpenRosterSwapWindow(const PlayerInfoStatic* card) {
  SceneObject* opened = Open(rosterSwapWindowPrefab, contentContainer);
  if (RosterSwapWindow* window = opened ? opened->GetInChildren<RosterSwapWindow>() : nullptr) window->Initialize(card);
}

void StandardUIController::OpenEventRosterSwapWindow(const PlayerInfoStatic* card) {
  SceneObject* opened = activeEventRoster ? Open(rosterSwapWindowPrefab, activeEventRoster->object) : nullptr;
  RosterSwapWindow* window = opened ? opened->GetInChildren<RosterSwapWindow>() : nullptr;
  if (!window) return;
  window->eventWindow = true;
  window->Initialize(card);
}

void StandardUIController::OpenRecommendedDecks() { Open(recommendedDecksPrefab, contentContainer); }
void StandardUIController::OpenStarterPackWindow() { Open(starterPackPrefab, MainMenu); }

BattlePassController* StandardUIController::BattlePass() {
  return CreateOnce(battlePass, battlePassPrefab, safeAreaContainer);
}
ArenaRoad* StandardUIController::GetArenaRoad() { return CreateOnce(arenaRoad, arenaRoadPrefab, safeAreaContainer); }

void StandardUIController::OpenBattlePass() {
  if (BattlePassController* window = BattlePass()) window->object->SetActive(true);
}
void StandardUIController::CloseBattlePass() {
  if (BattlePassController* window = BattlePass()) window->CloseWindow();
}
void StandardUIController::ReloadBattlePassTiers() {
  if (BattlePassController* window = BattlePass()) window->ReloadTiers();
}
void StandardUIController::OpenArenaRoad() {
  if (::ArenaRoad* window = GetArenaRoad()) window->object->SetActive(true);
}
void StandardUIController::CloseArenaRoad() {
  if (arenaRoad) arenaRoad->CloseWindow();
}

void StandardUIController::OpenExchangePopup() { Open(exchangeEventPrefab, safeAreaContainer); }
void StandardUIController::OpenDailyCheckInPopup() { Open(dailyCheckInPrefab, safeAreaContainer); }
void StandardUIController::OpenPointEventPopup() { Open(pointEventPrefab, safeAreaContainer); }
void StandardUIController::ShowCinemaPopup() { Open(cinemaPopup, safeAreaContainer); }

void StandardUIController::OpenRegionSelect() {
  if (openSettingsWindow) Destroy(openSettingsWindow.Get());
  OpenInOverlay(regionSelectForm);
}

void StandardUIController::OpenLanguageSelect() {
  if (openSettingsWindow) Destroy(openSettingsWindow.Get());
  OpenInOverlay(languageSelectForm);
}

void StandardUIController::OpenQuestDisplay() { Open(questPrefab, contentContainer); }
void StandardUIController::ShowPostTutorialChestWindow() { ShowPart(postTutorialPopup, true); }
void StandardUIController::ShowTrophyResetPopup(const NewSeasonInfo& newSeasonInfo) {
  SceneObject* opened = Open(trophyResetPopup, contentContainer);
  if (TrophyResetPopup* popup = opened ? opened->GetInChildren<TrophyResetPopup>() : nullptr)
    popup->Init(newSeasonInfo);
}
void StandardUIController::OpenCanvas(SceneObject* window) { ShowPart(Ref<SceneObject>(window), true); }
void StandardUIController::CloseWindow(SceneObject* window) {
  if (window) Destroy(window);
}

// --- Badges

// An option without a badge of its own uses the badge of the window that leads to it.
void StandardUIController::SetNotification(NotifyOption notifyOption, bool notify) {
  const auto setBadge = [&](NotifyOption option) {
    for (const Ref<NotifiableBase>& badge : notifiables)
      if (badge && badge->GetNotifyOption() == option) {
        badge->Notify(notify);
        return true;
      }
    return false;
  };
  const bool hasBadge = setBadge(notifyOption);
  if (hasBadge) return;
  switch (notifyOption) {
    case NotifyOption::Avatars:
    case NotifyOption::Emotes:
      RecordsWindow::NotifyContainer(notifyOption, notify);
      // Both share this badge: `false` hides it even if the other kind has something new.
      setBadge(NotifyOption::ProfileWindow);
      return;
    case NotifyOption::Referral:
    case NotifyOption::Guild:
    case NotifyOption::Friends:
      return SocialPageController::NotifyContainer(notifyOption, notify);
    default:
      Log("{} not found in Notifiables", NameOf(notifyOption));
  }
}

void StandardUIController::CheckPromoCodeNotification() {
  if (UpgradeAll::UpgradeAllUnlocked() && CommunityPopup::ShouldEnableNotification())
    SetNotification(NotifyOption::PromoCodes, true);
}

// --- Scenes

void StandardUIController::FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered) {
  ::FadeToNewScene(scene, colour, damp, std::move(whenCovered));
}

void StandardUIController::SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab) {
  ::SetLoadingPrefab(loadingScreen, defaultPrefab);
}

void StandardUIController::ReloadMainScene() { Scene::Load(Scene::Active()->name); }

void StandardUIController::DestroyBannerBlockers() {
  for (const char* name : {"ad_placement", "iphoneXpadding"})
    if (SceneObject* blocker = FindByName(name)) Destroy(blocker);
}

void StandardUIController::OpenFacebook() { FollowSocialPage("facebook"); }
void StandardUIController::OpenInstagram() {
  FollowSocialPage("instagram");
  QvPrefs::SetInt("instagramOpened", 1);
}
void StandardUIController::OnShareButtonClicked() { Log("share pressed"); }

bool StandardUIConditions::IsPayer() {
  return Purchaser::IsPayer() || (UserData::Instance && !UserData::Instance->PurchasedIapItems().empty());
}
bool StandardUIConditions::HasClaimedAnyQuest() { return PlayerPrefsHandler::Instance()->SkipQuestTutorial(); }
