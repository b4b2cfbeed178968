#include "game/cards/arenas/CoopModeButton.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopAd.h"
#include "game/cards/store/popups/CoopPopup.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(CoopModeButton)

namespace {

const TimeSpan wholeDay = TimeSpan::Days(1);

PlayerPrefsHandler& Prefs() { return *PlayerPrefsHandler::Instance(); }

bool RefreshesAtMidnight() { return ExperimentValue(CoopModeButton::EXP_REFRESH_MODE) == 1; }

DateTime NextRefresh(DateTime lastReset, bool atMidnight) {
  return (atMidnight ? lastReset.Date() : lastReset) + wholeDay;
}

void StoreRefreshTime(DateTime when) { Prefs().SetLastCoopModeTicks(std::to_string(when.Ticks())); }

// A time that can't be parsed counts as never. A time in the future was stored while the clock was wrong, so the wait
// starts again.
DateTime LastRefresh(DateTime now) {
  const DateTime last(std::atoll(Prefs().LastCoopModeTicks().c_str()));
  if (last <= now || !SeasonCalendar::TimeIsTrusted()) return last;
  StoreRefreshTime(now);
  return now;
}

// Requires a trusted time, so that players can't get matches by changing the clock of their device.
bool RefreshIsDue() {
  if (!SeasonCalendar::TimeIsTrusted()) return false;
  const DateTime now = GameClock::UtcNow(), last = LastRefresh(now);
  return RefreshesAtMidnight() ? CoopModeButton::CheckForFixedDailyRefresh(last, now)
                               : CoopModeButton::CheckForRelativeDailyRefresh(last, now);
}

}  // namespace

bool CoopModeButton::CheckForFixedDailyRefresh(DateTime lastReset, DateTime now) {
  return now >= NextRefresh(lastReset, true);
}
bool CoopModeButton::CheckForRelativeDailyRefresh(DateTime lastReset, DateTime now) {
  return now >= NextRefresh(lastReset, false);
}

void CoopModeButton::OnCreate() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->coopModeButton = this;
}

void CoopModeButton::OnEnable() {
  GameModeButton::OnEnable();
  if (button) Subscribe(button->onClick, &CoopModeButton::CoopButtonClicked);
  Subscribe(UserData::OnNewSeason, &CoopModeButton::ShowCount);
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!coopExhaustedPopup && coopPopupPrefab && menus)
    coopExhaustedPopup = CopyObject(coopPopupPrefab.Get(), menus->contentContainer.Get())->Get<CoopPopup>();
  if (coopExhaustedPopup) coopExhaustedPopup->Init(this, gemCost);
  CheckTimer();
}

void CoopModeButton::OnDisable() { StopRoutines(); }

void CoopModeButton::CoopButtonClicked() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->OnCoopButtonClicked();
  if (Prefs().CoopModeCount() < 1)
    ShowPart(coopExhaustedPopup, true);
  else
    menus->StartCoopGame();
}

// --- Daily refresh

void CoopModeButton::ShowCount() {
  SetText(coopModeCount, fmt::format("{}/{}", Prefs().CoopModeCount(), Prefs().MaxCoopMode()));
}

void CoopModeButton::CheckTimer() {
  ShowCount();
  Run(StartCoopResetTimer());
}

void CoopModeButton::DoDailyRefresh() {
  if (Prefs().CoopModeCount() < Prefs().MaxCoopMode()) Prefs().SetCoopModeCount(Prefs().MaxCoopMode());
  ShowCount();
  StoreRefreshTime(GameClock::UtcNow());
}

Routine CoopModeButton::StartCoopResetTimer() {
  for (;;) {
    if (RefreshIsDue()) {  // even if no match is missing: otherwise the first one of the day would come back at once
      ShowPart(coopExhaustedPopup, false);
      DoDailyRefresh();
    }
    const DateTime now = GameClock::UtcNow();
    const TimeSpan left = NextRefresh(LastRefresh(now), RefreshesAtMidnight()) - now;
    const bool hasHours = left.TotalHours() >= 1;
    coopResetString = hasHours ? Say("Wait {0}h:{1}m", int(left.TotalHours()), left.Minutes())
                               : Say("Wait {0}m:{1}s", left.Minutes(), left.Seconds());
    if (!SeasonCalendar::TimeIsTrusted())
      coopResetString = SayTagged("txtCannotConnect", "Cannot connect to Internet!");
    co_await RealSeconds(hasHours ? 10.f : 1.f);
  }
}

// --- Refresh for gems or an ad

// Static, because the player may be in a match or in a new menu by the time the ad ends.
void CoopModeButton::IncreaseCoopCount(int increaseBy) {
  Prefs().SetCoopModeCount(std::min(Prefs().CoopModeCount() + increaseBy, Prefs().MaxCoopMode()));
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->coopModeButton) menus->coopModeButton->ShowCount();
}

void CoopModeButton::SpendGem() {
  UserData* user = UserData::Instance.Get();
  if (!user || Prefs().CoopModeCount() >= Prefs().MaxCoopMode()) return;  // a double click must not pay twice
  if (user->PremiumCurrency() < gemCost) {
    if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->ShowPinchPopup(/*isGems*/ true);
    StandardModule::PlayerStat::Report("Registration Complete",
                                       CardReport::WithPlayerStatus({.counter = "pinch", .type = "buy_coop"}));
    return;
  }
  StandardModule::PlayerStat::Report("Search",
                                     CardReport::WithPlayerStatus({.counter = "currency_grant",
                                                                   .type = "refill_coop",
                                                                   .game_mode = fmt::format("0_{}_0_0_0", -gemCost),
                                                                   .currentLevel = user->Arena()}));
  if (user->Pay(UserData::Currency::Gems, gemCost)) IncreaseCoopCount(Prefs().MaxCoopMode());
}

void CoopModeButton::AdReward() {
  ShopAd::Show([] { IncreaseCoopCount(1); }, "coop");
}

void CoopModeButton::OnPremiumCoopModePurchse() { IncreaseCoopCount(Prefs().MaxCoopMode()); }

void CoopModeButton::BuyPremiumCoopModePurchse() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->BuyVipModePurchse();
}
