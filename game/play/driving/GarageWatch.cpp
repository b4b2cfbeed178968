// Checks during play scripts that the garage shows what the player has.
#include "game/play/driving/GarageWatch.h"

#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/GarageCameraControl.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/ModsButton.h"
#include "game/driving/progression/quests/QuestsButton.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"
#include "game/driving/progression/racepass/RacePassButton.h"
#include "game/shared/core/text/Say.h"

namespace {

using enum GarageCarViewState::GarageViewType;

void CheckPaint(const SceneObject* car, int carId) {
  const auto* body = car ? car->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include) : nullptr;
  const Skins::SkinInfo* chosen = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(carId);
  if (body && body->paint && chosen && chosen->material)
    Expect("the paint of " + car->name, body->paint->path, chosen->material->path);
}

// The car has to be visible, in full detail, and alone in its position.
void CheckFocusedCar(const SceneObject& car) {
  Expect("whether " + car.name + " stands there", car.Active(), true);
  const auto* model = car.GetInChildren<CarShopModel>();
  const auto* body = car.GetInChildren<MeshRenderer>();
  if (!model || !body) return;
  Expect("whether " + car.name + " is coarse", body->forcedLevel != 0, false);
  constexpr float minDistance = 1.5f;  // metres
  const auto cars = std::ranges::count_if(FindAll<CarShopModel>(), [&](const CarShopModel* other) {
    return glm::distance(other->transform->WorldPosition(), model->transform->WorldPosition()) < minDistance;
  });
  Expect("how many cars stand where " + car.name + " does", int(cars), 1);
}

// Whether the garage shows the sparks of an epic or legendary paint.
bool Glitters() {
  const auto* particles = Find<GarageParticleController>();
  return particles && particles->rarityParticleInstance;
}

// The selected paint is on the car. Paints that can only be tried on have a lock.
void CheckPaintList(const PlayerInfo& player, const GarageCarPreviews& cars) {
  const SkinSelectLayout* row = Find<SkinSelectLayout>();
  const SceneObject* car = cars.GetCurrentFocusedCar();
  const auto* body = car ? car->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include) : nullptr;
  if (!row || !body || !body->paint) return;
  const int carId = cars.GetCurrentFocusedCarId(), stars = player.GetCarLevel(carId);
  const auto shown = std::ranges::count_if(row->currentPreviews, &IsShown<SkinPreviewItem>);
  Expect("how many paints there are", int(shown), int(Skins::SkinDb::Instance()->GetSkinsForCar(carId).size()));
  for (const Ref<SkinPreviewItem>& swatch : row->currentPreviews) {
    const Skins::SkinInfo* paint = Skins::SkinDb::Instance()->GetSkinByGuid(swatch->object->name);
    if (!paint || !swatch->Active()) continue;
    Expect("whether there is a lock on " + paint->name, swatch->locked->ActiveSelf(),
           paint->IsLocked(stars, SkinSelectLayout::MaxLevel()));
    Expect("whether there is a frame around " + paint->name, IsShown(swatch->selectedBorder), swatch->isSelected);
    Expect("whether there is a mark for rare paints on " + paint->name, IsShown(swatch->qualityIndicator),
           paint->quality != Quality::Common);
    Expect("whether the player sees the colours of " + paint->name, bool(swatch->previewImage->picture), true);
    if (!swatch->isSelected) continue;
    Expect("the paint in the room", body->paint->path, paint->material->path);
    Expect("its name", row->skinTitleText->Words(),
           LocalizationManager::Translate(paint->name, paint->name, XMLDatabase::Data));
    Expect("whether " + paint->name + " glitters", Glitters(), paint->quality >= Quality::Epic);
  }
}

