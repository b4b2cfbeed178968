/*
 * Serves elapsed seconds and UTC ticks from the system's clocks, or from fake values in separate
 * atomics, so that setting the date leaves the elapsed time untouched.
 */
#include "engine/base/Time.h"

#include <atomic>
#include <chrono>

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;
const Clock::time_point start = Clock::now();
constexpr int64_t ticksPerSecond = 10'000'000, ticksTo1970 = 621'355'968'000'000'000;

std::atomic<bool> usesFakeClock = false;
std::atomic<double> fakeNow = 0;
std::atomic<int64_t> fakeUtc = 0;  // 0 = use the system's clock

}  // namespace

double Time::RealNow() {
  if (usesFakeClock) return fakeNow;
  return std::chrono::duration<double>(Clock::now() - start).count();
}

int64_t Time::UtcNow() {
  if (const int64_t ticks = fakeUtc) return ticks;
  const auto since1970 = std::chrono::system_clock::now().time_since_epoch();
  // One second after 1970 is 10'000'000 ticks plus the offset.
  return std::chrono::duration_cast<std::chrono::nanoseconds>(since1970).count() / 100 + ticksTo1970;
}

void Time::UseFakeClock(int64_t utcTicks) {
  usesFakeClock = true;
  fakeNow = 0;
  fakeUtc = utcTicks;
}
void Time::AdvanceFakeClock(double seconds) {
  fakeNow = fakeNow + seconds;
  // Adding 0.5 before the cast rounds to the nearest tick when moving forward: 0.02 seconds adds
  // 200'000.
  fakeUtc += int64_t(seconds * ticksPerSecond + 0.5);
}
void Time::SetFakeUtc(int64_t utcTicks) { fakeUtc = utcTicks; }

}  // namespace engine
