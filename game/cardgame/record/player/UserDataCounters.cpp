/*
 * Changes the player's currencies, daily wins and limited-use counters in userDataInfo, mostly
 * through Store, which takes a field, its new value and sometimes an event. Pay reads one purse
 * and writes it back through that purse's own setter, so a purchase raises the same events as a
 * direct change. The boost and exchange counters take a new time stamp when they are set to 1, so
 * the first use starts the period.
 */
#include "game/cardgame/record/player/UserData.h"
#include "game/core/GameClock.h"

namespace {

// Compares UTC calendar dates, not elapsed hours: a stamp from 23:59 has passed one minute later,
// at 00:00.
bool DayHasPassed(int64_t since) { return GameClock::UtcNow().Date() > DateTime(since).Date(); }

}  // namespace

// Currencies

bool UserData::Pay(Purse purse, int price) {
  const int has = purse == Purse::Coins  ? FreemiumCurrency()
                  : purse == Purse::Gems ? PremiumCurrency()
                                         : EventTickets();
  // A price equal to the balance is accepted and leaves 0. A negative price is refused because
  // subtracting it would add currency.
  if (price < 0 || price > has) return false;
  if (purse == Purse::Coins) SetFreemiumCurrency(has - price);
  if (purse == Purse::Gems) SetPremiumCurrency(has - price);
  if (purse == Purse::Tickets) SetEventTickets(has - price);
  return true;
}

void UserData::SetFreemiumCurrency(int coins) {
  // Must be read before Store, so that the difference raised below reflects the clamp: with 30
  // coins, a call with -5 stores 0 and raises -30.
  const int before = FreemiumCurrency();
  Store(userDataInfo.freemiumCurrency, std::max(coins, 0), OnFreemiumChange);
  OnFreemiumDiff.Raise(FreemiumCurrency() - before);
}

void UserData::SetPremiumCurrency(int gems) { Store(userDataInfo.premiumCurrency, std::max(gems, 0), OnPremiumChange); }

void UserData::SetEventTickets(int tickets) {
  Store(userDataInfo.eventTickets, tickets);
  CheckEventTickets();
}

// Matches

void UserData::SetDailyWinCount(int value) {
  // The first call on a new UTC day ignores the argument and restarts the count at 1; later calls
  // that day store what they are given.
  if (DayHasPassed(userDataInfo.dailyWinTimestampTicks)) {
    value = 1;
    userDataInfo.dailyWinTimestampTicks = GameClock::UtcNowTicks();
  }
  Store(userDataInfo.dailyWinCount, value);
}

float UserData::WinRatio() const {
  constexpr float withoutMatches = 50, withoutSense = 60;  // percent
  const int matches = WinCount() + LossCount();
  // Keeps the division below away from 0 matches. Otherwise 3 wins and 1 loss give 75, while a
  // negative loss count gives 60.
  if (matches == 0) return withoutMatches;
  return LossCount() < 0 ? withoutSense : float(WinCount()) / float(matches) * 100;
}

// What can be done only so often

void UserData::SetBoostCount(int value) {
  if (value == 1) userDataInfo.boostTimeStampTicks = GameClock::UtcNowTicks();
  Store(userDataInfo.boostCount, value);
}

void UserData::ResetDailyBoostLimit() {
  if (userDataInfo.boostTimeStampTicks < GameClock::UtcNowTicks()) {
    userDataInfo.boostCount = 0;
    userDataInfo.boostTimeStampTicks = GameClock::UtcNowTicks();
  }
  SaveUserData(true);
}

void UserData::SetExchangeCount(int value) {
  if (value == 1) userDataInfo.exchangeTimeStampTicks = GameClock::UtcNowTicks();
  Store(userDataInfo.exchangeCount, value, OnExchangeCountChange);
}

void UserData::ResetExchangeCount() {
  if (!DayHasPassed(userDataInfo.exchangeTimeStampTicks)) return;
  userDataInfo.exchangeTimeStampTicks = GameClock::UtcNowTicks();
  Store(userDataInfo.exchangeCount, 0);
}

void UserData::SetPowerSaveEnabled(bool on) {
  // Works through Instance, and without one it returns before storing or logging anything.
  if (!Instance) return;
  Instance->Store(Instance->userDataInfo.powerSavingEnabled, on, OnPowerPreferenceChanged);
  LogWarning("Set power saving to {}", on ? "True" : "False");
}
