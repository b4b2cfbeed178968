#include "game/driving/garage/panels/UpgradeButton.h"

#include "engine/base/Format.h"
#include "engine/motion/Tween.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/driving/vehicles/sound/CarSounds.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/ui/motion/GlowVisualsHelper.h"

REGISTER(UpgradeButton)

namespace {

void ToastPart(const std::string& title, const std::string& text) {
  if (const auto& notices = CanvasManager::Instance()->genericInfoManager) notices->ShowNow(title, text);
}

// Says how a new star helps the engine, or how many more stars it takes until the car accelerates faster. Empty if
// there is nothing to say about acceleration.
std::string EngineEffect(const std::string& part, bool gainedPower, const CarSaveData& car) {
  if (gainedPower) return Say("Your engine pulls harder now!");
  if (part == "Engine") return EngineStarBenefit(StarsUntilFasterAcceleration(car));
  const int missingStars = part == "Turbo" ? StarsUntilFasterAcceleration(car) : 0;
  return missingStars ? FasterAccelerationText(missingStars) : "";
}

// The car bounces on its springs. If the engine was upgraded, it starts, too.
void PlayUpgradeEffects(bool isEnginePart) {
  AudioManager::PlayPresetSFX(AudioManager::Buy);
  SceneObject* car = GarageCarPreviews::Available() ? GarageCarPreviews::Instance()->GetCurrentFocusedCar() : nullptr;
  SceneObject* body = car ? car->Child("chassis") : nullptr;
  if (!body) return;
  if (CarSounds* sounds = car->Get<CarSounds>(); sounds && isEnginePart) sounds->StartEngine();
  constexpr float squashed = 0.9f, stretched = 1.06f;  // vertical scale
  const auto height = [body](float from, float to) {
    return [=](float t) { body->transform->SetScale({1, Lerp(from, to, t), 1}); };
  };
  Tween::Of(body)
      .Append(0.1f, Ease::OutCubic, height(1, squashed))
      .Append(0.18f, Ease::InOutCubic, height(squashed, stretched))
      .Append(0.25f, Ease::InOutCubic, height(stretched, 1));
}

}  // namespace

CarShopModel* UpgradeButton::SelectedCar() const {
  const CarShopController* shop = CarShopController::IfAvailable();
  CarShopModel* car = shop ? shop->selectedCar.Get() : nullptr;
  return car && car->staticData && PlayerInfo::Available() ? car : nullptr;
}

std::string UpgradeButton::ShownName() const { return SayTagged("txtPart" + UpgradePartName, UpgradePartName); }

void UpgradeButton::OnStart() {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  const auto isThis = [&](const CarPartInfo& part) { return part.PartName == UpgradePartName; };
  if (!IsNos() && catalogue && std::none_of(catalogue->CarUpgrade.begin(), catalogue->CarUpgrade.end(), isThis))
    return object->SetActive(false);
  if (auto* view = Find<GarageCarViewState>())
    view->OnGarageViewTypeChanged.Add(this, &UpgradeButton::OnGarageViewTypeChanged);
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    player->OnCarPartUpgraded.Add(this, &UpgradeButton::OnCarPartUpgraded);
}

void UpgradeButton::OnEnable() {
  Subscribe(LocalizationManager::OnLanguageChangedEvent, &UpgradeButton::UpdateUpgradeButton);
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &UpgradeButton::UpdateUpgradeButton);
  if (PlayerInfo* player = PlayerInfo::IfAvailable())  // a crate or a quest may provide the missing amount
    for (auto* balanceChanged : {&player->OnCoinValueChanged, &player->OnDiamondValueChanged})
      Subscribe(*balanceChanged, &UpgradeButton::UpdateUpgradeButton);
  OnCarPartUpgraded();
}

void UpgradeButton::OnGarageViewTypeChanged(GarageCarViewState::GarageViewType,
                                            GarageCarViewState::GarageViewType newType, int) {
  if (newType == GarageCarViewState::GarageViewType::Upgrade) UpdateUpgradeButton();
}

void UpgradeButton::OnCarPartUpgraded() {
  UpdateUpgradeButton();
  UpdateBonusPartsButton();
}

// Display