void CheckRoom(PlayerInfo& player) {
  const auto* cars = GarageCarPreviews::IfAvailable();
  const GarageCarViewState::GarageViewType view = GarageCarViewState::CurrentView();
  if (!cars) return;
  Expect("whether the garage looks as if the player drove fast", View::lensBend != 0 || View::vignette.a > 0, false);
  const GarageCameraControl* camera = GarageCameraControl::Instance();
  const SceneObject* car = cars->GetCurrentFocusedCar();
  if (view != FullGarage && camera && car)
    Expect("whether the player sees " + car->name,
           GarageCameraControl::IsTargetVisible(camera->MasterCamera(), car->transform->WorldPosition()), true);
  if (car) CheckFocusedCar(*car);
  if (IsOneOf(view, {Customize, DisplayCarCustomize})) return CheckPaintList(player, *cars);
  Expect("whether the player's car glitters", Glitters(), false);
  if (IsOneOf(view, {MainCar, FullGarage, Upgrade})) {
    const int carId = cars->GetCurrentFocusedCarId();
    Expect("the car in the room", carId, player.CurrentCarId());
    CheckPaint(cars->GetCurrentFocusedCar(), carId);
  }
  const std::vector<int>& displayCars = player.userData->currentDisplayCarIds.Get();
  for (size_t i = 0; i < displayCars.size(); ++i) CheckPaint(cars->GetSpawnedDisplayCar(int(i)), displayCars[i]);
}

void CheckCard(const PlayerInfo& player, const CarPreviewItem& card, bool chosen) {
  const CarDataInfo* car = card.carId < 0 ? nullptr : CarDataManager::Instance()->GetCarData(card.carId);
  if (!car) return;
  const std::string& name = car->DisplayName;
  const bool owned = player.OwnsCar(card.carId), locked = !owned && player.carUpgradeTotal < car->UnlocksAt;
  Expect("whether the player has " + name, card.ownedPanel->ActiveSelf(), owned);
  Expect("whether " + name + " is locked", card.lockedPanel->ActiveSelf(), locked);
  Expect("whether the player has several of " + name, card.quantityObject->ActiveSelf(),
         player.GetQuantityOfCarOwned(card.carId) > 1);
  Expect("the tier of " + name, card.carTierText->Words(), std::to_string(car->Tier + 1));
  Expect("whether " + name + " has nitro", card.nosIcon->ActiveSelf(), car->UseNos);
  if (locked) Expect("the stars for " + name, LastWord(card.lockedText->Words()), Format("{0:N0}", car->UnlocksAt));
  const int price = car->Diamond > 0 ? car->Diamond : car->Coin;
  const bool forSale = !owned && !locked && price > 0;
  Expect("the price of " + name, card.pricePanel->ActiveSelf() ? LastWord(card.priceText->Words()) : "",
         forSale ? Format("{0:N0}", price) : "");
  Expect("whether " + name + " is marked", card.face->borderWidth > 1, chosen);
  if (chosen) Expect("whether " + name + " is new to the player", card.newPanel->ActiveSelf(), false);
  const Skins::SkinDb& paints = *Skins::SkinDb::Instance();
  const Skins::SkinInfo* paint = owned ? paints.GetSelectedSkinByCarID(card.carId) : nullptr;
  // The first paint has no picture of its own.
  if (paint && paint != &paints.GetSkinsForCar(card.carId).front() && card.carImage->picture)
    Expect("whether the card of " + name + " shows its paint",
           card.carImage->picture->path.find(paint->guid) != std::string::npos, true);
}

// Each view shows its own parts of the screen, and hides those of other views.
void CheckAreas(const PlayerInfo& player, const CarShopController& shop) {
  const GarageCarViewState::GarageViewType view = GarageCarViewState::CurrentView();
  const bool paintView = IsOneOf(view, {Customize, DisplayCarCustomize});
  const bool mainView = IsOneOf(view, {MainCar, FullGarage});
  Expect("whether the player sees the parts of their car", IsShown(shop.upgradeSelectArea), view == Upgrade);
  Expect("whether the player sees paints", IsShown(shop.customizeArea), paintView);
  Expect("whether the player sees the list of cars", IsShown(shop.carSelectArea), view != Upgrade && !paintView);
  Expect("whether the player can turn to another stand", IsShown(shop.displayCarsArea), view == DisplayCar);
  Expect("whether the player can drive", IsShown(shop.driveButton), mainView);
  const std::vector<int>& displayCars = player.userData->currentDisplayCarIds.Get();
  Expect("whether the player can go to the stands", IsShown(shop.displayCarsToggle),
         mainView && std::ranges::any_of(displayCars, [](int carId) { return carId != -1; }));
  if (!IsShown(shop.tabs)) return;

  // The selected tab decides which cars are listed.
  const bool mine = shop.myCarsTab->chosen, ofZone = shop.currentTierTab->chosen, all = shop.showAllTab->chosen;
  Expect("how many tabs are marked", mine + ofZone + all, 1);
  std::set<int> tiers;
  int notOwned = 0;
  for (const CarPreviewItem* card : FindAll<CarPreviewItem>())
    if (const CarDataInfo* car = CarDataManager::Instance()->GetCarData(card->carId)) {
      tiers.insert(car->Tier);
      notOwned += !player.OwnsCar(car->Id);
    }
  if (ofZone) Expect("of how many tiers ZONE lists cars", int(tiers.size()), 1);
  const bool ownsAllCars = int(player.userData->ownedCars->size()) >= CarDataManager::Instance()->TotalPlayableCars();
  if (!ofZone && !ownsAllCars) Expect("whether the player sees only their cars", notOwned == 0, mine);
}

