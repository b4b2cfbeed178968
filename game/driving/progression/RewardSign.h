#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/player/cars/CarData.h"
#include "game/driving/progression/crates/CrateData.h"

// How the game shows a reward: an icon of the theme with its colour, and the tier for cars.
struct RewardSign {
  std::string icon;  // empty if there is none
  Tint colour;
  int tier = 0;  // of the car, 1 to 6; 0 if none is shown

  static RewardSign Of(ResourceType type);
  static RewardSign Of(CrateRewardTypes type);
  static RewardSign OfPart(const std::string& partName);  // "Body", "Brakes", …
  static Colour OfRarity(CarBonusPartRarity rarity);
};

// Shows a RewardSign in a small frame.
class RewardIcon : public Component {
 public:
  Ref<Image> sign;
  Ref<Text> tier;
  Ref<SceneObject> tierBadge;

  void Show(const RewardSign& reward);
  MEMBERS(RewardIcon, Component, sign, tier, tierBadge)
};