void UpgradeButton::SetState(bool selected) {
  if (Button* button = Get<Button>()) button->chosen = selected;
  if (!selected) selectedByKeys = false;
}

void UpgradeButton::UpdateTutorialFingerStatus(bool active) { ShowPart(finger, active); }

void UpgradeButton::SetUpgradeStar(int level) {
  for (int i = 0; i < int(upgradeStars.size()); ++i)
    if (const auto& star = upgradeStars[i]) star->colour = Theme::ColourNamed(i < level ? "star" : "track");
}

void UpgradeButton::ShowPrice(int price, const char* sprite, bool affordable) {
  ShowPart(completeText, price < 0);
  SetText(partCost, price < 0 ? "" : Format("<sprite={0}> {1:N0}", sprite, price));
  ShowParts(affordEffects, affordable && price >= 0);
}

void UpgradeButton::UpdateUpgradeButton() {
  const CarShopModel* car = SelectedCar();
  if (!car) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const CarStaticData& catalogue = *CarDataManager::Catalogue();
  if (IsNos()) {
    const bool isUnlimited = car->UseNos();
    const int price = isUnlimited ? -1 : player.NosCost(car->carId);
    SetText(nosText, isUnlimited ? SayTagged("txtNos", "NOS")
                                 : SayTagged("txtNosAmount", "{0}x NOS", player.NosAmount(car->carId)));
    return ShowPrice(price, "diamond", player.Diamond() >= price);
  }

  const int level = std::max(0, car->LevelOf(UpgradePartName));
  if (ShowUpgradeAnimation) UpgradeAnimation(level);
  SetUpgradeStar(level);
  if (catalogue.IsSubscriptionPart(UpgradePartName)) return;
  const bool complete = level >= catalogue.MaxUpgradeLevel(UpgradePartName);
  const bool affordable = player.CanUpgradePart(car->carId, UpgradePartName);
  ShowPrice(complete ? -1 : player.UpgradeCost(car->carId, UpgradePartName), "coin", affordable);
  ShowPart(advice, affordable && CarShopController::SuggestedPart(car->carId) == UpgradePartName);
}

// Parts with all their stars can get mods instead.
void UpgradeButton::UpdateBonusPartsButton() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  if (!bonusPartsButton || IsNos() || !player || !catalogue) return;
  bonusPartsButton->SetActive(GameplayManager::IsTutorialShown() && player->OwnsCar(player->CurrentCarId()) &&
                              player->GetCurrentCarPartLevel(UpgradePartName) >=
                                  catalogue->MaxLevelForPart(UpgradePartName));
}

void UpgradeButton::UpgradeAnimation(int level) {
  ShowUpgradeAnimation = false;
  if (level < 1 || !Active()) return;  // sparks that start while hidden would appear when the list is next opened
  const size_t star = size_t(level) - 1;
  const Image* image = star < upgradeStars.size() ? upgradeStars[star].Get() : nullptr;
  if (Animator* animator = image ? image->Get<Animator>() : nullptr) animator->SetTrigger("Upgrade");
  if (star < UpgradeParticles.size()) ShowPart(UpgradeParticles[star], true);
  if (glowVisualHelper) glowVisualHelper->ActivateGlow();
}

// Buying

void UpgradeButton::SelectPart() {
  CarShopController& shop = *CarShopController::Instance();
  shop.SelectUpgradePart(UpgradePartName);
  // If the part was selected by keyboard or gamepad, the same key buys it.
  Button* buy = shop.carInfoPanel ? shop.carInfoPanel->BuyButton() : nullptr;
  selectedByKeys = buy && Control::Focused() == Get<Button>();
  if (selectedByKeys) Control::SetFocus(buy);
}

void UpgradeButton::UpgradePart() {
  if (!SelectedCar()) return;
  const bool isFirstUpgrade = TutorialManager::AsksForFirstStar();  // buying it changes the answer
  if (IsNos()) {
    BuyNos();
  } else {
    const bool bought = UpgradePartNormalFlow();
    if (bought && isFirstUpgrade) FinishFirstUpgrade();
  }
  UpdateUpgradeButton();
}

