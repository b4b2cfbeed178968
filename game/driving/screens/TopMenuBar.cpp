#include "game/driving/screens/TopMenuBar.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"

REGISTER(TopMenuBar)

namespace {

bool IsOpen(Ref<SceneObject> CarShopController::* area) {
  const CarShopController* shop = CarShopController::IfAvailable();
  return shop && shop->*area && (shop->*area)->Active();
}
bool UpgradeOrPaintIsOpen() {
  return IsOpen(&CarShopController::upgradeSelectArea) || IsOpen(&CarShopController::customizeArea);
}

float LeftEdge(const SceneObject& part) { return Rect::Of(&part)->ToWorld(vec3(Rect::Of(&part)->Low(), 0)).x; }
float RightEdge(const SceneObject& part) {
  const Rect& rect = *Rect::Of(&part);
  return rect.ToWorld(vec3(rect.Low() + rect.Extent(), 0)).x;
}

}  // namespace

// Keeps the first three digits and drops the others, without rounding.
std::string TopMenuBar::ShortNumber(int64_t amount) {
  if (amount < 1000) return fmt::format("{}", amount);
  int64_t unit = 1;
  while (amount / unit >= 1000) unit *= 10;
  const double number = double(amount / unit * unit);
  if (amount >= 100'000'000) return NumberText(number / 1e6, "0.#") + "M";
  if (amount >= 1'000'000) return NumberText(number / 1e6, "0.##") + "M";
  return NumberText(number / 1000, amount >= 100'000 ? "0" : "0.##") + "k";
}

void TopMenuBar::ShowGas() {
  static_assert(PlayerInfo::maxEnergy == 10, "gas_pill.json needs a pip for each unit of gas");
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int gas = player.Energy();
  const Colour colour = Theme::ColourNamed(gas > PlayerInfo::lowEnergy ? "gas" : "gasLow");
  for (size_t i = 0; i < energies.size(); ++i)
    energies[i]->colour = int(i) < gas ? colour : Theme::ColourNamed("track");
  if (energyIcon) energyIcon->colour = colour;
  if (energyLowOverlay) energyLowOverlay->SetActive(gas <= PlayerInfo::lowEnergy);
  SetText(energyText, fmt::format("{}/{}", gas, PlayerInfo::maxEnergy));
  const bool unlimited = ThisRun().unlimitedEnergy;
  if (unlimited)
    SetText(energyProgressText, SayTagged("txtUnlimited", "UNLIMITED"));
  else
    SetText(energyProgressText, gas >= PlayerInfo::maxEnergy ? SayTagged("txtFull", "FULL") : player.RefillTimer());
}

void TopMenuBar::ShowBackButton() {
  if (!backButton) return;
  const bool garage = CanvasManager::Instance()->currentUIState == UIState::GARAGE;
  const bool inSubpage = garage && UpgradeOrPaintIsOpen();
  const bool leadsToMap = garage && !inSubpage;
  const bool leadsBack = inSubpage || CanvasManager::Instance()->currentUIState == UIState::MISSION_SCREEN;
  backButton->keys = leadsBack ? std::vector<std::string>{"Escape", "AC Back", "Pad B"} : std::vector<std::string>();
  if (inSubpage)
    backButton->icon = "back";
  else
    backButton->icon = leadsToMap ? "map" : "garage";
  backButton->label = leadsToMap ? SayTagged("txtMap", "MAP") : SayTagged("txtGarage", "GARAGE");
  // During the tutorial, the DRIVE button leads to the map. This button is only shown while the car still needs its
  // first star, and reminds the player to buy it.
  const PlayerInfo& player = *PlayerInfo::Instance();
  backButton->object->SetActive(!leadsToMap || GameplayManager::IsTutorialShown() ||
                                player.PlayerTutorialLevel() == FirstSteps::FirstStar);
}

// On the map, shows the car between the back button and the counters, if there is enough room. The garage has a
// separate panel for the car. Also moves the offers, which have their own row on the map.
void TopMenuBar::ShowCar(bool onMap) {
  if (!backButton || !carInfo || !offersOnMap || !totalStars) return;
  SceneObject* const bar = backButton->object->Parent();
  SceneObject* const row = onMap ? offersOnMap.Get() : bar;
  for (const auto& offer : offers)
    if (offer->Parent() != row) offer->SetParent(row, false);

  constexpr float gap = 16;  // canvas units, on both sides of the car
  const float availableWidth = LeftEdge(*totalStars->object->Parent()) - RightEdge(*backButton->object);
  carInfo->SetActive(onMap && Rect::Of(carInfo.Get())->Extent().x + 2 * gap < availableWidth);
}

// Hides the no-ads sign once the player has bought anything, or while it would cover the counters.
void TopMenuBar::ShowNoAds() {
  const Ref<SceneObject>& sign = CanvasManager::Instance()->noAdsTabUI;
  if (!sign || !totalStars) return;
  const bool inBar = sign->Parent() != offersOnMap.Get();
  const bool covered = inBar && RightEdge(*sign) > LeftEdge(*totalStars->object->Parent());
  sign->SetActive(!covered && CanvasManager::OffersNoAds());
}

// Adds the coins that a push notification has brought.
void TopMenuBar::AddPushGrant() {
  RunFacts* run = RunningGame();
  if (!run) return;
  const int grant = std::exchange(run->pushNotifGrant, 0);
  if (grant <= 0) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  player.AddCurrency(ResourceType::Coin, grant);
  // Coins, followed by zeros for everything else. This is one number fewer than PlayerInfo::Amounts writes.
  Assets::Scripts::PlayerStat::Report("Search", {.counter = "currency_grant",
                                                 .type = "push_notif",
                                                 .game_mode = player.GetGenericGameModeInfo(),
                                                 .end_state = fmt::format("{}_0_0_0_0_0_0", grant)});
}

void TopMenuBar::OnLateUpdate() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  ShowGas();
  SetText(totalStars, std::to_string(player.carUpgradeTotal));
  SetText(coinText, ShortNumber(player.Coin()));
  SetText(diamondText, ShortNumber(player.Diamond()));
  ShowBackButton();
  ShowCar(CanvasManager::Instance()->currentUIState == UIState::MISSION_SCREEN);
  ShowNoAds();
  if (player.userData) AddPushGrant();
}

