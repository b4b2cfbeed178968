#include "game/driving/garage/shop/CarInfoPanel.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/LogSwitches.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(CarInfoPanel)

using enum GarageCarViewState::GarageViewType;

const CarInfoPanel::StatDisplay CarInfoPanel::statDisplays[] = {
    {&CarInfoPanel::topSpeed, &CarStat::MaxSpeed, 350, milesPerKilometre, 1, "txtTopSpeed", "Top speed",
     "<size=18> mph</size>"},
    {&CarInfoPanel::acceleration, &CarStat::Acceleration, 5, 1, 2, "txtAcceleration", "Acceleration"},
    {&CarInfoPanel::braking, &CarStat::Braking, 5, 1, 2, "txtBraking", "Braking"},
    {&CarInfoPanel::grip, &CarStat::Grip, 1 / 450.f, gripFactor, 2, "txtGrip", "Grip"}};

namespace {

// The stat that each part improves, as in CarNumbers(). There is no preview for other parts.
const std::map<std::string, float CarStat::*> statOfPart = {{"Engine", &CarStat::Acceleration},
                                                            {"Turbo", &CarStat::Acceleration},
                                                            {"Brakes", &CarStat::Braking},
                                                            {"Body", &CarStat::MaxSpeed},
                                                            {"Wheels", &CarStat::Grip}};
static_assert(std::size(PlayerInfo::PART_TYPES) == 5, "which stat does the new part improve?");

// The stats in which a car without upgrades is the best of its tier.
std::string BestAt(const CarDataInfo& car) {
  std::string names;
  for (const CarInfoPanel::StatDisplay& shown : CarInfoPanel::statDisplays) {
    const auto better = [&](const CarDataInfo& other) {
      return !other.Npc && other.Tier == car.Tier &&
             CarNumbers(other, nullptr).*shown.stat > CarNumbers(car, nullptr).*shown.stat;
    };
    if (std::ranges::any_of(CarDataManager::Catalogue()->CarsData, better)) continue;
    names += (names.empty() ? "" : ", ") + SayTagged(shown.tag, shown.name);
  }
  return names;
}

// The speed that a star adds is shown in the catalogue's unit, km/h, although the speed beside it is in mph.
std::string GainText(const CarInfoPanel::StatDisplay& shown, float gain) {
  if (shown.stat == &CarStat::MaxSpeed) return Format("+{0:N1}<size=18> km/h</size>", gain);
  return "+" + NumberText(gain * shown.factor, fmt::format("N{}", shown.decimals));
}

std::string PriceTag(const char* sign, int price) { return Format("<sprite={0}> {1:N0}", sign, price); }

void ShowPrice(const Ref<Button>& button, int price, const char* sign, const std::string& label) {
  ShowPart(button, price >= 0);
  if (!button || price < 0) return;
  button->label = label;
  button->aside = PriceTag(sign, price);
}

}  // namespace

CarShopModel* CarInfoPanel::SelectedCar() const {
  CarShopController* shop = CarShopController::IfAvailable();
  if (!shop) {
    if (GarageCarPreviews::Available())
      LogError("[CarInfoPanel] CarShopController is not available in selectedCar getter");
    return nullptr;
  }
  if (!shop->selectedCar) shop->UpdateSelectedCarIfNull();
  return shop->selectedCar.Get();
}

void CarInfoPanel::OnEnable() {
  // Not with Subscribe(): the shop may disable and re-enable this panel while the view is changing, and a new
  // subscription would miss that change.
  if (auto* view = Find<GarageCarViewState>())
    view->OnGarageViewTypeChanged.Add(this, &CarInfoPanel::OnGarageViewTypeChanged);
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) {
    Subscribe(player->OnBonusPartApplied, &CarInfoPanel::UpdateCarStats);
    Subscribe(player->OnCarAcquired, &CarInfoPanel::UpdateButtons);
    for (auto* balanceChanged : {&player->OnCoinValueChanged, &player->OnDiamondValueChanged})
      Subscribe(*balanceChanged, &CarInfoPanel::UpdateButtons);
  }
  Subscribe(LocalizationManager::OnLanguageChangedEvent, &CarInfoPanel::OnLanguageChanged);
  // Subscribers pay less for stars.
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &CarInfoPanel::UpdateButtons);
  OnLanguageChanged();
}

