#include "game/shared/core/Renewal.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr int64_t clockTolerance = 5 * TimeSpan::perMinute;  // time servers may differ by this much from run to run

}  // namespace

bool Renewal::Due() const {
  if (!GameClock::IsTrusted()) return false;
  const int64_t now = GameClock::UtcNowTicks();
  return now >= begin + length || now < begin - clockTolerance;
}

TimeSpan Renewal::Left() const { return {std::clamp<int64_t>(begin + length - GameClock::UtcNowTicks(), 0, length)}; }

std::string Renewal::WhenOnline() { return SayTagged("txtNewWhenOnline", "New ones when you are online"); }
