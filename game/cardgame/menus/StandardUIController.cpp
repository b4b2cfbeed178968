#include "game/cardgame/menus/StandardUIController.h"

#include "engine/interface/Toggle.h"
#include "game/cardgame/menus/Fader.h"
#include "game/cardgame/menus/MainMenuTopBar.h"
#include "game/cardgame/menus/MenuPages.h"
#include "game/cardgame/menus/Notifiable.h"
#include "game/cardgame/menus/PlayerPrefsHandler.h"
#include "game/cardgame/menus/RewardPopup.h"
#include "game/core/text/LocalizationManager.h"

REGISTER(StandardUIController)

namespace {

// A window of the menu. What content has left out is not opened.
SceneObject* Open(const Ref<SceneObject>& window, const Ref<SceneObject>& parent) {
  return window && parent ? CopyObject(window.Get(), parent.Get()) : nullptr;
}
SceneObject* OpenApart(const Ref<SceneObject>& window) { return window ? Canvas::Show(window.Get()) : nullptr; }

}  // namespace

bool StandardUIController::MainMenuActive() {
  const StandardUIController* menus = IfAvailable();
  return menus && menus->canvasMenu && menus->canvasMenu->Active();
}

int StandardUIController::MaxCoopCount() const { return PlayerPrefsHandler::Instance()->MaxCoopMode(); }
void StandardUIController::SetMaxCoopCount(int count) { PlayerPrefsHandler::Instance()->SetMaxCoopMode(count); }

// --- Life

void StandardUIController::OnCreate() {
  StrictSingleton::OnCreate();
  ShowPart(inputBlocker, false);
}

void StandardUIController::OnEnable() {
  StrictSingleton::OnEnable();
  if (LocalizationManager::IsActive())
    Hear(LocalizationManager::OnLanguageChangedEvent, &StandardUIController::ReloadMainScene);
}

void StandardUIController::OnStart() { StrictSingleton::OnStart(); }

void StandardUIController::OnUpdate() {
  if (!std::exchange(_resetPhotonToJoined, true)) NotBuilt("QvPhotonManager::ResetPhotonToJoinedStatus");
}

// --- Pages

void StandardUIController::SetCurrentPage(StandardMenuPage newPage) {
  const bool another = newPage != currentPage;
  currentPage = newPage;
  if (another) OnPageChanged.Raise(newPage);
}

void StandardUIController::OnHomeButtonClicked() { NotBuilt("StandardUIController::OnHomeButtonClicked"); }
void StandardUIController::OnUpgradeButtonClick() { NotBuilt("StandardUIController::OnUpgradeButtonClick"); }
void StandardUIController::OnPlayButtonClicked() { NotBuilt("StandardUIController::OnPlayButtonClicked"); }
void StandardUIController::OnEventsButtonClick() { NotBuilt("StandardUIController::OnEventsButtonClick"); }
void StandardUIController::OnShopButtonClick() { NotBuilt("StandardUIController::OnShopButtonClick"); }
void StandardUIController::OnCoopButtonClicked() { NotBuilt("StandardUIController::OnCoopButtonClicked"); }
void StandardUIController::OnCoopChestButtonClicked() { NotBuilt("StandardUIController::OnCoopChestButtonClicked"); }

// --- Windows

void StandardUIController::OpenStatsWindow(const PlayerInfoStatic*) {
  NotBuilt("StandardUIController::OpenStatsWindow");
}
void StandardUIController::OpenRosterSwapWindow(const PlayerInfoStatic*) {
  NotBuilt("StandardUIController::OpenRosterSwapWindow");
}
void StandardUIController::OpenEventRosterSwapWindow(const PlayerInfoStatic*) {
  NotBuilt("StandardUIController::OpenEventRosterSwapWindow");
}
void StandardUIController::OpenRecommendedDecks() { Open(recommendedDecksPrefab, contentContainer); }
void StandardUIController::OpenStarterPackWindow() { NotBuilt("StandardUIController::OpenStarterPackWindow"); }

