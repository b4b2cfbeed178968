#include "game/driving/screens/CanvasManager.h"

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/DisplayCarsControls.h"
#include "game/driving/garage/scene/GarageCameraControl.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageCarViewState.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/skins/SkinObtainedPopup.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/progression/crates/BonusPartsObtainedPopup.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/driving/screens/TopMenuBar.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/screens/results/SeasonRolloverScreen.h"
#include "game/driving/shop/EventAttemptShopPopup.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/LoadingScreen.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(CanvasManager)

namespace {

using ShopPanel = CurrencyShopPopup::ShopPanel;
using GarageViewType = GarageCarViewState::GarageViewType;

constexpr const char* hideLoadingRoutine = "CoroutineForLoadingScreenWithText";

// Only one of the two cameras may draw.
void ShowGarageCamera(bool shown) {
  if (const auto& driving = GameplayManager::Instance()->gameCam) driving->object->SetActive(!shown);
  const GarageCameraControl* control = GarageCameraControl::Instance();
  if (control && control->MasterCamera()) control->MasterCamera()->object->SetActive(shown);
}

bool HasSale() { return PlayerInfo::Available() && !PlayerInfo::Instance()->SaleSkuToShow().empty(); }

}  // namespace

bool CanvasManager::PassCanBeSold() {
  return RacePassDataManager::Available() && !RacePassDataManager::Instance()->IsRacePassPremium();
}

bool CanvasManager::OffersNoAds() {
  return GameplayManager::IsTutorialShown() && PassCanBeSold() && GameAdManager::AdsAllowed();
}

void CanvasManager::OnCreate() {
  Singleton::OnCreate();
  SettingsMenu::ApplyStored();
  RacePassDataManager::OnSeasonPaidOut.Add(this, &CanvasManager::InitSeasonRollover);
  PlayerInfo::OnCannotAfford.Add(this, [this](ResourceType kind) {
    SwitchToMoneyPurchase(kind == ResourceType::Coin ? ShopPanel::Coin : ShopPanel::Diamond, /*paused*/ false);
  });
  NotificationsManager::LocalNotificationDelivered.Add(this, [](const Notification& delivered) {
    App::Run([notice = delivered]() -> Routine {  // the canvas stops its own routines after each mission
      co_await Until(&Attention::IsFree);
      if (CanvasManager* canvas = IfAvailable()) canvas->ShowGenericText(notice.title, notice.text, true);
    });
  });
}

void CanvasManager::OnEnable() {
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    Subscribe(ads->OnInterstitialDismissedCallback, &CanvasManager::OnInterstitialDismissedEvent);
}

// Offers to remove ads, after the first ad. Goes through ScreenQueue, so that no other offer follows at once.
void CanvasManager::OnInterstitialDismissedEvent() {
  const bool isFirstAd = !std::exchange(hasOfferedNoAds, true);
  if (isFirstAd && ThisRun().showAds)
    ScreenQueue::OpenWhenFree(ScreenQueue::RemoveAds, {this, &CanvasManager::ShowVIPPopup});
}

DrivingHUD* CanvasManager::DrivingHUD() {
  if (!drivingHUD && inGameUI) drivingHUD = inGameUI->GetInChildren<::DrivingHUD>(Inactive::Include);
  return drivingHUD.Get();
}

void CanvasManager::SwitchToGarage(TutorialEventCallbakcs* callbacks) {
  currentUIState = UIState::GARAGE;
  const bool tutorialCompleted = GameplayManager::IsTutorialShown();
  ShowPart(garageUI, true);
  ShowPart(TopMenuUI(), true);
  ShowPart(saleTabUI, tutorialCompleted && HasSale());
  ShowPart(guideArrow, false);
  ShowPart(inGameUI, false);
  ShowPart(missionScreenUI, false);
  ShowGarageCamera(true);
  HideResults();
  if (callbacks) callbacks->OnGarageOpened();
  const auto showSale = [this] {
    if (HasSale()) ShowSalePopup();  // it may have ended in the meantime
  };
  const bool isFirstVisit = std::exchange(showOnGameStartPopup, false);
  if (isFirstVisit && tutorialCompleted) ScreenQueue::OpenWhenFree(ScreenQueue::OfferShop, {this, showSale});
  ScreenQueue::QueueDueWindows();
}

