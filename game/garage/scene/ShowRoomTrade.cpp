// What the shown car costs, and its parts once the player owns it.
#include "game/core/text/LocalizationManager.h"
#include "game/garage/CarDataManager.h"
#include "game/garage/scene/ShowRoom.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/TopMenuBar.h"

namespace {

std::string Price(const char* sign, int amount) {
  return fmt::format("<sprite={}> {}", sign, TopMenuBar::ShortNumber(amount));
}

ResourceType Currency(const CarDataInfo& car) { return car.Coin > 0 ? ResourceType::Coin : ResourceType::Diamond; }

}  // namespace

void ShowRoom::ShowTrade() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(carId);
  const bool owned = player.OwnsCar(carId), locked = player.carUpgradeTotal < car.UnlocksAt;
  drive->interactable = owned || (!locked && player.CanBuyCar(carId, Currency(car)));
  drive->aside = "";
  if (owned) {
    drive->label = LocalizationManager::Translate("txtDrive", "DRIVE");
  } else if (locked) {
    drive->label = LocalizationManager::Translate("txtLocked", "Locked");
    drive->aside = Price("star", car.UnlocksAt);
  } else {
    drive->label = LocalizationManager::Translate("txtBuy", "BUY");
    drive->aside = car.Coin > 0 ? Price("coin", car.Coin) : Price("diamond", car.Diamond);
  }
  parts->SetActive(owned);
  if (owned) ShowParts(player);
}

void ShowRoom::ShowParts(const PlayerInfo& player) {
  const CarStaticData& catalogue = *CarDataManager::Catalogue();
  for (const CarPartInfo& part : catalogue.CarUpgrade) {
    Ref<Button>& button = partButtons[part.PartName];
    if (!button) {
      button = Copy(Template::Load("ui/part_button"), parts.Get())->Get<Button>();
      button->object->name = part.PartName;
      std::string icon = part.PartName;
      icon[0] = char(std::tolower(uint8_t(icon[0])));
      button->object->Child("Icon")->Get<Image>()->icon = icon;
      button->onClick.Add(this, [this, name = part.PartName] { Upgrade(name); });
    }
    const int most = catalogue.MaxUpgradeLevel(part.PartName), cost = player.UpgradeCost(carId, part.PartName);
    const int level = player.GetCarPartLevel(carId, part.PartName);
    const bool sold = level < most && cost >= 0;
    button->object->Child("Level")->Get<Text>()->SetWords(fmt::format("<sprite=star>{}", level));
    button->object->Child("Price")->Get<Text>()->SetWords(sold ? Price("coin", cost) : "<sprite=done>");
    button->interactable = player.CanUpgradePart(carId, part.PartName);
  }
}

void ShowRoom::Upgrade(const std::string& part) {
  PlayerInfo::Instance()->UpgradeCarPart(carId, part, false);
  Puff();
  ShowNumbers();
  ShowTrade();
}

void ShowRoom::Buy() {
  const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(carId);
  PlayerInfo::Instance()->BuyCar(carId, Currency(car), false);
  Show(carId);
  Puff();
}