bool UpgradeButton::UpgradePartNormalFlow() {
  PlayerInfo& player = *PlayerInfo::Instance();
  CarShopController& shop = *CarShopController::Instance();
  const int carId = SelectedCar()->carId;
  if (!player.CanUpgradePart(carId, UpgradePartName)) {
    const int cost = player.UpgradeCost(carId, UpgradePartName);
    if (cost > player.Coin()) OpenCurrencyShop("coins", cost - player.Coin());
    return false;
  }
  const CarDataInfo& car = *SelectedCar()->staticData;
  const float torqueBefore = CarNumbers(car, player.FindOwnedCar(carId)).EngineTorque;
  player.UpgradeCarPart(carId, UpgradePartName, false);
  const CarSaveData& owned = *player.FindOwnedCar(carId);
  lastStarEffect = EngineEffect(UpgradePartName, CarNumbers(car, &owned).EngineTorque > torqueBefore, owned);
  SelectedCar()->Refresh();
  ShowUpgradeAnimation = true;
  if (shop.carInfoPanel) shop.carInfoPanel->RefreshCarData();
  PlayUpgradeEffects(UpgradePartName == "Engine" || UpgradePartName == "Turbo");
  const bool keepSelected = selectedByKeys && player.UpgradeCost(carId, UpgradePartName) > 0;
  shop.UpdateShop();
  shop.EnableUpgradeView();  // selects the cheapest part
  if (keepSelected) {        // getting back to this part by keys would take long
    shop.SelectUpgradePart(UpgradePartName);
    selectedByKeys = true;
  }
  ToastSuccess();
  return true;
}

void UpgradeButton::ToastSuccess() const {
  const int allStars = CarDataManager::Catalogue()->MaxLevel();
  const std::string success = SayTagged("txtUpgradeSuccessful", "Upgrade Successful! {0} {1}/{2}",
                                        "<sprite=\"Currency_UI\" index=1>", SelectedCar()->CurrentLevel(), allStars);
  ToastPart(ShownName(), lastStarEffect.empty() ? success : success + "\n" + lastStarEffect);
}

void UpgradeButton::FinishFirstUpgrade() {
  CarShopController& shop = *CarShopController::Instance();
  shop.TutorialThreeCarUpgradeDone();
  CanvasManager::Instance()->SetActiveUpgradeShop(false, UIState::GARAGE);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::MainGarageScreenOpened);
  shop.SwitchToCarSelectView();
  if (const auto& firstSteps = GameplayManager::Instance()->tutorialManager) {
    firstSteps->ChangeState(TutorialMissionThree::TutorialStages::Upgraded);
    if (firstSteps->currentMissionObject) firstSteps->currentMissionObject->OnGarageOpened();
  }
  ToastSuccess();
}

void UpgradeButton::BuyNos() {
  PlayerInfo& player = *PlayerInfo::Instance();
  CarShopController& shop = *CarShopController::Instance();
  const CarShopModel& car = *SelectedCar();
  const int carId = car.carId;
  if (!player.CanPurchaseNos(carId)) {
    const int missing = player.NosCost(carId) - player.Diamond();
    if (!car.UseNos() && missing > 0) OpenCurrencyShop("diamonds", missing);
    return;
  }
  player.PurchaseNos(carId);
  shop.UpdateShop();
  shop.SwitchToUpgradeView();
  ToastPart(ShownName(), SayTagged("txtNosActivated", "{0}x NOS ACTIVATED!", player.NosAmount(carId)));
}

void UpgradeButton::OpenCurrencyShop(const std::string& currency, int missingAmount) {
  if (currency == "coins")
    CanvasManager::Instance()->ShowGetMoreCoinsPopup(missingAmount, "upgrade_pinch");
  else
    CanvasManager::Instance()->ShowGetMoreGemsPopup(missingAmount, "upgrade_pinch");
  const CarShopModel& car = *SelectedCar();
  const int level = std::max(0, car.LevelOf(UpgradePartName));
  Assets::Scripts::PlayerStat::Report(
      "Registration Complete",
      {.counter = "pinch",
       .type = "buy_upgrade",
       .game_mode = fmt::format("{}_{}_{}_{}", car.carId, car.CurrentLevel(), UpgradePartName, level),
       .end_state = "out_of_" + currency});
}
