#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/racepass/Tooltip_ObjectSnap.h"

struct RewardSign;

// A cell with one reward, on the track of the season pass or on the screen with the unclaimed rewards of the last
// season.
class RacePassListItem : public Component {
 public:
  // Set by content. Templates for lists leave out what only the track needs.
  Ref<Animator> animator;
  Ref<Group> canvasGroup;
  Ref<Image> rewardImage;
  Ref<Text> quantityText;
  Ref<SceneObject> premiumOverlay, premiumOverlayTicket, claimButton, claimButtonVisual, claimedOverlay,
      notificationObject, bonusPartCarOverlay, flashOutline, tierImagesRoot;
  std::vector<Ref<SceneObject>> lockedOverlays;
  Ref<Image> bonusPartCarImage, bonusPartCarSideImage;
  std::vector<Ref<Image>> tierImages;
  Ref<Transform> gimbal;  // the part that is scaled
  Ref<Tooltip_ObjectSnap> premiumTooltip, moreQuestTooltip;
  float freeRewardGimbalScale = 0.8f;

  void Populate(const RacePassReward* item);  // null = an empty cell
  void DisplayObtainedItem(const PlayerInfo::RacePassItemObtained& item);
  void SetClaimed(bool isClaimed);
  void ClearSkinPreview();
  // Returns the theme icons of tiers: tier 3 for 3, tiers 1 to 3 for −3, none for 0.
  static std::vector<std::string> GetTierSpriteFromSignifier(int tierSignifierNum);

  // Called by the cell's animations. Despite their names, both only show the part.
  void ToggleOrangeOutlineActive();
  void ToggleClaimedOverlayActive();
  void OnGeneralClick();  // when the cell is pressed: claims the reward, or a tooltip says what is missing
  void OnClick();         // its claim button: the same, but with a popup or a toast
  void OnDestroy() override { ClearSkinPreview(); }
  MEMBERS(RacePassListItem, Component, animator, canvasGroup, rewardImage, quantityText, premiumOverlay,
          premiumOverlayTicket, claimButton, claimButtonVisual, claimedOverlay, notificationObject, bonusPartCarOverlay,
          flashOutline, tierImagesRoot, lockedOverlays, bonusPartCarImage, bonusPartCarSideImage, tierImages, gimbal,
          premiumTooltip, moreQuestTooltip, freeRewardGimbalScale, OnGeneralClick, OnClick, ToggleOrangeOutlineActive,
          ToggleClaimedOverlayActive)

 private:
  void ShowSign(const RewardSign& sign);
  void ShowPicture(const std::shared_ptr<Texture>& picture);
  void ShowQuantity(ResourceType type, int quantity);
  void ShowCar(int carId);
  void ShowTiers(int tierSignifierNum);
  void ShowSkin(const std::string& guid);
  void ShowTooltip(const Ref<Tooltip_ObjectSnap>& original);

  std::optional<RacePassReward> _currentRacePassReward;
  std::optional<Skins::SkinDb::SkinPreview> _skinPreview;  // created for this cell only
};
