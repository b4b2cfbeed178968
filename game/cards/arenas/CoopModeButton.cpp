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

PlayerPrefsHandler& Plays() { return *PlayerPrefsHandler::Instance(); }

bool ComesAtMidnight() { return ExperimentValue(CoopModeButton::EXP_REFRESH_MODE) == 1; }

DateTime NextRefresh(DateTime lastReset, bool atMidnight) {
  return (atMidnight ? lastReset.Date() : lastReset) + wholeDay;
}

void StampRefresh(DateTime when) { Plays().SetLastCoopModeTicks(std::to_string(when.Ticks())); }

// A time that can't be read counts as never. One in the future comes from a clock that was wrong: the day begins now.
DateTime LastRefresh(DateTime now) {
  const DateTime last(std::atoll(Plays().LastCoopModeTicks().c_str()));
  if (last <= now || !SeasonCalendar::TimeIsTrusted()) return last;
  StampRefresh(now);
  return now;
}

// Nobody gets plays by setting his clock.
bool RefreshIsDue() {
  if (!SeasonCalendar::TimeIsTrusted()) return false;
  const DateTime now = GameClock::UtcNow(), last = LastRefresh(now);
  return ComesAtMidnight() ? CoopModeButton::CheckForFixedDailyRefresh(last, now)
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
  if (button) Hear(button->onClick, &CoopModeButton::CoopButtonClicked);
  Hear(UserData::OnNewSeason, &CoopModeButton::ShowCount);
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
  if (Plays().CoopModeCount() < 1)
    ShowPart(coopExhaustedPopup, true);
  else
    menus->StartCoopGame();
}

// --- Plays that come back by themselves

void CoopModeButton::ShowCount() {
  Write(coopModeCount, fmt::format("{}/{}", Plays().CoopModeCount(), Plays().MaxCoopMode()));
}

void CoopModeButton::CheckTimer() {
  ShowCount();
  if (RefreshIsDue())
    DoDailyRefresh();  // also when no play is missing: the first one of a day would come back at once
  else if (Plays().CoopModeCount() < Plays().MaxCoopMode())
    Run(StartCoopResetTimer());
}

void CoopModeButton::DoDailyRefresh() {
  if (Plays().CoopModeCount() < Plays().MaxCoopMode()) Plays().SetCoopModeCount(Plays().MaxCoopMode());
  ShowCount();
  StampRefresh(GameClock::UtcNow());
}

Routine CoopModeButton::StartCoopResetTimer() {
  while (!RefreshIsDue()) {
    const DateTime now = GameClock::UtcNow();
    const TimeSpan left = NextRefresh(LastRefresh(now), ComesAtMidnight()) - now;
    const bool hours = left.TotalHours() >= 1;
    coopResetString = hours ? Say("Wait {0}h:{1}m", int(left.TotalHours()), left.Minutes())
                            : Say("Wait {0}m:{1}s", left.Minutes(), left.Seconds());
    if (!SeasonCalendar::TimeIsTrusted())
      coopResetString = LocalizationManager::Translate("txtCannotConnect", "Cannot connect to Internet!");
    co_await RealSeconds(hours ? 10.f : 1.f);
  }
  ShowPart(coopExhaustedPopup, false);
  DoDailyRefresh();
}

// --- Plays for gems or an advertisement

// An advertisement may end when the player is in a match, or back in another menu.
void CoopModeButton::IncreaseCoopCount(int increaseBy) {
  Plays().SetCoopModeCount(std::min(Plays().CoopModeCount() + increaseBy, Plays().MaxCoopMode()));
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->coopModeButton) menus->coopModeButton->ShowCount();
}

void CoopModeButton::SpendGem() {
  UserData* user = UserData::Instance.Get();
  if (!user || Plays().CoopModeCount() >= Plays().MaxCoopMode()) return;  // who presses twice pays once
  if (user->PremiumCurrency() < gemCost) {
    if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->ShowPinchPopup(true);
    StandardModule::PlayerStat::Report("Registration Complete",
                                       CardReport::Standing({.counter = "pinch", .type = "buy_coop"}));
    return;
  }
  StandardModule::PlayerStat::Report("Search", CardReport::Standing({.counter = "currency_grant",
                                                                     .type = "refill_coop",
                                                                     .game_mode = fmt::format("0_{}_0_0_0", -gemCost),
                                                                     .currentLevel = user->Arena()}));
  if (user->Pay(UserData::Purse::Gems, gemCost)) IncreaseCoopCount(Plays().MaxCoopMode());
}

void CoopModeButton::AdReward() {
  ShopAd::Show([] { IncreaseCoopCount(1); }, "coop");
}

void CoopModeButton::OnPremiumCoopModePurchse() {
  IncreaseCoopCount(Plays().MaxCoopMode());
  StopRoutines();
  CheckTimer();
}

void CoopModeButton::BuyPremiumCoopModePurchse() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->BuyVipModePurchse();
}