void CanvasManager::SwitchToMissionScreen(TutorialEventCallbakcs* callbacks) {
  currentUIState = UIState::MISSION_SCREEN;
  const bool tutorialCompleted = GameplayManager::IsTutorialShown();
  if (tutorialCompleted) ShowPart(garageUI, false);  // by design, it stays as it is during the tutorial
  ShowPart(TopMenuUI(), tutorialCompleted);
  ShowPart(saleTabUI, tutorialCompleted && HasSale());
  ShowPart(guideArrow, false);
  ShowPart(inGameUI, false);
  if (missionScreenUI) {
    ShowPart(missionScreenUI->object, true);
    missionScreenUI->UpdateScreenStatus(callbacks);
  }
  ShowGarageCamera(false);

  // When a zone has been cleared, the player is congratulated once, on returning to the map. A restart only passes
  // through the map, and would close the message unseen.
  const GameplayManager& game = *GameplayManager::Instance();
  PlayerInfo& player = *PlayerInfo::Instance();
  const int zone = player.CurrentZoneId();
  if (tutorialCompleted && game.currentMissionData && game.prevGameState != GameState::MISSION_RESTART &&
      player.IsZoneCleared(zone) && zone >= player.PlayerZoneCompleteLevel()) {
    ShowZoneCompleteddDialog();
    player.userData->playerZoneCompleteLevel = zone + 1;
  }
  if (callbacks) callbacks->OnMissionMapOpened();
}

void CanvasManager::SwitchToGameplay() {
  currentUIState = UIState::GAMEPLAY;
  ShowPart(popupAskUpgrade, false);  // opened on the map, and must not stay open in the race
  ShowPart(areaUnlockedScreen, false);
  ShowPart(TopMenuUI(), false);
  ShowPart(garageUI, false);
  ShowPart(saleTabUI, false);
  if (const SharedMission mission = GameplayManager::Instance()->currentMissionData)
    ShowPart(guideArrow, !WayPointTracker::IsLineEnabled() && !mission->IsMultiplayer);
  ShowPart(inGameUI, true);
  ShowPart(missionScreenUI, false);
}

void CanvasManager::SwitchToMoneyPurchase(ShopPanel targetPanel, bool) {
  CurrencyShopPopup* shop = Remote().UseNewShop2025 ? newShopPopUp.Get() : shopPopUp.Get();
  if (!shop) return;
  const UIState previousState = std::exchange(currentUIState, UIState::CURRENCY_SHOP);
  GameplayManager& game = *GameplayManager::Instance();
  if (!GameplayManager::IsTutorialShown() && game.tutorialManager) game.tutorialManager->SetActiveOnScreenText(false);
  shop->OpenShop(previousState);
  // During a sale, the shop opens at the offer, unless the player asked for a certain currency or for no ads.
  const bool wantsOtherPanel = IsOneOf(targetPanel, {ShopPanel::Diamond, ShopPanel::Coin, ShopPanel::Keys}) ||
                               (targetPanel == ShopPanel::NoAds && ThisRun().showAds);
  shop->ShowPanel(!wantsOtherPanel && HasSale() ? ShopPanel::Offer : targetPanel);
}

void CanvasManager::SwitchBackFromMoneyPurchase(UIState previousState) {
  currentUIState = UIState::GARAGE;  // also on the map: GameplayManager::gameState tells the two apart
  ShowPart(shopPopUp, false);        // the new shop covers the buttons that lead here, and closes itself
  GameplayManager& game = *GameplayManager::Instance();
  if (!GameplayManager::IsTutorialShown() && game.tutorialManager) {
    if (game.gameState == GameState::IN_GARAGE) ShowPart(garageUI, true);
    return game.tutorialManager->SetActiveOnScreenText(true);
  }
  if (previousState != UIState::GARAGE && previousState != UIState::MISSION_SCREEN) return;
  const bool toGarage = previousState == UIState::GARAGE;
  if (toGarage)
    ShowPart(garageUI, true);
  else
    ShowPart(missionScreenUI, true);
  ShowGarageCamera(toGarage);
}

