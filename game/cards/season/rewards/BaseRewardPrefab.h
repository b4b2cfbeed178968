#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/record/events/RewardType.h"
#include "game/cards/windows/QvButton.h"

class AvatarPrefab;
class MenuEmotePrefab;
class PlayerPrefab;
class RandomCardIcon;
struct ChestInfo;
enum class ChestType : int;

// Shows one reward of a road, and whether it is locked, claimable or claimed. A tap claims it. The owner of the road
// sets what the tile shows, and handles its requests.
//   RewardTiles.cpp: this tile, and those of TwoFaceRewardPrefab.h and SimpleRewardPrefab.h
class BaseRewardPrefab : public Component {
 public:
  // Set by content. A picture may be missing if the road has no such rewards.
  bool showChestName = false, showEmoteName = false, showAvatarName = false;
  Ref<SceneObject> locked, claimReward, rewardClaimed;  // overlays for each state
  Ref<QvButton> requestRewardButton;
  Ref<Text> rewardName;
  Ref<Image> chestImage, goldImage, gemImage, eventTicketImage;
  Ref<PlayerPrefab> cardPrefab;                                // for a specific card
  Ref<RandomCardIcon> randomCardIcon;                          // for any card of a rarity
  Ref<SceneObject> extraContainer;                             // around a legendary chest
  Ref<SceneObject> miniChestWindow, miniChestWindowContainer;  // a template, and the parent of its copy
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<AvatarPrefab> avatarPrefab;

  Event<> OnClaimed;  // the claim is in the save data now

  // See RewardTypeOf() for `rewardTypeString`. `rewardId` is the id of a card, an emote or an avatar, a rarity, or the
  // name of a ChestType. `showState`: with the overlays for locked, claimable and claimed.
  virtual void SetRewardDisplay(const std::string& rewardTypeString, int rewardAmount, const std::string& rewardId,
                                int rewardArena, bool received, bool receivable, int index, bool showState);
  void SetChestDisplay(ChestType chestType);
  void SetCurrencyDisplay(int amount);  // also for cards
  void HideRewardVisuals();
  bool IsCardReward() const;

  // The steps of a tap
  virtual void RedeemButtonClick();
  virtual void RequestReward();
  virtual void RewardRequestHandler() = 0;  // asks the owner of the road
  virtual bool IsLocked() const = 0;
  virtual std::string CannotReceive() const = 0;  // toast text if the reward can't be claimed yet
  virtual std::string AlreadyReceived() const;
  // Returns false after telling the player why the reward can't be claimed now.
  virtual bool BeforeReceiveCheck() { return true; }

  // Whether a request has succeeded. Roads that update their tiles whenever the save data changes needn't override it.
  virtual bool IsClaimSaved() const { return wasReceived; }
  bool CanReceive() const { return canReceive; }
  bool WasReceived() const { return wasReceived; }
  int RewardIndex() const { return rewardIndex; }
  RewardType Kind() const { return rewardType; }
  MEMBERS(BaseRewardPrefab, Component, showChestName, showEmoteName, showAvatarName, locked, claimReward, rewardClaimed,
          requestRewardButton, rewardName, chestImage, goldImage, gemImage, eventTicketImage, cardPrefab,
          randomCardIcon, extraContainer, miniChestWindow, miniChestWindowContainer, emotePrefab, avatarPrefab,
          RedeemButtonClick)

 protected:
  void ShowState();
  void ShowPictures();

  bool canReceive = false, wasReceived = false, showsSpecificCard = false;
  const ChestInfo* chestInfo = nullptr;
  int rewardIndex = -1;
  RewardType rewardType = RewardType::None;
};