void CarInfoPanel::OnDisable() {
  if (auto* view = GarageCarViewState::IfAvailable())
    view->OnGarageViewTypeChanged.Remove(this, &CarInfoPanel::OnGarageViewTypeChanged);
}

void CarInfoPanel::OnLanguageChanged() {
  lastSelectedCarId = -1;  // makes OnUpdate() rewrite everything about the car
  UpdateButtons();
}

// The car

void CarInfoPanel::OnUpdate() {
  const CarShopModel* car = SelectedCar();
  if (!car || !car->staticData) return;
  if (lastSelectedCarId != car->carId) {
    for (const StatDisplay& shown : statDisplays)
      if (const auto& row = this->*shown.row; row && lastSelectedCarId >= 0) row->EndGrowth();
    lastSelectedCarId = car->carId;
    if (const auto& notices = CanvasManager::Instance()->genericInfoManager) {  // they were about another car
      notices->Withdraw(SayTagged("txtCarLocked", "Car Locked"));
      notices->Withdraw(SayTagged("txtSelectOtherCar", "Select another car!"));
    }
    ShowCar(*car);
  }
  ShowPart(nosDisplay, car->UseNos() || selectedUpgradePart == "Nos");
  ShowNextStar();
  const bool wasInCooldown = std::exchange(inCooldown, InPurchaseCooldown());
  if (inCooldown != wasInCooldown) UpdateButtons();
}

void CarInfoPanel::ShowCar(const CarShopModel& car) {
  if (logSwitches.ShowCarInfoPanelDebugLogs) Log("[CarInfoPanel] Showing car {} ({})", car.carId, car.DisplayName());
  SetText(carTier, std::to_string(car.Tier() + 1));
  SetText(carNameText, car.DisplayName());
  if (carDescriptionText) {
    carDescriptionText->SetTxtTag("car" + car.CarName());
    carDescriptionText->SetWords(car.Description());
  }
  const std::string best = BestAt(*car.staticData);
  ShowPart(bestAtRoot, !best.empty());
  SetText(bestAt, Say("Best in its tier: {0}", best));
  UpdateCarStats();
}

void CarInfoPanel::ShowStars() {
  const CarShopModel* car = SelectedCar();
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const bool owned = car && player && player->OwnsCar(car->carId);
  ShowPart(starProgressRoot, owned);
  SetText(starProgress, owned ? player->GetCarLevelProgress(car->carId) : "");
}

void CarInfoPanel::UpdateCarStats() {
  const CarShopModel* car = SelectedCar();
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!car || !car->staticData) return;
  shownStats = CarNumbers(*car->staticData, player ? player->FindOwnedCar(car->carId) : nullptr);
  for (const StatDisplay& shown : statDisplays)
    if (const auto& row = this->*shown.row) {
      const float value = shownStats.*shown.stat;
      row->Show(value, shown.full, NumberText(value * shown.factor, fmt::format("N{}", shown.decimals)) + shown.unit);
    }
  ShowStars();
}

// Previews what the next star of the selected part would add, if the player can afford it.
void CarInfoPanel::ShowNextStar() {
  for (const StatDisplay& shown : statDisplays)
    if (const auto& row = this->*shown.row) row->ClearPreview();
  const CarShopModel& car = *SelectedCar();
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const CarSaveData* owned = player ? player->FindOwnedCar(car.carId) : nullptr;
  const auto* improvedStat = Lookup(statOfPart, selectedUpgradePart);
  const bool affectsAcceleration = improvedStat && *improvedStat == &CarStat::Acceleration;
  ShowLaterStar(owned && affectsAcceleration ? StarsUntilFasterAcceleration(*owned) : 0);
  if (!owned || !improvedStat) return;
  if (car.CurrentLevel() >= CarDataManager::Catalogue()->MaxLevel() - 1) return;  // the last star is a surprise
  if (!player->CanUpgradePart(car.carId, selectedUpgradePart)) return;

  const auto isGrowing = [this](const StatDisplay& shown) {
    return this->*shown.row && (this->*shown.row)->IsGrowing();
  };
  if (std::ranges::any_of(statDisplays, isGrowing)) return;  // the player is still looking at what the last star added
  const StatDisplay& shown = *std::ranges::find(statDisplays, *improvedStat, &StatDisplay::stat);
  const float now = CarNumbers(*car.staticData, owned).*shown.stat;
  const float then = CarNumbersWithNextStar(*car.staticData, *owned, selectedUpgradePart).*shown.stat;
  // Some stars only have an effect together with the next one.
  if (const auto& row = this->*shown.row; row && then > now)
    row->Preview(then, shown.full, GainText(shown, then - now));
}