void CanvasManager::SwitchToPurchaseEventAttemptsPopup() {
  if (eventShopPopup) eventShopPopup->OpenShop(currentUIState);
}
void CanvasManager::SwitchBackFromPurchaseEventAttemptsPopup() {
  if (eventShopPopup) eventShopPopup->CloseShop();
}

void CanvasManager::NotifyTopbarForOffer(bool isOfferActive) {
  if (TopMenuBar* bar = TopMenuUI() ? TopMenuUI()->Get<TopMenuBar>() : nullptr) bar->isOfferInGarage = isOfferActive;
}

void CanvasManager::SetActiveUpgradeShop(bool isActive, UIState previous) {
  CarShopController& shop = *CarShopController::Instance();
  PlayerInfo& player = *PlayerInfo::Instance();
  if (!isActive) return SwitchBackFromMoneyPurchase(previous);
  // If the player is looking at a car that they don't own, they upgrade their current car instead.
  if (!shop.selectedCar || !player.OwnsCar(shop.selectedCar->carId)) {
    shop.SelectCar(player.CurrentCarId());
    shop.SelectCarPage(player.CurrentCarId());
    shop.QueueUpgradeWindow();
  }
  shop.EnableUpgradeView();
}

void CanvasManager::SetActiveCustomizeShop(bool isActive, UIState previous) {
  CarShopController& shop = *CarShopController::Instance();
  const CarShopModel* focused = shop.GetCurrentlyFocusedCar();
  if (!focused) focused = shop.selectedCar.Get();
  const int carId = focused ? focused->carId : -1;
  if (!isActive) return SwitchBackFromMoneyPurchase(previous);
  if (!PlayerInfo::Instance()->OwnsCar(carId)) {
    shop.SelectCarPage(carId);
    return shop.QueueUpgradeWindow();
  }
  if (auto* view = Find<GarageCarViewState>()) {
    if (GarageCarViewState::IsDisplayView(view->CurrentViewType))  // customise the car in this display slot
      view->ChangeCurrentViewType(GarageViewType::DisplayCarCustomize, view->CurrentlyFocusedDisplayCar);
    else
      view->ChangeCurrentViewType(GarageViewType::Customize, GarageCarViewState::noSlot);
  }
  shop.ShowMyCars(false);
  shop.SwitchToCustomizeView();
}

void CanvasManager::SetActiveDisplayCarsView(bool isActive, UIState) {
  if (!isActive) return;
  CarShopController& shop = *CarShopController::Instance();
  shop.StoreHiddenCarForDisplayView(PlayerInfo::Instance()->CurrentCarId());
  const auto* controls = Find<DisplayCarsControls>();
  if (auto* view = Find<GarageCarViewState>())
    view->ChangeCurrentViewType(GarageViewType::DisplayCar,
                                controls ? controls->GetCurrentlySelectedDisplayCarIndex() : 0);
  shop.ShowMyCars(true);
  shop.SwitchToDisplayCarsView();
}

void CanvasManager::ShowUpgradePrompt() { ShowPart(popupAskUpgrade, true); }
void CanvasManager::AcceptUpgradePrompt() {
  ShowPart(popupAskUpgrade, false);
  GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE, GameStateData::ToUpgrades());
}

void CanvasManager::ChangeCar(int carId) {
  PlayerInfo::Instance()->ChooseCar(carId);
  CarManager::Instance()->SpawnCar(carId);
}

