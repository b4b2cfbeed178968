#pragma once
#include "engine/interface/Button.h"
#include "game/cards/season/BattlePassData.h"
#include "game/cards/windows/QvWindow.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/startup/bundles/DataAssets.h"

class BattlePassEnd;
class BattlePassFeatureBar;
class BattlePassTierIcon;
class BattlePassTierVis;

// The season's pass: what each tier gives, how far the player has come, and the window that shows it. What the
// record, quests and shop ask about it is in SeasonPass.
//   BattlePassTiers.cpp: the pass itself    BattlePassController.cpp: its window
class BattlePassController : public QvWindow, public SeasonPass {
 public:
  using RequestRewardHandler = Action<bool, int>;  // premium, place of the tier

  // What content sets
  Ref<Image> battlePassBanner;
  std::vector<Ref<Image>> pointPips;  // a heart each: at least `passTierLength` of the pass
  Tint fullPip, emptyPip;
  Ref<BattlePassTierIcon> presentTier, nextTier;
  Ref<Text> seasonRemainingText, tierProgressText, seasonName, seasonNumber;
  Ref<SceneObject> purchasePassContainer, passUnlockedContainer;  // before the pass is bought, and after
  Ref<Button> premiumTierPurchaseButton;
  Ref<SceneObject> premiumLock;
  Ref<Text> dailyLimitText, dailyLimitResetText;
  Ref<Image> dailyLimitBG;
  Ref<SceneObject> dailyLimitResetContainer;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<SceneObject> tierContainer, scrollUpContainer;  // the second one leads back to the player's tier
  Ref<BattlePassFeatureBar> featureBar;
  Ref<SceneObject> tierUnlockedAnimation, passUnlockedAnimation;
  float tierUnlockedAnimationLength = 4, passUnlockedAnimationLength = 4;  // seconds
  Ref<BattlePassTierVis> sharedTierPrefab, freeTierPrefab, premiumTierPrefab;
  Ref<BattlePassEnd> passEndPrefab, passEndBonusBankPrefab;

  static constexpr int soldUntil = 300;  // seconds before the season ends

  void LoadTiers();    // once
  void ReloadTiers();  // for a new season
  const std::vector<BattlePassTier>& Tiers() const { return battlePassTiers; }
  const TotalBattlePassRewards* TotalRewards() const { return totalRewards ? &*totalRewards : nullptr; }
  // Of a tier, counted from 1; 0: nothing waits. Without `update` it is the last answer, if there is one.
  int FirstClaimableIndex(bool update);
  bool IsAccumulatingBank(bool checkVip) const;      // beyond the last tier hearts become coins
  int PassEmote() const;                             // the emote that the pass brings, -1 for none
  void OnRewardBtnClicked(bool premium, int index);  // claims all that waits, whichever reward was pressed
  bool BuyTier(int season);                          // of the season shown; false: it is over, or he can't pay

  // The window
  static Sprite BattlePassBanner();  // of this season, or none
  void UpdateTiers();
  void ScrollToClaimable();
  void ScrollToTier(int page);
  void ScrollToEnd();
  void TierUnlocked();  // celebrates the tier that was reached
  void InfoClicked();
  void PurchasePassClicked();
  void PassEndClick() { ScrollToClaimable(); }

  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnUpdate() override;
  MEMBERS(BattlePassController, QvWindow, battlePassBanner, pointPips, fullPip, emptyPip, presentTier, nextTier,
          seasonRemainingText, tierProgressText, seasonName, seasonNumber, purchasePassContainer, passUnlockedContainer,
          premiumTierPurchaseButton, premiumLock, dailyLimitText, dailyLimitResetText, dailyLimitBG,
          dailyLimitResetContainer, scrollSnap, tierContainer, scrollUpContainer, featureBar, tierUnlockedAnimation,
          passUnlockedAnimation, tierUnlockedAnimationLength, passUnlockedAnimationLength, sharedTierPrefab,
          freeTierPrefab, premiumTierPrefab, passEndPrefab, passEndBonusBankPrefab, ScrollToClaimable, InfoClicked,
          PurchasePassClicked, PassEndClick)

 private:
  Routine Build();
  Routine ShowColumns();
  void ShowSeason();
  void SetProgressBar();
  void SetDailyLimitDisplay();
  void UpdateSeasonRemainingTime();
  void ShowOwnership();
  void PassOrTierUnlockedCheck();
  void Celebrate(const Ref<SceneObject>& animation, float seconds, std::function<void()> then);
  void OnScroll(int page);
  void OnFeatureBarClicked(int tier);
  void SendPassOpenEvent();

  std::vector<BattlePassTier> battlePassTiers;  // in the order of the data, where no number from 1 on is left out
  std::optional<TotalBattlePassRewards> totalRewards;
  OrderedMap<int, BattlePassRewardInfo> featureRewards;  // that are announced, by tier
  int loadedSeason = 0;                                  // whose tiers are loaded; 0: none
  int firstClaimableIndex = -1;

  std::vector<Ref<BattlePassTierVis>> columns;
  Ref<BattlePassEnd> end;
  Tween scrollSeq;
  bool begun = false, firstLaunch = true;  // the first Build, which takes some frames
  int shownSeason = 0;
};
