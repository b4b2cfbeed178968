#include "game/shared/core/GameClock.h"

#include "game/shared/core/NetworkInfo.h"

DateTime GameClock::UtcNow(bool applyAdvanceDays) {
  const DateTime now = NetworkInfo::Instance()->GetUtcTime();
  return applyAdvanceDays ? now.AddDays(advancingDays) : now;
}

bool GameClock::IsTrusted() {
  const NetworkInfo* network = NetworkInfo::Instance();
  return network && (!network->networkedTime || network->TimeStatus() == NetworkInfo::State::Success);
}
