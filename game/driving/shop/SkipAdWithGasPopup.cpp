#include "game/driving/shop/SkipAdWithGasPopup.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(UI::SkipAdWithGasPopup)

namespace UI {
namespace {

using Assets::Scripts::PlayerStat;

constexpr int skipPrice = 2;  // gas
// Names of reports and their values. `skipGrant` lists how coins, diamonds, gas and attempts change.
constexpr const char *EVENT_SEARCH = "Search", *EVENT_ADDCART = "Add to Cart", *EVENT_GRANT = "currency_grant",
                     *EVENT_SKIPADS = "skipads_popup", *EVENT_SHOW = "popup_appears", *EVENT_SKIP = "tap_skipad",
                     *EVENT_WATCH = "tap_watchad", *skipGrant = "0_0_-2_0";

}  // namespace

void SkipAdWithGasPopup::OnEnable() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  PlayerStat::Report(EVENT_ADDCART, {.counter = EVENT_SKIPADS,
                                     .type = EVENT_SHOW,
                                     .game_mode = player ? player->GetGenericGameModeInfo(-1) : "",
                                     .end_state = skipGrant});
}

void SkipAdWithGasPopup::ShowAd() {
  OnPlayAdPressed.Raise(this);
  object->SetActive(false);
  OnPlayAdPressed.Clear();
  PlayerStat::Report(EVENT_ADDCART, {.counter = EVENT_SKIPADS, .type = EVENT_WATCH, .end_state = skipGrant});
}

// Reports first, so that the reports contain the balances before the payment.
void SkipAdWithGasPopup::PayGas() {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  if (player->Energy() < skipPrice) {
    if (gasPopup) gasPopup->SetActive(true);
    return;
  }
  PlayerStat::Report(EVENT_ADDCART, {.counter = EVENT_SKIPADS, .type = EVENT_SKIP, .end_state = skipGrant});
  PlayerStat::Report(EVENT_SEARCH, {.counter = EVENT_GRANT, .type = EVENT_SKIP, .end_state = skipGrant});
  OnPlayAdPressed.Clear();
  player->SetEnergy(player->Energy() - skipPrice);
  object->SetActive(false);
}

}  // namespace UI
