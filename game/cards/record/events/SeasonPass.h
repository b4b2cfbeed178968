#pragma once
#include "game/Game.h"

// What the content says about a season pass. Players fill its tiers with hearts, which they earn by completing quests.
// Tiers beyond the last one pay coins into the bonus bank, which owners of the pass receive when the season ends.
struct BattlePassData {
  int unlockTierPrice = 0;    // gems
  int passTierLength = 0;     // hearts per tier
  int coinsPerBonusTier = 0;  // for each tier beyond the last one; below 1: there is no bonus bank
  int maxBonusCoins = 0;      // the most that the bonus bank can hold
  bool displaySeasonName = false, displaySeasonNumber = false;
  int plusTiers = 0;   // tiers included in the larger purchase
  int dailyLimit = 0;  // hearts per day without the pass; below 1: no limit
};
FIELDS(BattlePassData, unlockTierPrice, passTierLength, coinsPerBonusTier, maxBonusCoins, displaySeasonName,
       displaySeasonNumber, plusTiers, dailyLimit)

// Provides the data of the current season pass, which is the same for all players. BattlePassController loads it.
class SeasonPass {
 public:
  // Preferences: the last tier that was celebrated, and the number of hearts last shown on the menu button.
  static constexpr const char *celebratedTier = "lastBattlePassTier", *seenHearts = "lastBattlePassPoints";

  // The season that the player is in, even if the clock says another one.
  static int Season();
  // About the pass that was loaded last. If there is none, a tier takes 1 heart and can't be bought.
  static const BattlePassData* PassData();
  static int BattlePassTierCount();
  static int BattlePassTierLength();
  static int UnlockedTierPrice();     // gems
  static int BattlePassPlusTiers();   // included in the larger purchase
  static int BattlePassDailyLimit();  // hearts; 0: no limit
  static int BankedCoins();           // paid at the end of the season to players who own the pass

 protected:
  static inline std::optional<BattlePassData> loadedPass;
  static inline int loadedTiers = 0;
};
