#pragma once
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"

class ScrollRectElementCull;

// Shows the number of a tier. Its colour changes every `tierThreshold` tiers.
class BattlePassTierIcon : public Component {
 public:
  Ref<Image> tierImage;
  std::vector<Tint> tierIcons;
  Tint ahead;  // for tiers not reached yet, if `showsAhead` is set
  bool showsAhead = false;
  Tint reachedText, aheadText;  // colours of the number, if `showsAhead` is set
  Ref<Text> tierNumberText;
  Ref<SceneObject> bankIcon;  // for tiers beyond the last one
  int tierThreshold = 10;

  void SetTier(int tier);
  MEMBERS(BattlePassTierIcon, Component, tierImage, tierIcons, ahead, showsAhead, reachedText, aheadText,
          tierNumberText, bankIcon, tierThreshold)
};

// The tile of one reward, in a column of the pass or in the feature bar.
class BattlePassRewardVis : public BaseRewardPrefab {
 public:
  Ref<SceneObject> VexelPassImage;  // offers the pass, in place of a reward
  Ref<SceneObject> CardChanceContainer;
  Ref<PlayerPrefab> CardChancePlayer;  // a card that the chest may contain
  Ref<SceneObject> premiumParticle, finalParticle, finalOverlay;
  Ref<Group> aheadGroup;  // faded while the reward is locked

  // How the reward of a tier is shown. The defaults are for the feature bar, where it can't be claimed.
  struct State {
    BattlePassController::RequestRewardHandler claim;
    int index = -1;  // of the tier; −1: in the feature bar
    bool premium = false, isFinalTier = false;
    bool received = false, receivable = false;
  };
  void SetRewardInfo(const BattlePassRewardInfo& rewardInfo, const State& state);
  void SetPassInfo();
  void RewardRequestHandler() override { rewardHandler(isPremium, rewardIndex); }
  bool IsLocked() const override { return !canReceive && !wasReceived; }
  std::string CannotReceive() const override;
  bool BeforeReceiveCheck() override;
  void OnEnable() override;
  MEMBERS(BattlePassRewardVis, BaseRewardPrefab, VexelPassImage, CardChanceContainer, CardChancePlayer, premiumParticle,
          finalParticle, finalOverlay, aheadGroup)

 protected:
  bool IsClaimSaved() const override;

 private:
  void Claimed();
  BattlePassController::RequestRewardHandler rewardHandler;
  bool isPremium = false;
  int uniqueID = -1;
};

// A column of the pass: the free reward, a section of the progress bar, and the premium reward.
class BattlePassTierVis : public Component {
 public:
  Ref<BattlePassRewardVis> freeRewardVis, premiumRewardVis;
  Ref<BattlePassTierIcon> tierIcon;
  Ref<Image> way;  // this tier's section of the progress bar
  Ref<SceneObject> lockedTint, unlockTierContainer, claimableShine;
  Ref<Text> unlockPrice;
  std::string unlockSprite;  // icon for the dialog that sells the tier
  Ref<ScrollRectElementCull> culler;

  void SetTier(BattlePassController& window, const BattlePassTier& tier, int index, bool isFinalTier);
  void UnlockTier();
  void OnRewardClaimed();  // updates `claimableShine`
  void OnEnable() override;
  MEMBERS(BattlePassTierVis, Component, freeRewardVis, premiumRewardVis, tierIcon, way, lockedTint, unlockTierContainer,
          claimableShine, unlockPrice, unlockSprite, culler, UnlockTier)

 private:
  Ref<BattlePassController> passWindow;
  BattlePassTier tier;
};

// Announces the next special reward, or offers the pass once today's heart limit is reached.
class BattlePassFeatureBar : public Component {
 public:
  Ref<Rect> barContainer;
  Ref<Text> rewardText;
  Ref<BattlePassRewardVis> rewardVis;
  float hiddenBy = 104;            // how far the bar slides up while its reward changes, in canvas units
  Event<int> OnFeatureBarClicked;  // the reward's tier, 0 for none

  void SetFeatureRewards(const OrderedMap<int, BattlePassRewardInfo>& rewards);
  void UpdateFeatureBar(int tier);  // the tier that is in view
  void OnFeatureBarClick();
  int CurrentRewardTier() const { return current ? current->tier : -1; }
  MEMBERS(BattlePassFeatureBar, Component, barContainer, rewardText, rewardVis, hiddenBy, OnFeatureBarClick)

 private:
  void SetReward(const BattlePassRewardInfo& reward);
  void DrawReward();
  void SetPurchaseFeature();
  OrderedMap<int, BattlePassRewardInfo> featureRewards;
  std::optional<BattlePassRewardInfo> current;  // empty if the bar offers the pass or is hidden
  Tween showRewardSequence;
  float restingY = 0;
  int lastTier = -1;  // in view at the last update
};

// The end of the pass, after the last tier.
class BattlePassEnd : public Component {
 public:
  Ref<Button> endButton;
  virtual void Init(BattlePassController& window) { bpCtrl = &window; }
  virtual void PassEndClick();
  MEMBERS(BattlePassEnd, Component, endButton, PassEndClick)

 protected:
  Ref<BattlePassController> bpCtrl;
};

// The end of a pass with a bonus bank, which further hearts fill for owners of the pass.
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
