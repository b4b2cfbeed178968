#include "game/cards/record/events/YearlyEvent.h"

#include "game/shared/core/GameClock.h"

namespace {

constexpr int monthsPerYear = 12;

}  // namespace

int YearlyEvent::YearsToNext(int64_t end) {
  const int64_t now = GameClock::UtcNowTicks();
  int years = std::max(0, DateTime(now).Year() - DateTime(end).Year());
  if (DateTime(end).AddMonths(years * monthsPerYear).Ticks() <= now) ++years;
  return years;
}

void YearlyEvent::Move(int64_t& ticks, int years) { ticks = DateTime(ticks).AddMonths(years * monthsPerYear).Ticks(); }
