#pragma once
#include "game/Game.h"

struct BattlePassData {
  int unlockTierPrice = 0;    // gems
  int passTierLength = 0;     // hearts a tier
  int coinsPerBonusTier = 0;  // for each tier beyond the last; below 1: there is no bank
  int maxBonusCoins = 0;      // that the bank holds
  bool displaySeasonName = false, displaySeasonNumber = false;
  int plusTiers = 0;   // that come with the larger purchase
  int dailyLimit = 0;  // hearts a day without the pass; below 1: no limit
};
FIELDS(BattlePassData, unlockTierPrice, passTierLength, coinsPerBonusTier, maxBonusCoins, displaySeasonName,
       displaySeasonNumber, plusTiers, dailyLimit)

// What many ask about the season's pass, which is the same for all. BattlePassController loads it.
class SeasonPass {
 public:
  // Preferences: the tier that was celebrated last, and the hearts that the menu's button has shown.
  static constexpr const char *celebratedTier = "lastBattlePassTier", *seenHearts = "lastBattlePassPoints";

  // The player's own, also while the clock says another one.
  static int Season();
  // Of the pass that was loaded last. Without one a tier is 1 long and can't be bought.
  static const BattlePassData* PassData();
  static int BattlePassTierCount();
  static int BattlePassTierLength();
  static int UnlockedTierPrice();     // gems
  static int BattlePassPlusTiers();   // that come with the larger purchase
  static int BattlePassDailyLimit();  // hearts; 0: none
  static int BankedCoins();           // paid to the owner of the pass when the season ends

 protected:
  static inline std::optional<BattlePassData> loadedPass;
  static inline int loadedTiers = 0;
};
