#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/Renewal.h"

// Currencies

int UserData::Balance(Currency currency) const {
  switch (currency) {
    case Currency::Coins:
      return FreemiumCurrency();
    case Currency::Gems:
      return PremiumCurrency();
    case Currency::Tickets:
      return EventTickets();
  }
  return 0;
}

void UserData::SetBalance(Currency currency, int amount) {
  switch (currency) {
    case Currency::Coins:
      return SetFreemiumCurrency(amount);
    case Currency::Gems:
      return SetPremiumCurrency(amount);
    case Currency::Tickets:
      return SetEventTickets(amount);
  }
}

bool UserData::Pay(Currency currency, int price) {
  if (price < 0 || price > Balance(currency)) return false;
  SetBalance(currency, Balance(currency) - price);
  return true;
}

void UserData::Give(Currency currency, int amount) {
  SetBalance(currency, int(std::min<int64_t>(int64_t(Balance(currency)) + amount, maxCurrency)));
}

void UserData::SetFreemiumCurrency(int coins) {
  const int previousCoins = FreemiumCurrency();
  Store(userDataInfo.freemiumCurrency, std::clamp(coins, 0, maxCurrency), OnFreemiumChange);
  OnFreemiumDiff.Raise(FreemiumCurrency() - previousCoins);
}

void UserData::SetPremiumCurrency(int gems) {
  Store(userDataInfo.premiumCurrency, std::clamp(gems, 0, maxCurrency), OnPremiumChange);
}

void UserData::SetEventTickets(int tickets) {
  Store(userDataInfo.eventTickets, tickets);
  CheckEventTickets();
}

// Matches

void UserData::SetDailyWinCount(int value) {
  if (Renewal::NextDay(userDataInfo.dailyWinTimestampTicks).Due()) {
    value = 1;
    userDataInfo.dailyWinTimestampTicks = GameClock::UtcNowTicks();
  }
  Store(userDataInfo.dailyWinCount, value);
}

float UserData::WinRatio() const {
  constexpr float withoutMatches = 50, withNegativeLosses = 60;  // percent
  if (MatchCount() == 0) return withoutMatches;
  if (LossCount() < 0) return withNegativeLosses;
  return float(WinCount()) / float(MatchCount()) * 100;
}

// Boosts, which have no daily limit, and exchanges, which have one

void UserData::SetBoostCount(int value) {
  if (value == 1) userDataInfo.boostTimeStampTicks = GameClock::UtcNowTicks();
  Store(userDataInfo.boostCount, value);
}

// Resets the count on every call, not once a day, unless its time lies in the future because of a wrong clock.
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
  if (!Renewal::NextDay(userDataInfo.exchangeTimeStampTicks).Due()) return;
  userDataInfo.exchangeTimeStampTicks = GameClock::UtcNowTicks();
  Store(userDataInfo.exchangeCount, 0);
}

// Settings

void UserData::SetPowerSaveEnabled(bool on) {
  if (!Instance) return;
  Instance->Store(Instance->userDataInfo.powerSavingEnabled, on, OnPowerPreferenceChanged);
  LogWarning("Set power saving to {}", on ? "True" : "False");
}
