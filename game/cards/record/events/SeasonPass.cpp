#include "game/cards/record/events/SeasonPass.h"

#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/UserData.h"

namespace {

constexpr int notForSale = 99'999'999;  // gems

}  // namespace

int SeasonPass::Season() {
  const int savedSeason = UserData::FinishedLoading() ? UserData::Instance->userDataInfo.currentBattlePassSeason : 0;
  return savedSeason > 0 ? savedSeason : SeasonCalendar::CurrentSeason();
}
const BattlePassData* SeasonPass::PassData() { return loadedPass ? &*loadedPass : nullptr; }
int SeasonPass::BattlePassTierCount() { return loadedTiers; }
int SeasonPass::BattlePassTierLength() { return PassData() ? PassData()->passTierLength : 1; }
int SeasonPass::UnlockedTierPrice() { return PassData() ? PassData()->unlockTierPrice : notForSale; }
int SeasonPass::BattlePassPlusTiers() { return PassData() ? PassData()->plusTiers : 0; }
int SeasonPass::BattlePassDailyLimit() { return PassData() ? PassData()->dailyLimit : 0; }

int SeasonPass::BankedCoins() {
  const UserData* player = UserData::Instance.Get();
  if (!player || !PassData()) return 0;
  const int tiers = std::max(0, player->BattlePassTier() - BattlePassTierCount());
  const int coins = std::min(tiers * PassData()->coinsPerBonusTier, PassData()->maxBonusCoins);
  return std::max(0, coins - player->CoinsBanked());
}
