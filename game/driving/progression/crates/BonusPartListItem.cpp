#include "game/driving/progression/crates/BonusPartListItem.h"

#include "engine/base/Format.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(BonusPartListItem)

namespace {

void SetPicture(Image& image, std::shared_ptr<Texture> picture, const std::string& icon) {
  image.picture = std::move(picture);
  image.icon = icon;
  image.object->SetActive(image.picture || !icon.empty());
}

}  // namespace

void BonusPartListItem::Clear() {
  if (partIcon) SetPicture(*partIcon, nullptr, "");
  if (rewardPicture) SetPicture(*rewardPicture, nullptr, "");
  SetText(rewardAmount, "");
  ShowCarIcon(nullptr, "");
  ShowQuantity("");
  ShowPart(equippedLabel, false);
  SetText(numAdditionalCarsText, "");
  ShowParts(starImages, false);
  if (borderImage) borderImage->border = defaultBorderColor;
  if (backgroundImage) backgroundImage->colour = defaultSlotBackgroundColor;
}

void BonusPartListItem::ShowQuantity(const std::string& text) {
  ShowPart(quantityObject, !text.empty());
  SetText(quantityText, text);
}

void BonusPartListItem::ShowCarIcon(std::shared_ptr<Texture> picture, const std::string& icon) {
  ShowPart(carIconParent, picture || !icon.empty());
  if (carIcon) SetPicture(*carIcon, std::move(picture), icon);
}

void BonusPartListItem::PopulateWithJustImage(const RewardSign& sign, int quantity) {
  ShowReward(nullptr, sign, quantity);
}

void BonusPartListItem::PopulateWithJustImage(std::shared_ptr<Texture> image, int quantity) {
  ShowReward(std::move(image), {.icon = "", .colour = Colour{1, 1, 1, 1}}, quantity);
}

void BonusPartListItem::ShowReward(std::shared_ptr<Texture> picture, const RewardSign& sign, int quantity) {
  Clear();
  if (rewardPicture) {
    SetPicture(*rewardPicture, std::move(picture), sign.icon);
    rewardPicture->colour = sign.colour;
  }
  if (rewardAmount && quantity >= 2) rewardAmount->SetWords(Format("{0:N0}", quantity));
}

void BonusPartListItem::OverrideRarity(int rarity) {
  if (!borderImage) return;
  switch (CarBonusPartRarity(rarity)) {
    case CarBonusPartRarity::Rare:
      borderImage->border = rareColor;
      break;
    case CarBonusPartRarity::Epic:
      borderImage->border = epicColor;
      break;
    case CarBonusPartRarity::Legendary:
      borderImage->border = legendaryColor;
      break;
  }
}

void BonusPartListItem::Populate(const std::optional<CarBonusPart>& bonusPart, int quantity, bool equipped,
                                 int preferredCarDisplayId, bool interactable) {
  Clear();
  if (!bonusPart) return;
  const CarBonusPart& part = *bonusPart;
  const RewardSign sign = RewardSign::OfPart(part.PartName);
  if (sign.icon.empty())
    LogError(
        "Error when populating BonusPartListItem: provided CarBonusPart part name isn't one of \"Body\", \"Brakes\", "
        "\"Engine\", \"Turbo\", or \"Wheels\". Part Name: {}",
        part.PartName);
  if (partIcon) {
    SetPicture(*partIcon, nullptr, sign.icon);
    partIcon->colour = sign.colour;
  }
  ShowCars(part, preferredCarDisplayId);
  ShowQuantity(quantity >= 1 ? fmt::format("x{}", quantity) : "");
  ShowPart(equippedLabel, equipped);
  for (size_t i = 0; i < starImages.size(); ++i) ShowPart(starImages[i], int(i) < part.NumStars);
  OverrideRarity(part.Rarity);
  if (button) button->interactable = interactable && !equipped;
  if (backgroundImage) backgroundImage->colour = occupiedSlotBackgroundColor;
}

void BonusPartListItem::ShowCars(const CarBonusPart& part, int preferredCarDisplayId) {
  if (part.ValidForAllCarsOfTier != -1) {
    // The theme has an icon for each of the six tiers.
    const int tier = part.ValidForAllCarsOfTier;
    const bool hasIcon = tier >= 1 && tier <= 6;
    if (!hasIcon) LogError("Error when populating BonusPartListItem: there is no icon for cars of tier {}", tier);
    return ShowCarIcon(nullptr, hasIcon ? fmt::format("tier{}", tier) : "");
  }
  const std::vector<int>& carIds = part.ValidCarIds;
  if (carIds.empty()) return LogError("Error when populating BonusPartListItem: this part is not valid on any cars!");
  const bool several = carIds.size() > 1;
  const int carId = several && preferredCarDisplayId != -1 ? preferredCarDisplayId : carIds[0];
  if (several) SetText(numAdditionalCarsText, fmt::format("+{}", carIds.size() - 1));
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car)
    return LogError("Error when populating BonusPartListItem: CarDataInfo does not exist for car with id: {}", carId);
  if (AssetManager::Available()) ShowCarIcon(AssetManager::instance()->LoadCarPreviewSprite(*car), "");
}
