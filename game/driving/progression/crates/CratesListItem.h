#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Layout.h"
#include "game/driving/progression/RewardSign.h"

// The picture of a crate: a suitcase in the colour of its type.
class CrateCase : public Component {
 public:
  std::vector<Ref<Image>> body, shine;  // parts in the metal's colour, and in a lighter shade
  void Show(int crateId);
  static Colour Metal(int crateId);
  MEMBERS(CrateCase, Component, body, shine)
};

// A crate that can be bought: shows its possible rewards and its price.
class CratesListItem : public Component {
 public:
  // Set by content
  Ref<Text> title, costText;
  Ref<CrateCase> crateImage;
  Ref<Image> costIcon, ground;  // ground: the background
  Ref<SceneObject> rewardIconsParent;
  Ref<RewardIcon> rewardIconTemplate;
  Ref<Button> buyButton;
  bool overrideRewardsScale = false;  // smaller icons, for a narrow card

  std::vector<Ref<RewardIcon>> rewardImages;  // one for each possible reward

  void Populate(const CrateData& crateData, Action<> onClickCallback, bool isFree);
  void OnClick();
  MEMBERS(CratesListItem, Component, title, costText, crateImage, costIcon, ground, rewardIconsParent,
          rewardIconTemplate, buyButton, overrideRewardsScale, OnClick)

 private:
  void AdjustRewardIcons(size_t count);
  void ShowPrice(const CrateData& crateData, bool isFree);
  Action<> onClick;
};
