#pragma once
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"

class ScrollRectElementCull;

// The number of a tier, with another colour for every ten of them.
class BattlePassTierIcon : public Component {
 public:
  Ref<Image> tierImage;
  std::vector<Tint> tierIcons;
  Tint ahead;  // instead, for tiers that the player has not reached
  bool showsAhead = false;
  Ref<Text> tierNumberText;
  Ref<SceneObject> bankIcon;  // a tier beyond the last one
  int tierThreshold = 10;

  void SetTier(int tier);
  MEMBERS(BattlePassTierIcon, Component, tierImage, tierIcons, ahead, showsAhead, tierNumberText, bankIcon,
          tierThreshold)
};

class BattlePassRewardVis : public BaseRewardPrefab {
 public:
  Ref<SceneObject> VexelPassImage;  // instead of a reward: the offer of the pass
  Ref<SceneObject> CardChanceContainer;
  Ref<PlayerPrefab> CardChancePlayer;  // a card that may be in it
  Ref<SceneObject> premiumParticle, finalParticle, finalOverlay;
  Ref<Group> aheadGroup;  // pale while the reward lies ahead

  void SetRewardInfo(const BattlePassRewardInfo& rewardInfo, bool received, bool receivable,
                     BattlePassController::RequestRewardHandler handler, int index, bool premium, bool showState,
                     bool finalTier, bool featureBar);
  void SetPassInfo();
  void RewardRequestHandler() override { rewardHandler(isPremium, rewardIndex); }
  bool IsLocked() const override { return !canReceive && !wasReceived; }
  std::string CannotReceive() const override;
  bool BeforeReceiveCheck() override;
  void OnEnable() override;
  MEMBERS(BattlePassRewardVis, BaseRewardPrefab, VexelPassImage, CardChanceContainer, CardChancePlayer, premiumParticle,
          finalParticle, finalOverlay, aheadGroup)

 protected:
  bool RecordHoldsClaim() const override;

 private:
  void Claimed();
  BattlePassController::RequestRewardHandler rewardHandler;
  bool isPremium = false;
  int uniqueID = -1;
};

// A tier: what everybody gets above, what the pass adds below, and its piece of the way between them.
class BattlePassTierVis : public Component {
 public:
  Ref<BattlePassRewardVis> freeRewardVis, premiumRewardVis;
  Ref<BattlePassTierIcon> tierIcon;
  Ref<Image> way;  // filled as far as the player has come
  Ref<SceneObject> lockedTint, unlockTierContainer, claimableShine;
  Ref<Text> unlockPrice;
  std::string unlockSprite;  // of the theme; beside the question
  Ref<ScrollRectElementCull> culler;

  void SetTier(BattlePassController& window, const BattlePassTier& tier, int index, bool isFinalTier);
  void UnlockTier();
  void OnRewardClaimed();
  void OnEnable() override;
  MEMBERS(BattlePassTierVis, Component, freeRewardVis, premiumRewardVis, tierIcon, way, lockedTint, unlockTierContainer,
          claimableShine, unlockPrice, unlockSprite, culler, UnlockTier)

 private:
  Ref<BattlePassController> bp;
  BattlePassTier tier;
};

// Announces the next special reward, or the pass when today's hearts are used up.
class BattlePassFeatureBar : public Component {
 public:
  Ref<Rect> barContainer;
  Ref<Text> rewardText;
  Ref<BattlePassRewardVis> rewardVis;
  float hiddenBy = 104;            // units that it slides up to change its reward
  Event<int> OnFeatureBarClicked;  // the reward's tier, 0 for none

  void SetFeatureRewards(const OrderedMap<int, BattlePassRewardInfo>& rewards);
  void UpdateFeatureBar(int tier);  // which the player looks at
  void OnFeatureBarClick();
  int CurrentRewardTier() const { return current ? current->tier : -1; }
  MEMBERS(BattlePassFeatureBar, Component, barContainer, rewardText, rewardVis, hiddenBy, OnFeatureBarClick)

 private:
  void SetReward(const BattlePassRewardInfo& reward);
  void DrawReward();
  void SetPurchaseFeature();
  OrderedMap<int, BattlePassRewardInfo> featureRewards;
  std::optional<BattlePassRewardInfo> current;
  Tween showRewardSequence;
  float restsAt = 0;
  int lastTier = -1;
};

// Stands after the last tier.
class BattlePassEnd : public Component {
 public:
  Ref<Button> endButton;
  virtual void Init(BattlePassController& window) { bpCtrl = &window; }
  virtual void PassEndClick();
  MEMBERS(BattlePassEnd, Component, endButton, PassEndClick)

 protected:
  Ref<BattlePassController> bpCtrl;
};

// The same with the bank that all further hearts fill for the owner of the pass.
class BattlePassEndBonusBank : public BattlePassEnd {
 public:
  Ref<Text> bonusBankDescription, bankProgress;
  Ref<SceneObject> bankActive, bankInactive, lockIcon, collectBankParticle;

  void Init(BattlePassController& window) override;
  void PassEndClick() override;
  void SetActiveDisplay();
  void OnEnable() override;
  MEMBERS(BattlePassEndBonusBank, BattlePassEnd, bonusBankDescription, bankProgress, bankActive, bankInactive, lockIcon,
          collectBankParticle)
};
