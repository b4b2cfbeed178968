#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/shared/shop/Purchaser.h"
#include "services/Settings.h"

// An older season pass, which counted the stars of all cars and came with a subscription. Players no longer see it, but
// `show ui/star_pass` in a play script opens it.
class RacePassPanel : public Component {
 public:
  Ref<Text> SubscriptionText, RacePassButtonText, RacePassButtonDesc, StarProgress;
  Ref<Button> racePassButton;
  std::string subscriptionDesc;
  std::string originalProductId = services::Settings::Text("store.prefix") + "subscription.pro";

  void setupRacePassButton();
  void OnStart() override;
  void OnEnable() override;
  MEMBERS(RacePassPanel, Component, SubscriptionText, RacePassButtonText, RacePassButtonDesc, StarProgress,
          racePassButton, subscriptionDesc, originalProductId)

 private:
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                         const services::Product& product);
};

// A reward of this pass.
class RacePassItem : public Component {
 public:
  enum class racePassItemState { locked, unlocked, claimed };

  // Set by content
  int itemId = 0;  // id of a reward of the season
  Ref<Image> image, bgGradient;
  Ref<Text> textAmount, starRequirement, claimButtonText;
  Ref<SceneObject> diamondImage, coinImage, claimLocked, claimClaimed, claimedText, buyButton, unlockedImage,
      fingerPointer;
  Ref<Button> claimButton;

  racePassItemState currentState = racePassItemState::locked;
  void updateItemState();
  void ClaimItem();
  void OnStart() override { updateItemState(); }
  void OnEnable() override { updateItemState(); }
  MEMBERS(RacePassItem, Component, itemId, image, bgGradient, textAmount, starRequirement, claimButtonText,
          diamondImage, coinImage, claimLocked, claimClaimed, claimedText, buyButton, unlockedImage, fingerPointer,
          claimButton, ClaimItem)

 private:
  void ShowRewards();
  void ShowState();
  std::optional<RacePassReward> _racePassReward;
};