void TopMenuBar::OnResize() {
  constexpr float minRoomyWidth = 1750;  // canvas units
  const bool shown = static_cast<const Rect&>(*transform).Extent().x >= minRoomyWidth;
  ShowParts(roomyParts, shown);
}

void TopMenuBar::OnSettingsClick() { CanvasManager::Instance()->ShowSettingsPopup(); }

void TopMenuBar::OnEnergyBarClick() {
  if (PlayerInfo::Instance()->Energy() < PlayerInfo::maxEnergy)
    CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ true);
}

void TopMenuBar::OnCoinsClick() {
  CanvasManager::Instance()->SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Coin, /*paused*/ false);
}
void TopMenuBar::OnDiamondsClick() {
  CanvasManager::Instance()->SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Diamond, /*paused*/ false);
}
void TopMenuBar::OnSaleClick() { CanvasManager::Instance()->ShowSalePopup(); }
void TopMenuBar::OnNoAdsClick() { CanvasManager::Instance()->ShowNoAdsPopup(); }

void TopMenuBar::OnPurchaseButtonClick() { CanvasManager::Instance()->OpenShopFromButton(); }

void TopMenuBar::UpdateShopButtonActiveStatus() {
  if (shopButton) shopButton->SetActive(CanvasManager::Instance()->currentUIState != UIState::CURRENCY_SHOP);
}

void TopMenuBar::OnBackButtonClick() {
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool inGarage = game.gameState == GameState::IN_GARAGE;
  if (!inGarage && game.gameState != GameState::IN_MISSION_SCREEN) return UpdateShopButtonActiveStatus();
  switch (canvas.currentUIState) {
    case UIState::GARAGE:
      if (!inGarage)  // on the map, after the shop was closed there
        game.ChangeState(GameState::IN_GARAGE);
      else if (UpgradeOrPaintIsOpen())
        return CloseUpgradeOrPaint();
      else
        BackFromGarage();
      break;
    case UIState::CURRENCY_SHOP:
      canvas.SwitchBackFromMoneyPurchase(inGarage ? UIState::GARAGE : UIState::MISSION_SCREEN);
      break;
    case UIState::MISSION_SCREEN:
      if (inGarage)
        game.ChangeState(GameState::IN_MISSION_SCREEN);
      else if (player.CanUpgradeCar(player.CurrentCarId()))
        game.ChangeState(GameState::IN_GARAGE, GameStateData::ToUpgrades());
      else
        game.ChangeState(GameState::IN_GARAGE);
      break;
    default:
      break;
  }
  UpdateShopButtonActiveStatus();
}

void TopMenuBar::CloseUpgradeOrPaint() {
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::MainGarageScreenOpened);
  CarShopController::Instance()->SwitchToCarSelectView();
}

void TopMenuBar::BackFromGarage() {
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  if (GameplayManager::IsTutorialShown()) {
    if (canvas.AskBeforeSaleEnds()) return;
    return game.ChangeState(GameState::IN_MISSION_SCREEN);
  }

  if (PlayerInfo::Instance()->PlayerTutorialLevel() != FirstSteps::FirstStar) return;
  const CarShopController* shop = CarShopController::IfAvailable();
  if (!shop || !shop->carInfoPanel || !shop->carInfoPanel->isTutorialUpgradeDone)
    return canvas.ShowUpgradeCarToBeatTutorialThreePopup();
  if (game.tutorialManager) game.tutorialManager->OnMissionComplete();
  game.ChangeState(GameState::IN_MISSION_SCREEN);
}
