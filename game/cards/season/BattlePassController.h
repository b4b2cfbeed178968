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

// Loads the season pass with its tiers and rewards, and shows them in a window. SeasonPass holds what save data, quests
// and the shop need to know about the pass.
//   BattlePassTiers.cpp: the pass itself    BattlePassController.cpp: its window
class BattlePassController : public QvWindow, public SeasonPass {
 public:
  using RequestRewardHandler = Action<bool, int>;  // premium, index of the tier

  // Set by content
  Ref<Image> battlePassBanner;
  std::vector<Ref<Image>> pointPips;  // one per heart; at least `passTierLength`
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
  Ref<SceneObject> tierContainer, scrollUpContainer;  // scrollUpContainer leads back to the player's tier
  Ref<BattlePassFeatureBar> featureBar;
  Ref<SceneObject> tierUnlockedAnimation, passUnlockedAnimation;
  float tierUnlockedAnimationLength = 4, passUnlockedAnimationLength = 4;  // seconds
  Ref<BattlePassTierVis> sharedTierPrefab, freeTierPrefab, premiumTierPrefab;
  Ref<BattlePassEnd> passEndPrefab, passEndBonusBankPrefab;

  static constexpr int saleCutoff = 300;  // seconds before the season ends

  void LoadTiers();    // if needed
  void ReloadTiers();  // for a new season
  const std::vector<BattlePassTier>& Tiers() const { return battlePassTiers; }
  const TotalBattlePassRewards* TotalRewards() const { return totalRewards ? &*totalRewards : nullptr; }
  // Number of the first tier with a claimable reward, or 0. Without `update`, the last result is used if there is one.
  int FirstClaimableIndex(bool update);
  // Whether the player has reached the last tier, so that hearts go into the bonus bank. With `checkVip`, only owners
  // of the pass count.
  bool IsAccumulatingBank(bool checkVip) const;
  int PassEmote() const;                             // −1 if the pass has none
  void OnRewardBtnClicked(bool premium, int index);  // claims all rewards, whichever one was tapped
  bool BuyTier(int season);  // False if `season` is over, or the player is offline or can't pay.

  // The window
  static Sprite BattlePassBanner();  // this season's, or null
  void UpdateTiers();
  void ScrollToClaimable();
  void ScrollToTier(int tier);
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
  void StartBuild();
  Routine Build();
  Routine ShowColumns();
  void ShowSeason();
  void SetProgressBar();
  void SetDailyLimitDisplay();
  void UpdateSeasonRemainingTime();
  void ShowOwnership();
  void PassOrTierUnlockedCheck();  // celebrates the pass or a new tier, otherwise scrolls to the next reward
  void Celebrate(const Ref<SceneObject>& animation, float seconds, std::function<void()> then);
  void EndCelebration();
  void OnScroll(int page);
  void OnFeatureBarClicked(int tier);
  void SendPassOpenEvent();

  std::vector<BattlePassTier> battlePassTiers;  // in order: their numbers start at 1 without gaps
  std::optional<TotalBattlePassRewards> totalRewards;
  OrderedMap<int, BattlePassRewardInfo> featureRewards;  // by tier
  int loadedSeason = 0;                                  // 0: no tiers are loaded
  int firstClaimableIndex = -1;                          // a tier's number; 0: none, −1: not searched yet

  std::vector<Ref<BattlePassTierVis>> columns;
  Ref<BattlePassEnd> endColumn;
  Tween scrollSeq;  // scrolls after a short delay, or after a celebration
  enum class Columns { NotStarted, Building, Built } columnState = Columns::NotStarted;
  int shownSeason = 0;
};
