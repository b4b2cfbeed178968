// A step for play scripts: `saved` saves the game, and fails if the garage shows anything that differs from the file.
#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "engine/play/PlayScript.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/screens/TopMenuBar.h"
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

namespace {

using StandardModules::SaveSystem::SaveFileManager;
using StandardModules::SaveSystem::Backends::LocalBackend;

void ExpectSaved(const std::string& what, const std::string& shown, const std::string& saved) {
  if (shown != saved) throw std::runtime_error(fmt::format("{} reads {}, but {} is saved", what, shown, saved));
}

// The save file, as the next run will load it.
SaveFile Stored() {
  SaveFileManager::FinishSaving();
  const auto text = LocalBackend::Decode(Files::Read(Files::DataFolder() / "CarSave").value_or(""));
  if (!text) throw std::runtime_error("there is no save file");
  SaveFile file("CarSave", /*cacheOnly*/ true);
  file.Load(*text);
  return file;
}

void ComparePurse(SaveFile& file) {
  const TopMenuBar* bar = Find<TopMenuBar>();
  if (!bar) throw std::runtime_error("there is no bar with a purse");
  ExpectSaved("the purse of coins", bar->coinText->Words(), TopMenuBar::ShortNumber(file.Get<int>("coin")));
  ExpectSaved("the purse of diamonds", bar->diamondText->Words(), TopMenuBar::ShortNumber(file.Get<int>("diamond")));
}

void CompareCar(const CarInfoPanel& panel, const CarSaveData& car) {
  const CarStaticData& catalogue = *CarDataManager::Catalogue();
  ExpectSaved("the car's stars", panel.starProgress->Words(),
              fmt::format("{}/{}", car.TotalCarLevel(), catalogue.MaxLevel()));
  const CarDataInfo& info = *CarDataManager::Instance()->GetCarData(car.carId);
  const CarStat stat = CarNumbers(info, &car);
  ExpectSaved("acceleration", panel.acceleration->number->Words(), NumberText(stat.Acceleration, "N2"));
  ExpectSaved("braking", panel.braking->number->Words(), NumberText(stat.Braking, "N2"));
  ExpectSaved("grip", panel.grip->number->Words(), NumberText(stat.Grip * CarInfoPanel::gripFactor, "N2"));
  for (const UpgradeButton* part : FindAll<UpgradeButton>()) {
    if (part->UpgradePartName == "Nos") continue;  // nitro has no stars, and GetUpgradeCost would throw
    const int price = catalogue.GetUpgradeCost(car.rType, info.Tier, car.GetPartLevelForCarPart(part->UpgradePartName),
                                               part->UpgradePartName);
    ExpectSaved("the next star of " + part->UpgradePartName, part->partCost->Words(),
                Format("<sprite=coin> {0:N0}", price));
  }
}

const PlayVerb savedVerb("saved", [](PlayStep& step) {
  if (step.frame == 0) SaveFileManager::SaveNow();
  ++step.frame;
  if (step.frame < 3) return false;  // the file is written at the end of the frame
  SaveFile file = Stored();
  ComparePurse(file);

  const auto cars = file.Get<std::vector<CarSaveData>>("ownedCars");
  const auto findOwned = [&](int carId) { return std::ranges::find(cars, carId, &CarSaveData::carId); };
  for (const CarPreviewItem* card : FindAll<CarPreviewItem>())
    ExpectSaved("the card of " + card->object->name, card->ownedPanel->ActiveSelf() ? "owned" : "for sale",
                findOwned(card->carId) != cars.end() ? "owned" : "for sale");
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  if (!panel) throw std::runtime_error("the player is not in the garage");
  if (const auto car = findOwned(panel->SelectedCar()->carId); car != cars.end()) CompareCar(*panel, *car);

  const auto displayCars = file.Get<std::vector<int>>("currentDisplayCarIds");
  for (size_t i = 0; i < displayCars.size(); ++i) {
    const SceneObject* car = GarageCarPreviews::Instance()->GetSpawnedDisplayCar(int(i));
    ExpectSaved(fmt::format("stand {}", i + 1), std::to_string(car ? car->GetInChildren<CarShopModel>()->carId : -1),
                std::to_string(displayCars[i]));
  }
  return true;
});

}  // namespace