// Says how many stars of the selected part it takes until acceleration rises, if one isn't enough.
void CarInfoPanel::ShowLaterStar(int stars) {
  ShowPart(laterStar, stars > 1);
  if (stars > 1)
    SetText(laterStar, selectedUpgradePart == "Engine" ? EngineStarBenefit(stars) : FasterAccelerationText(stars));
}

void CarInfoPanel::RefreshCarData() {
  CarShopModel* car = SelectedCar();
  if (!car) return;
  const CarStat before = shownStats;
  car->Refresh();
  UpdateCarStats();
  for (const StatDisplay& shown : statDisplays) {
    const float gain = shownStats.*shown.stat - before.*shown.stat;
    const auto& row = this->*shown.row;
    if (!row || gain <= 0) continue;
    row->Grow(before.*shown.stat, shown.full, GainText(shown, gain));
    ShowPart(carBoughtParticle, false);  // restarts the effect
    ShowPart(carBoughtParticle, true);
  }
}

// The buttons

bool CarInfoPanel::IsOffered() const { return CarShopController::Instance()->offerOnCarId == SelectedCar()->carId; }

CarInfoCase CarInfoPanel::Case() const {
  CarInfoCase c;
  const CarShopModel& car = *SelectedCar();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const CarShopController& shop = *CarShopController::Instance();
  const auto* view = GarageCarViewState::IfAvailable();
  const auto* cars = GarageCarPreviews::IfAvailable();
  if (view) c.view = view->CurrentViewType;
  c.hasFocusedCar = view && cars && cars->GetCurrentFocusedCar();
  c.owned = player.OwnsCar(car.carId);
  c.locked = player.carUpgradeTotal < car.UnlocksAt();
  c.coin = car.Coin();
  c.diamond = car.Diamond();
  c.offered = IsOffered();
  c.hasPaints = shop.CustomizeActive();

  c.part = selectedUpgradePart;
  if (c.part == "Nos") {
    c.partCost = car.UseNos() ? -1 : player.NosCost(car.carId);  // −1: this car has unlimited nitro
  } else if (!c.part.empty()) {
    c.partCost = player.UpgradeCost(car.carId, c.part);
  }

  if (selectedSkin) {
    const int level = car.CurrentLevel(), maxLevel = CarDataManager::Catalogue()->MaxLevel();
    const bool purchasable = selectedSkin->IsLocked(level, maxLevel) && selectedSkin->unlockSettings.isPurchasable;
    c.skinNeedsStars = purchasable && selectedSkin->RequiresMaxLevel() && level < maxLevel;
    c.skinForSale = purchasable && !c.skinNeedsStars;
    c.skinCoin = car.staticData->GetSkinPrice(selectedSkin->quality, ResourceType::Coin);
    c.skinDiamond = car.staticData->GetSkinPrice(selectedSkin->quality, ResourceType::Diamond);
  }

  c.tutorialCompleted = GameplayManager::IsTutorialShown();
  c.tutorialStep = player.PlayerTutorialLevel();
  c.firstStarBought = isTutorialUpgradeDone || player.GetCurrentCarLevel() > 0;
  c.canPayDiamonds = player.CanBuyCar(car.carId, ResourceType::Diamond);
  return c;
}

// Leaving a view clears what was selected in it.
void CarInfoPanel::OnGarageViewTypeChanged(GarageViewType oldType, GarageViewType newType, int) {
  if (oldType == Upgrade && newType != Upgrade) {
    selectedUpgradePart.clear();
    CanvasManager::Instance()->ClearGenericText();  // the toast about the last star
  }
  if (newType != Customize && newType != DisplayCarCustomize) selectedSkin = nullptr;
  UpdateButtons();
}