void CanvasManager::ChangeCarLevel(int level) {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(player.CurrentCarId());
  if (!car || !CarManager::Instance()->currentCar) return;
  const int row = CarDataManager::Instance()->staticData->GetOriginalUpgradeLevel(
      level, player.GetBonusPartStarsForCar(player.CurrentCarId()));
  CarManager::Instance()->ChangeCarStat(CarManager::Instance()->currentCar.Get(), car->StatInfo.at(size_t(row)),
                                        /*useNos*/ car->UseNos, /*useUnlimitedNos*/ car->UseNos);
}

void CanvasManager::AdjustSfxVolume(float volume) { QvGameManager::Instance()->SetSfxVolume(volume); }
void CanvasManager::AdjustMusicVolume(float volume) { QvGameManager::Instance()->SetMusicVolume(volume); }

void CanvasManager::SetActiveLoadingScreenWithMessage(bool isActive, const std::string& message) {
  if (loadingScreenWithText) loadingScreenWithText->SetActiveLoadingScreen(isActive, message);
}

void CanvasManager::SetActiveLoadingScreenWithText(bool isActive, const std::string& text, float time) {
  SetActiveLoadingScreenWithMessage(isActive, Say(text));
  if (!isActive) return;
  StopRoutine(hideLoadingRoutine);
  Run(
      [this, time]() -> Routine {
        co_await EndOfFrame();
        co_await EndOfFrame();
        co_await RealSeconds(time);
        SetActiveLoadingScreenWithText(false, "", 0);
      },
      hideLoadingRoutine);
}

void CanvasManager::UpdateQualitySetting() { SetActiveLoadingScreenWithText(true, ToSay("Applying Changes."), 1); }

void CanvasManager::HighlightUIElement(bool active, Transform* target) {
  if (highlightUnmask && target) highlightUnmask->SetWorldPosition(target->WorldPosition());
  ShowPart(screenOverlay, active);
}

// HUD
void CanvasManager::OnMissionStart() {
  if (auto* hud = DrivingHUD()) hud->OnMissionStart();
}
void CanvasManager::IntroduceBoss(const MissionData& mission) {
  if (auto* hud = DrivingHUD()) hud->IntroduceBoss(mission);
}
void CanvasManager::OnPassengerPickedUp() {
  if (auto* hud = DrivingHUD()) hud->OnPassengerPickup();
}
void CanvasManager::OnPassengerDroppedOff() {
  if (auto* hud = DrivingHUD()) hud->OnPassengerDelivered();
}
void CanvasManager::ShowGasBrakeControls(bool show) {
  if (auto* hud = DrivingHUD()) hud->ShowGasBrakeControls(show);
}
void CanvasManager::ShowGasControls(bool show) {
  if (auto* hud = DrivingHUD()) hud->ShowGasControls(show);
}
void CanvasManager::ShowBrakeControls(bool show) {
  if (auto* hud = DrivingHUD()) hud->ShowBrakeControls(show);
}
void CanvasManager::ShowSteeringControls(bool show) {
  if (auto* hud = DrivingHUD()) hud->ShowSteeringControls(show);
}
void CanvasManager::PressBrakeUIButton(bool active, float input) {
  if (auto* hud = DrivingHUD()) hud->PressBrakeUIButton(active, input);
}
bool CanvasManager::IsBrakeUIPress() { return DrivingHUD() && DrivingHUD()->IsBrakeUIPress(); }
float CanvasManager::GetMobileGasInput() { return DrivingHUD() ? DrivingHUD()->GetMobileGasInput() : 0; }
float CanvasManager::GetMobileBrakeInput() { return DrivingHUD() ? DrivingHUD()->GetMobileBrakeInput() : 0; }

void CanvasManager::ShowRewindButton() {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  if (!GameplayManager::IsTutorialShown() || !mission || mission->markerType == MissionMarkerType::Boss ||
      mission->markerType == MissionMarkerType::Event)
    return;
  if (auto* hud = DrivingHUD()) hud->ShowRewindButton();
}

void CanvasManager::ShowCountDownText(const std::string& message, float time, Colour colour, bool onPlate) {
  if (countDownText) countDownText->ShowText(message, time, colour, onPlate);
}
