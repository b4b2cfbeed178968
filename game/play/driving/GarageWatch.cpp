// Looks on while any script plays: the garage shows what the player has.
#include "engine/base/Format.h"
#include "engine/play/PlayScript.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/GarageCameraControl.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/ModsButton.h"
#include "game/driving/progression/quests/QuestsButton.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"
#include "game/driving/progression/racepass/RacePassButton.h"
#include "game/play/driving/Differences.h"

namespace {

using enum GarageCarViewState::GarageViewType;

void ComparePaint(Differences& differences, const SceneObject* car, int carId) {
  const auto* body = car ? car->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include) : nullptr;
  const Skins::SkinInfo* chosen = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(carId);
  if (body && body->paint && chosen && chosen->material)
    differences.Compare("the paint of " + car->name, body->paint->path, chosen->material->path);
}

// The car wears what he looks at. A lock is on the paints that he can only try on.
void ComparePaints(Differences& differences, const PlayerInfo& player, const GarageCarPreviews& cars) {
  const SkinSelectLayout* row = Find<SkinSelectLayout>();
  const SceneObject* car = cars.GetCurrentFocusedCar();
  const auto* body = car ? car->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include) : nullptr;
  if (!row || !body || !body->paint) return;
  const int stars = player.GetCarLevel(cars.GetCurrentFocusedCarId());
  for (const Ref<SkinPreviewItem>& swatch : row->currentPreviews) {
    const Skins::SkinInfo* paint = Skins::SkinDb::Instance()->GetSkinByGuid(swatch->object->name);
    if (!paint || !swatch->Active()) continue;
    differences.Compare("whether there is a lock on " + paint->name, swatch->locked->ActiveSelf(),
                        paint->IsLocked(stars, SkinSelectLayout::MaxLevel()));
    differences.Compare("whether there is a frame around " + paint->name, IsShown(swatch->selectedBorder),
                        swatch->isSelected);
    differences.Compare("whether " + paint->name + " is rare", Colour(swatch->qualityIndicator->colour).a > 0,
                        paint->quality != Quality::Common);
    if (!swatch->isSelected) continue;
    differences.Compare("the paint in the room", body->paint->path, paint->material->path);
    differences.Compare("its name", row->skinTitleText->Words(),
                        LocalizationManager::Translate(paint->name, paint->name));
  }
}

void CompareRoom(Differences& differences, PlayerInfo& player) {
  const auto* cars = GarageCarPreviews::IfAvailable();
  const GarageCarViewState::GarageViewType view = GarageCarViewState::Shown();
  if (!cars) return;
  const GarageCameraControl* eye = GarageCameraControl::Instance();
  const SceneObject* car = cars->GetCurrentFocusedCar();
  if (view != FullGarage && eye && car)
    differences.Compare("whether he sees " + car->name,
                        GarageCameraControl::IsTargetVisible(eye->MasterCamera(), car->transform->WorldPosition()),
                        true);
  if (IsOneOf(view, {Customize, DisplayCarCustomize})) return ComparePaints(differences, player, *cars);
  if (IsOneOf(view, {MainCar, FullGarage, Upgrade})) {
    const int carId = cars->GetCurrentFocusedCarId();
    differences.Compare("the car in the room", std::to_string(carId), std::to_string(player.CurrentCarId()));
    ComparePaint(differences, cars->GetCurrentFocusedCar(), carId);
  }
  const std::vector<int> stands = player.CurrentDisplayCarIds();
  for (size_t i = 0; i < stands.size(); ++i) ComparePaint(differences, cars->GetSpawnedDisplayCar(int(i)), stands[i]);
}

void CompareCard(Differences& differences, const PlayerInfo& player, const CarPreviewItem& card, bool chosen) {
  const CarDataInfo* car = card.carId < 0 ? nullptr : CarDataManager::Instance()->GetCarData(card.carId);
  if (!car) return;
  const std::string& name = car->DisplayName;
  const bool owned = player.OwnsCar(card.carId), locked = !owned && player.carUpgradeTotal < car->UnlocksAt;
  differences.Compare("whether he has " + name, card.ownedPanel->ActiveSelf(), owned);
  differences.Compare("whether " + name + " is locked", card.lockedPanel->ActiveSelf(), locked);
  differences.Compare("whether he has several of " + name, card.quantityObject->ActiveSelf(),
                      player.GetQuantityOfCarOwned(card.carId) > 1);
  const int price = owned || locked ? 0 : std::max(car->Diamond > 0 ? car->Diamond : car->Coin, 0);
  differences.Compare("the price of " + name, card.pricePanel->ActiveSelf() ? LastWord(card.priceText->Words()) : "",
                      price > 0 ? Format("{0:N0}", price) : "");
  differences.Compare("whether " + name + " is marked", card.face->borderWidth > 1, chosen);
  if (chosen) differences.Compare("whether " + name + " is new to him", card.newPanel->ActiveSelf(), false);
  const Skins::SkinDb& paints = *Skins::SkinDb::Instance();
  const Skins::SkinInfo* paint = owned ? paints.GetSelectedSkinByCarID(card.carId) : nullptr;
  if (paint && paint != &paints.GetSkinsForCar(card.carId).front() && card.carImage->picture)  // the first has none
    differences.Compare("whether the card of " + name + " shows its paint",
                        card.carImage->picture->path.find(paint->guid) != std::string::npos, true);
}

