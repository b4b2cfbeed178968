#pragma once
#include "engine/interface/Button.h"
#include "game/driving/progression/RewardSign.h"

// The tile of a bonus part: its slot, the cars that it fits, its stars and rarity. It can show any other reward too.
class BonusPartListItem : public Component {
 public:
  // What content sets; anything may be missing
  Ref<Image> borderImage, backgroundImage, partIcon, carIcon;
  Ref<SceneObject> carIconParent, quantityObject, equippedLabel;
  Ref<Text> numAdditionalCarsText, quantityText;
  std::vector<Ref<SceneObject>> starImages;  // in order
  Ref<Image> rewardPicture;                  // of a reward that is no part
  Ref<Text> rewardAmount;
  Ref<Button> button;
  Tint rareColor, epicColor, legendaryColor, defaultBorderColor;  // of the border
  Tint defaultSlotBackgroundColor, occupiedSlotBackgroundColor;

  // A `quantity` below 1 is not shown. Of several cars the preferred one is shown, or the first for −1.
  void Populate(const std::optional<CarBonusPart>& bonusPart, int quantity, bool equipped, int preferredCarDisplayId,
                bool interactable);
  // Any other reward. A single one has no number.
  void PopulateWithJustImage(const RewardSign& sign, int quantity);
  void PopulateWithJustImage(std::shared_ptr<Texture> image, int quantity);
  void OverrideRarity(int rarity);
  void Clear();
  MEMBERS(BonusPartListItem, Component, borderImage, backgroundImage, partIcon, carIcon, carIconParent, quantityObject,
          equippedLabel, numAdditionalCarsText, quantityText, starImages, rewardPicture, rewardAmount, button,
          rareColor, epicColor, legendaryColor, defaultBorderColor, defaultSlotBackgroundColor,
          occupiedSlotBackgroundColor)

 private:
  void ShowCars(const CarBonusPart& part, int preferredCarDisplayId);
  void ShowCarIcon(std::shared_ptr<Texture> picture, const std::string& icon);
  void ShowReward(std::shared_ptr<Texture> picture, const RewardSign& sign, int quantity);
  void ShowQuantity(const std::string& text);  // empty hides it
};