void CheckButtons(const PlayerInfo& player, const CarInfoPanel& panel, const CarShopModel& car) {
  const bool mine = player.OwnsCar(car.carId), locked = player.carUpgradeTotal < car.UnlocksAt();
  const bool forSale = car.Coin() > 0 || car.Diamond() > 0;
  Expect("whether the player can upgrade it", IsShown(panel.upgradeButton), mine);
  Expect("whether the player can paint it", IsShown(panel.customizeButton), mine);
  Expect("whether the player can buy it", IsShown(panel.buyCoinButton) || IsShown(panel.buyDiamondButton),
         !mine && forSale && !locked);
  Expect("whether it waits for stars", IsShown(panel.unlocksAtButton), !mine && forSale && locked);
  Expect("whether it lies in crates", IsShown(panel.openCratesButton),
         !mine && !forSale && PlayerInfo::IsTutorialShown());
}

void CheckPanel(const PlayerInfo& player) {
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  const CarShopController* shop = CarShopController::IfAvailable();
  const CarShopModel* car = shop ? shop->selectedCar.Get() : nullptr;
  if (panel && car && car->staticData) {
    Expect("the car's name", panel->carNameText->Words(), car->DisplayName());
    Expect("the car's tier", panel->carTier->Words(), std::to_string(car->Tier() + 1));
    const CarStat stat = CarNumbers(*car->staticData, player.FindOwnedCar(car->carId));
    const std::string speed = panel->topSpeed->number->Words();
    Expect("the car's top speed", speed.substr(0, speed.find('<')),
           NumberText(stat.MaxSpeed * CarInfoPanel::milesPerKilometre, "N1"));
    Expect("the car's grip", panel->grip->number->Words(), NumberText(stat.Grip * CarInfoPanel::gripFactor, "N2"));
    if (player.OwnsCar(car->carId))
      Expect("the car's stars", panel->starProgress->Words(), player.GetCarLevelProgress(car->carId));
    Expect("whether the player can choose how to pay", IsShown(panel->buySeparatorButton),
           panel->buyCoinButton->Active() && panel->buyDiamondButton->Active());
    if (IsOneOf(GarageCarViewState::CurrentView(), {MainCar, FullGarage, UnownedCar}))
      CheckButtons(player, *panel, *car);
    if (GarageCarViewState::CurrentView() != Upgrade)
      Expect("whether the car has nitro", IsShown(panel->nosDisplay), car->UseNos());
    if (GarageCarViewState::CurrentView() == UnownedCar) {
      const auto expectPrice = [](const char* what, const Ref<Button>& button, int price) {
        if (button->Active()) Expect(what, LastWord(button->aside), Format("{0:N0}", price));
      };
      expectPrice("the car's price in coins", panel->buyCoinButton, car->Coin());
      expectPrice("the car's price in diamonds", panel->buyDiamondButton,
                  car->Diamond() / (IsShown(panel->diamondOfferPanel) ? 2 : 1));
      expectPrice("the stars that it waits for", panel->unlocksAtButton, car->UnlocksAt());
    }
  }
  if (shop) CheckAreas(player, *shop);
  if (shop && shop->showAllCars && shop->carCollectionProgress->Active()) {
    Expect("how many cars the player has", shop->carCollectionProgress->carsOwnedTotal->Words(),
           std::to_string(player.userData->ownedCars->size()));
    Expect("how many cars there are", shop->carCollectionProgress->carsTotal->Words(),
           std::to_string(CarDataManager::Instance()->TotalPlayableCars()));
  }
  for (const CarPreviewItem* card : FindAll<CarPreviewItem>())
    CheckCard(player, *card, car && car->carId == card->carId);
}

