#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Layout.h"
#include "game/driving/progression/RewardSign.h"

// The suitcase that stands for a crate: one drawing in three colours.
class CrateCase : public Component {
 public:
  std::vector<Ref<Image>> body, shine;  // parts that take the metal's colour, and its light one
  void Show(int crateId);
  static Colour Metal(int crateId);
  MEMBERS(CrateCase, Component, body, shine)
};

// A crate for sale: what may lie in it and what it costs.
class CratesListItem : public Component {
 public:
  // What content sets
  Ref<Text> title, costText;
  Ref<CrateCase> crateImage;
  Ref<Image> costIcon, ground;
  Ref<SceneObject> rewardIconsParent;
  Ref<RewardIcon> rewardIconTemplate;
  Ref<Button> buyButton;
  bool overrideRewardsScale = false;  // smaller icons, for a narrow card

  std::vector<Ref<RewardIcon>> rewardImages;

  void Populate(const CrateData& crateData, Action<> onClickCallback, bool isFree);
  void OnClick();
  MEMBERS(CratesListItem, Component, title, costText, crateImage, costIcon, ground, rewardIconsParent,
          rewardIconTemplate, buyButton, overrideRewardsScale, OnClick)

 private:
  void AdjustRewardIcons(size_t count);
  void ShowPrice(const CrateData& crateData, bool isFree);
  Action<> onClick;
};
