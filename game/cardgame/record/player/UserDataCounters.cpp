#include "game/cardgame/record/player/UserData.h"

bool UserData::Pay(Purse, int) {
  NotBuilt("UserData::Pay");
  return false;
}
void UserData::SetFreemiumCurrency(int) { NotBuilt("UserData::SetFreemiumCurrency"); }
void UserData::SetPremiumCurrency(int) { NotBuilt("UserData::SetPremiumCurrency"); }
void UserData::SetEventTickets(int) { NotBuilt("UserData::SetEventTickets"); }
void UserData::SetDailyWinCount(int) { NotBuilt("UserData::SetDailyWinCount"); }
float UserData::WinRatio() const {
  NotBuilt("UserData::WinRatio");
  return 0;
}
void UserData::SetBoostCount(int) { NotBuilt("UserData::SetBoostCount"); }
void UserData::ResetDailyBoostLimit() { NotBuilt("UserData::ResetDailyBoostLimit"); }
void UserData::SetExchangeCount(int) { NotBuilt("UserData::SetExchangeCount"); }
void UserData::ResetExchangeCount() { NotBuilt("UserData::ResetExchangeCount"); }
void UserData::SetPowerSaveEnabled(bool) { NotBuilt("UserData::SetPowerSaveEnabled"); }
