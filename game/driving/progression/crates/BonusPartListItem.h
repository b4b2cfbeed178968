#pragma once
#include "engine/interface/Button.h"
#include "game/driving/progression/RewardSign.h"

// Shows a mod: which part of a car it improves, the cars that it fits, its stars and its rarity. It can also show any
// other reward.
class BonusPartListItem : public Component {
 public:
  // Set by content; all are optional
  Ref<Image> borderImage, backgroundImage, partIcon, carIcon;
  Ref<SceneObject> carIconParent, quantityObject, equippedLabel;
  Ref<Text> numAdditionalCarsText, quantityText;
  std::vector<Ref<SceneObject>> starImages;  // in order
  Ref<Image> rewardPicture;                  // for rewards other than mods
  Ref<Text> rewardAmount;
  Ref<Button> button;
  Tint rareColor, epicColor, legendaryColor, defaultBorderColor;  // of the border
  Tint defaultSlotBackgroundColor, occupiedSlotBackgroundColor;

  // A `quantity` below 1 isn't shown. If a mod fits several cars, shows the preferred one, or the first one for −1.
  void Populate(const std::optional<CarBonusPart>& bonusPart, int quantity, bool equipped, int preferredCarDisplayId,
                bool interactable);
  // Shows any other reward, with its quantity if that is at least 2.
  void PopulateWithJustImage(const RewardSign& sign, int quantity);
  void PopulateWithJustImage(std::shared_ptr<Texture> image, int quantity);
  void OverrideRarity(int rarity);  // sets the colour of the border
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