void CarInfoPanel::UpdateButtons() {
  const CarShopModel* car = SelectedCar();
  if (!car || !car->staticData || !PlayerInfo::Available()) return ShowButtons({});
  const GarageViewType type = GarageCarViewState::CurrentView();
  // The header offers the subscription, which makes stars cheaper and includes the season pass. The pass only starts
  // after the tutorial.
  ShowPart(upgradeHeader, type == Upgrade && RacePassDataManager::Available() && GameplayManager::IsTutorialShown() &&
                              !PlayerInfo::Instance()->IsFullyUpgraded(car->carId));
  ShowPart(carDescriptionText, type != Upgrade);
  for (const auto& row : rows)
    if (row) row->SetSize({type == Upgrade ? narrow : wide, row->Size().y});
  ShowButtons(CarInfoButtons::For(Case()));
}

void CarInfoPanel::ShowButtons(const CarInfoButtons& shown) {
  std::string buyLabel = SayTagged("txtBuy", "BUY");
  if (selectedUpgradePart == "Nos")
    buyLabel = SayTagged("txtAddNos", "+ NOS");
  else if (!selectedUpgradePart.empty())  // with its name, since the cheapest part is selected after each star
    buyLabel = "+ " + SayTagged("txtPart" + selectedUpgradePart, selectedUpgradePart);
  if (shown.Separator()) buyLabel.clear();  // no room for it beside two prices
  ShowPrice(buyCoinButton, shown.coin, "coin", buyLabel);
  ShowPrice(buyDiamondButton, shown.diamond, "diamond", buyLabel);
  // Highlights at most one price, and only if the player can pay it.
  const auto look = [this](bool highlighted) { return highlighted && !InPurchaseCooldown() ? "next" : "normal"; };
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (buyCoinButton) buyCoinButton->look = look(player && player->Coin() >= shown.coin);
  if (buyDiamondButton) {
    buyDiamondButton->look = look(!shown.Separator() && player && player->Diamond() >= shown.diamond);
    // If both buttons are shown, their shared shortcut pays in coins.
    if (buyCoinButton) buyDiamondButton->keys = shown.Separator() ? std::vector<std::string>() : buyCoinButton->keys;
  }
  ShowPart(buySeparatorButton, shown.Separator());
  ShowPart(diamondOfferPanel, shown.offer);
  ShowPart(openCratesButton, shown.openCrates);
  ShowPart(unlocksAtButton, shown.unlocksAt);
  if (unlocksAtButton && shown.unlocksAt) {
    unlocksAtButton->label = SayTagged("txtUnlocksAt", "UNLOCKS AT");
    const int maxLevel = CarDataManager::Catalogue()->MaxLevel();
    unlocksAtButton->aside =
        selectedSkin ? fmt::format("<sprite=star> {0}/{0}", maxLevel) : PriceTag("star", SelectedCar()->UnlocksAt());
  }
  ShowPart(upgradeButton, shown.upgrade);
  ShowPart(customizeButton, shown.customize);
  ShowPart(carSelectButton, shown.carSelect);
  ShowPart(fingerPointUpgrade, shown.fingerUpgrade);
  ShowPart(fingerPointDrive, shown.fingerDrive);
  ShowPart(fingerPointBuy, shown.fingerBuy);
}

Button* CarInfoPanel::BuyButton() const {
  for (const Ref<Button>& button : {buyCoinButton, buyDiamondButton})
    if (button && button->Active()) return button.Get();
  return nullptr;
}

void CarInfoPanel::UpdatePanel() {
  if (lastSelectedCarId >= 0) UpdateCarStats();
  UpdateButtons();
}

void CarInfoPanel::SelectUpgradePart(const std::string& partName) {
  partChangedAt = -1;  // ends the purchase cooldown
  selectedUpgradePart = partName;
  UpdateButtons();
}

void CarInfoPanel::SetSelectedSkin(const Skins::SkinInfo* skin) {
  // The list of skins is also filled while it is hidden.
  if (!IsOneOf(GarageCarViewState::CurrentView(), {Customize, DisplayCarCustomize})) skin = nullptr;
  if (skin && selectedSkin && skin->guid == selectedSkin->guid) return;
  selectedSkin = skin;
  if (skin) UpdateButtons();
}

void CarInfoPanel::TutorialThreeCarUpgradeDone() {
  if (PlayerInfo::Instance()->PlayerTutorialLevel() != FirstSteps::FirstStar) return;
  isTutorialUpgradeDone = true;
  UpdateButtons();
}