void CheckNitro(const PlayerInfo& player, const UpgradeButton& button) {
  const int carId = player.CurrentCarId(), charges = player.NosAmount(carId);  // −1 = unlimited
  Expect("the price of nitro", LastWord(button.partCost->Words()),
         charges < 0 ? "" : Format("{0:N0}", player.NosCost(carId)));
  if (charges >= 0)
    Expect("the player's nitro", button.nosText->Words(), SayTagged("txtNosAmount", "{0}x NOS", charges));
}

void CheckParts(const PlayerInfo& player) {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  if (GarageCarViewState::CurrentView() != Upgrade || !catalogue || !panel) return;
  for (const UpgradeButton* button : FindAll<UpgradeButton>()) {
    const std::string& part = button->UpgradePartName;
    if (part == "Nos") CheckNitro(player, *button);
    if (part == "Nos" || catalogue->IsSubscriptionPart(part)) continue;
    const int stars = player.GetCurrentCarPartLevel(part);
    Expect("the stars of " + part, CountLit(button->upgradeStars), stars);
    const bool hasNextStar = stars < catalogue->MaxUpgradeLevel(part);
    Expect("the price of " + part, LastWord(button->partCost->Words()),
           hasNextStar ? Format("{0:N0}", player.UpgradeCost(player.CurrentCarId(), part)) : "");
    Expect("whether " + part + " is complete", IsShown(button->completeText), !hasNextStar);
    Expect("whether mods can go on " + part, IsShown(button->bonusPartsButton), !hasNextStar);
    Expect("whether the player can pay " + part, IsShown(button->affordEffects.front()),
           player.CanUpgradePart(player.CurrentCarId(), part));
    const bool chosen = part == panel->selectedUpgradePart;
    Expect("whether " + part + " is chosen", button->Get<Button>()->chosen, chosen);
    if (chosen && panel->buyCoinButton->Active())
      Expect("what the player buys", LastWord(panel->buyCoinButton->aside), LastWord(button->partCost->Words()));
  }
}

void CheckBadges(const PlayerInfo& player) {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  const auto canBuy = [&](const CrateData& crate) { return crates->CanBuyCrate(crate); };
  for (const CratesButton* button : FindAll<CratesButton>())
    if (crates && button->alertDot)
      Expect("the dot of the crates", button->alertDot->ActiveSelf(),
             std::ranges::any_of(crates->GetAllAvailableCrates(), canBuy));
  for (const RacePassButton* button : FindAll<RacePassButton>())
    if (button->notification && RacePassDataManager::Available())
      Expect("the dot of the race pass", button->notification->ActiveSelf(),
             RacePassDataManager::Instance()->HasClaimableReward());
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  for (const QuestsButton* button : FindAll<QuestsButton>())
    if (button->alertDot && quests && quests->HasClaimableReward())  // the dot also marks new quests
      Expect("the dot of the quests", button->alertDot->ActiveSelf(), true);
  const CarShopController* shop = CarShopController::IfAvailable();
  for (const UpgradeBadge* badge : FindAll<UpgradeBadge>())
    if (badge->showInGarage && badge->badgeImage && shop && shop->selectedCar)
      Expect("whether the player can pay a star", badge->badgeImage->ActiveSelf(),
             player.CanUpgradeCar(shop->selectedCar->carId));
  for (const ModsButton* button : FindAll<ModsButton>()) {
    int mods = 0;
    for (const auto& [mod, count] :
         player.GetUnusedBonusPartsForCarAndPartName(player.CurrentCarId(), button->partName))
      mods += count;
    Expect("the mods for " + button->partName, button->count->Words(), std::to_string(mods));
    Expect("whether mods wait for " + button->partName, IsShown(button->countMark), mods > 0);
  }
}

const PlayWatch garageWatch({.every = 0.1f, .patience = 1.5f}, [](float) {
  if (!IsTutorialOver() || !IsInGarage()) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  CheckRoom(player);
  CheckPanel(player);
  CheckParts(player);
  CheckBadges(player);
});

}  // namespace
