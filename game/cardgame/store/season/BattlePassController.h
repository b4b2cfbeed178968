#pragma once
#include "game/cardgame/store/season/BattlePassData.h"
#include "game/ui/windows/QvWindow.h"

// The season's pass: what each tier gives, how far the player has come, and the window that shows it. The data of the
// pass are the same for all; the record, quests and shop ask for them here.
class BattlePassController : public QvWindow {
 public:
  using RequestRewardHandler = Action<bool, int>;  // premium, place of the tier

  // Of the pass that was loaded last. Without one a tier is 1 long and can't be bought.
  static const BattlePassData* PassData();
  static int BattlePassTierCount();
  static int BattlePassTierLength();
  static int UnlockedTierPrice();  // gems
  static int BattlePassPlusTiers();
  static int BattlePassDailyLimit();  // hearts; 0: none

  void LoadTiers();    // once
  void ReloadTiers();  // for a new season
  const std::vector<BattlePassTier>& Tiers() const { return battlePassTiers; }
  const TotalBattlePassRewards* TotalRewards() const { return totalRewards ? &*totalRewards : nullptr; }
  int FirstClaimableIndex(bool update);              // of a tier, counted from 1; 0: nothing waits
  bool IsAccumulatingBank(bool checkVip) const;      // beyond the last tier hearts become coins
  static int BankedCoins();                          // paid to the owner of the pass when the season ends
  int PassEmote() const;                             // the emote that the pass brings, -1 for none
  void OnRewardBtnClicked(bool premium, int index);  // takes all that waits
  MEMBERS(BattlePassController, QvWindow)

 private:
  std::vector<BattlePassTier> battlePassTiers;  // in the order of the data
  std::optional<TotalBattlePassRewards> totalRewards;
  OrderedMap<int, BattlePassRewardInfo> featureRewards;  // that are announced, by tier
  bool tiersLoaded = false;
  int firstClaimableIndex = -1;
};