void ComparePanel(Differences& differences, const PlayerInfo& player) {
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  const CarShopController* shop = CarShopController::IfAvailable();
  const CarShopModel* car = shop ? shop->selectedCar.Get() : nullptr;
  if (panel && car && car->staticData) {
    differences.Compare("the car's name", panel->carNameText->Words(), car->DisplayName());
    differences.Compare("the car's tier", panel->carTier->Words(), std::to_string(car->Tier() + 1));
    if (player.OwnsCar(car->carId))
      differences.Compare("the car's stars", panel->starProgress->Words(), player.GetCarLevelProgress(car->carId));
    const auto asks = [&](const char* what, const Ref<Button>& button, int price) {
      if (button->Active()) differences.Compare(what, LastWord(button->aside), Format("{0:N0}", price));
    };
    differences.Compare("whether he can choose how to pay", IsShown(panel->buySeparatorButton),
                        panel->buyCoinButton->Active() && panel->buyDiamondButton->Active());
    if (GarageCarViewState::Shown() != Upgrade)
      differences.Compare("whether the car has nitro", IsShown(panel->nosDisplay), car->UseNos());
    if (GarageCarViewState::Shown() == UnownedCar) {
      asks("the car's price in coins", panel->buyCoinButton, car->Coin());
      asks("the car's price in diamonds", panel->buyDiamondButton,
           car->Diamond() / (IsShown(panel->diamondOfferPanel) ? 2 : 1));
      asks("the stars that it waits for", panel->unlocksAtButton, car->UnlocksAt());
    }
  }
  if (shop && shop->showAllCars && shop->carCollectionProgress->Active())
    differences.Compare("how many cars he has", shop->carCollectionProgress->carsOwnedTotal->Words(),
                        std::to_string(player.userData->ownedCars->size()));
  for (const CarPreviewItem* card : FindAll<CarPreviewItem>())
    CompareCard(differences, player, *card, car && car->carId == card->carId);
}

// The stars that each part of his car has, and the price of the next one.
void CompareParts(Differences& differences, const PlayerInfo& player) {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  if (GarageCarViewState::Shown() != Upgrade || !catalogue || !panel) return;
  for (const UpgradeButton* button : FindAll<UpgradeButton>()) {
    const std::string& part = button->UpgradePartName;
    if (part == "Nos" || catalogue->IsSubscriptionPart(part)) continue;
    const int stars = player.GetCurrentCarPartLevel(part);
    differences.Compare("the stars of " + part, std::to_string(Lit(button->upgradeStars)), std::to_string(stars));
    const bool more = stars < catalogue->MaxUpgradeLevel(part);
    differences.Compare("the price of " + part, LastWord(button->partCost->Words()),
                        more ? Format("{0:N0}", player.UpgradeCost(player.CurrentCarId(), part)) : "");
    differences.Compare("whether " + part + " is complete", IsShown(button->completeText), !more);
    differences.Compare("whether he can pay " + part, IsShown(button->affordEffects.front()),
                        player.CanUpgradePart(player.CurrentCarId(), part));
    const bool chosen = part == panel->selectedUpgradePart;
    differences.Compare("whether " + part + " is chosen", button->Get<Button>()->chosen, chosen);
    if (chosen && panel->buyCoinButton->Active())
      differences.Compare("what he buys", LastWord(panel->buyCoinButton->aside), LastWord(button->partCost->Words()));
  }
}

// Dots and arrows that say where something waits.
void CompareSigns(Differences& differences, const PlayerInfo& player) {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  const auto opens = [&](const CrateData& crate) { return crates->CanBuyCrate(crate); };
  for (const CratesButton* button : FindAll<CratesButton>())
    if (crates && button->alertDot)
      differences.Compare("the dot of the crates", button->alertDot->ActiveSelf(),
                          std::ranges::any_of(crates->GetAllAvailableCrates(), opens));
  for (const RacePassButton* button : FindAll<RacePassButton>())
    if (button->notification && RacePassDataManager::Available())
      differences.Compare("the dot of the race pass", button->notification->ActiveSelf(),
                          RacePassDataManager::Instance()->HasClaimableReward());
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  for (const QuestsButton* button : FindAll<QuestsButton>())
    if (button->alertDot && quests && quests->DailyQuestsHaveOutstandingRewards())
      differences.Compare("the dot of the quests", button->alertDot->ActiveSelf(), true);
  const CarShopController* shop = CarShopController::IfAvailable();
  for (const UpgradeBadge* badge : FindAll<UpgradeBadge>())
    if (badge->showInGarage && badge->badgeImage && shop && shop->selectedCar)
      differences.Compare("whether he can pay a star", badge->badgeImage->ActiveSelf(),
                          player.CanUpgradeCar(shop->selectedCar->carId));
  for (const ModsButton* button : FindAll<ModsButton>()) {
    int mods = 0;
    for (const auto& stack : player.GetUnusedBonusPartsForCarAndPartName(player.CurrentCarId(), button->partName))
      mods += stack.second;
    differences.Compare("the mods for " + button->partName, button->count->Words(), std::to_string(mods));
  }
}

const PlayWatch garageWatch([](float seconds) {
  static Differences differences(1.5f);
  static float passed = 0;
  if (!IsTimeToLook(seconds, passed)) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  if (GameplayManager::IsIn(GameState::IN_GARAGE) && IsShown(CanvasManager::Instance()->garageUI)) {
    CompareRoom(differences, player);
    ComparePanel(differences, player);
    CompareParts(differences, player);
    CompareSigns(differences, player);
  }
  differences.Judge(std::exchange(passed, 0.f));
});

}  // namespace
