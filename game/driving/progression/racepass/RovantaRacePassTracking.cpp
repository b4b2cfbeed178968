#include "game/driving/progression/racepass/RovantaRacePassTracking.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/shared/core/RemoteValues.h"

using Assets::Scripts::PlayerStat;

REGISTER(RovantaRacePassTracking)

void RovantaRacePassTracking::OnCreate() {
  if (!racePassScreen) return;
  racePassScreen->OnRacePassScreenOpened.Add(this, &RovantaRacePassTracking::OnScreenOpened);
  racePassScreen->OnRacePassTierPurchased.Add(this, &RovantaRacePassTracking::OnTierPurchased);
}

void RovantaRacePassTracking::OnScreenOpened() {
  PlayerStat::Report("Add to Wishlist", {.counter = "racepass",
                                         .type = "racepass_window_open",
                                         .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo()});
}

void RovantaRacePassTracking::OnTierPurchased() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const char* track = RacePassDataManager::Instance()->IsRacePassPremium() ? "vip" : "free";
  PlayerStat::Report(
      "Search",
      {.counter = "currency_grant",
       .type = "buy_tier",
       .type_2 = fmt::format("{}_{}", track, player.GetNumRacePassLevelsCompleted()),
       .game_mode = player.GetGenericGameModeInfo(),
       .end_state = fmt::format("{}_{:.0f}",
                                PlayerInfo::Amounts({ResourceType::Diamond, Remote().RacePassTierPurchaseDiamondCost}),
                                PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL)});
}
