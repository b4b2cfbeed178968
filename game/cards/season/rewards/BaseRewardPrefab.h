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

// Shows one reward of a road and whether it is locked, waits to be claimed or has been claimed; a tap claims it. The
// owner of the road says what the tile shows and answers its request. The tile never keeps a state of its own: after
// each request it is redrawn from the player's record.
//   RewardTiles.cpp: this tile, and those of TwoFaceRewardPrefab.h and SimpleRewardPrefab.h
class BaseRewardPrefab : public Component {
 public:
  // What content sets. A picture may be missing where a road has no such rewards.
  bool showChestName = false, showEmoteName = false, showAvatarName = false;
  Ref<SceneObject> locked, claimReward, rewardClaimed;  // what lies over it in each state
  Ref<QvButton> requestRewardButton;
  Ref<Text> rewardName;
  Ref<Image> chestImage, goldImage, gemImage, eventTicketImage;
  Ref<PlayerPrefab> cardPrefab;                                // one definite card
  Ref<RandomCardIcon> randomCardIcon;                          // any card of a rarity
  Ref<SceneObject> extraContainer;                             // around a legendary chest
  Ref<SceneObject> miniChestWindow, miniChestWindowContainer;  // a template, and where its copy goes
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<AvatarPrefab> avatarPrefab;

  Event<> OnClaimed;  // the record holds the claim now

  // `rewardTypeString` is a word that RewardTypeOf knows. `rewardId`: a card's number or a rarity, a ChestType by name,
  // the number of an emote or avatar. `showState`: with the marks for locked, claimable and claimed.
  virtual void SetRewardDisplay(const std::string& rewardTypeString, int rewardAmount, const std::string& rewardId,
                                int rewardArena, bool received, bool receivable, int index, bool showState);
  void SetChestDisplay(ChestType chestType);
  void SetCurrencyDisplay(int amount);
  void HideRewardVisuals();
  bool IsCardReward() const;

  // A tap, step by step
  virtual void RedeemButtonClick();
  virtual void RequestReward();
  virtual void RewardRequestHandler() = 0;  // asks the owner of the road
  virtual bool IsLocked() const = 0;
  virtual std::string CannotReceive() const = 0;  // the toast when it can't be claimed yet
  virtual std::string AlreadyReceived() const;
  virtual bool BeforeReceiveCheck() { return true; }  // false: not this time, and the player has been told why

  // Asked after a request. Roads that refill their tiles at each change of the record need not override it.
  virtual bool RecordHoldsClaim() const { return wasReceived; }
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

  bool canReceive = false, wasReceived = false, showsDefiniteCard = false;
  const ChestInfo* chestInfo = nullptr;
  int rewardIndex = -1;
  RewardType rewardType = RewardType::None;
};