BattlePassController* StandardUIController::BattlePass() {
  NotBuilt("StandardUIController::BattlePass");
  return battlePass.Get();
}
ArenaRoad* StandardUIController::GetArenaRoad() {
  NotBuilt("StandardUIController::GetArenaRoad");
  return arenaRoad.Get();
}
void StandardUIController::OpenBattlePass() { NotBuilt("StandardUIController::OpenBattlePass"); }
void StandardUIController::CloseBattlePass() { NotBuilt("StandardUIController::CloseBattlePass"); }
void StandardUIController::ReloadBattlePassTiers() { NotBuilt("StandardUIController::ReloadBattlePassTiers"); }
void StandardUIController::OpenArenaRoad() { NotBuilt("StandardUIController::OpenArenaRoad"); }
void StandardUIController::CloseArenaRoad() { NotBuilt("StandardUIController::CloseArenaRoad"); }

void StandardUIController::OpenExchangePopup() { Open(exchangeEventPrefab, safeAreaContainer); }
void StandardUIController::OpenDailyCheckInPopup() { Open(dailyCheckInPrefab, safeAreaContainer); }
void StandardUIController::OpenPointEventPopup() { Open(pointEventPrefab, safeAreaContainer); }
void StandardUIController::ShowCinemaPopup() { Open(cinemaPopup, safeAreaContainer); }

void StandardUIController::OpenRegionSelect() {
  if (openSettingsWindow) Destroy(openSettingsWindow.Get());
  OpenApart(regionSelectForm);
}

void StandardUIController::OpenLanguageSelect() {
  if (openSettingsWindow) Destroy(openSettingsWindow.Get());
  OpenApart(languageSelectForm);
}

void StandardUIController::OpenQuestDisplay() { OpenApart(questPrefab); }
void StandardUIController::ShowPostTutorialChestWindow() { ShowPart(postTutorialPopup, true); }
void StandardUIController::ShowTrophyResetPopup(const NewSeasonInfo&) {
  NotBuilt("StandardUIController::ShowTrophyResetPopup");
}
void StandardUIController::OpenCanvas(SceneObject* window) { ShowPart(Ref<SceneObject>(window), true); }
void StandardUIController::CloseWindow(SceneObject* window) {
  if (window) Destroy(window);
}

// --- Badges

void StandardUIController::SetNotification(NotifyOption notifyOption, bool notify) {
  for (const Ref<NotifiableBase>& badge : notifiables)
    if (badge && badge->GetNotifyOption() == notifyOption) return badge->Notify(notify);
  NotBuilt("RecordsWindow::NotifyContainer");
}

void StandardUIController::CheckPromoCodeNotification() {
  NotBuilt("StandardUIController::CheckPromoCodeNotification");
}

// --- Scenes

void StandardUIController::SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab) {
  altLoadingPrefab = defaultPrefab ? nullptr : loadingScreen;
}

// A cover that is still closed goes on to the next scene.
void StandardUIController::FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered) {
  Fader* fader = Fader::Covering();
  if (const Ref<SceneObject> own = std::exchange(altLoadingPrefab, nullptr); !fader && own) {
    fader = own->Get<Fader>();
    if (fader) fader->alpha = 1.1f;
  }
  if (!fader) {
    const SceneObject* screen = Template::Load("ui/cards/fader");
    fader = screen ? Canvas::Show(screen)->GetInChildren<Fader>() : nullptr;
  }
  if (!fader) {
    LogError("[StandardUIController] there is no cover to change scenes behind");
    whenCovered();
    return void(Scene::Load(scene));
  }
  fader->Begin(scene, colour, damp, std::move(whenCovered));
}

void StandardUIController::ReloadMainScene() { Scene::Load(Scene::Active()->name); }

void StandardUIController::DestroyBannerBlockers() {
  for (const char* name : {"ad_placement", "iphoneXpadding"})
    if (SceneObject* blocker = FindByName(name)) Destroy(blocker);
}

void StandardUIController::OpenFacebook() { NotBuilt("StandardUIController::OpenFacebook"); }
void StandardUIController::OpenInstagram() { NotBuilt("StandardUIController::OpenInstagram"); }
void StandardUIController::OnShareButtonClicked() { Log("share pressed"); }

bool StandardUIConditions::IsPayer() {
  NotBuilt("StandardUIConditions::IsPayer");
  return false;
}
bool StandardUIConditions::HasClaimedAnyQuest() { return PlayerPrefsHandler::Instance()->SkipQuestTutorial(); }
