#include "engine/platform/Memory.h"

#include <malloc.h>

#include <thread>

#include "engine/base/MainThread.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr auto betweenLooks = std::chrono::seconds(2);

}  // namespace

Event<Memory::Level> Memory::changed;

Memory::Level Memory::LevelFor(float freeShare) {
  constexpr std::pair<float, Level> limits[] = {{0.03f, Level::Critical}, {0.06f, Level::High}, {0.12f, Level::Medium}};
  for (const auto& [share, level] : limits)
    if (freeShare < share) return level;
  return Level::Low;
}

void Memory::Watch() {
  static const bool watching = [] {
    std::thread([all = float(Device::Profile().memoryMiB)] {
      for (Level known = Level::Unknown;; std::this_thread::sleep_for(betweenLooks)) {
        const int free = SystemReadings::Now().freeMemoryMiB;
        if (free < 0 || all <= 0) continue;
        const Level now = LevelFor(float(free) / all);
        if (std::exchange(known, now) == now) continue;
        PostToMain([now] {
          changed.Raise(now);
          if (now == Level::Critical) App::lowMemory.Raise();
        });
      }
    }).detach();
    return true;
  }();
  (void)watching;
}

void Memory::MakeReady() {
  constexpr int plenty = 1536;  // mebibytes free in the machine
  if (!Window::SoftwareRenderer() || SystemReadings::Now().freeMemoryMiB < plenty) return;
  constexpr size_t piece = 16 << 20, pieces = 24, page = 4096;  // bytes
  // What is freed stays with the program.
  ::mallopt(M_MMAP_MAX, 0);
  ::mallopt(M_TRIM_THRESHOLD, 2 * pieces * piece);
  std::array<char*, pieces> taken;
  for (char*& begin : taken) begin = static_cast<char*>(std::malloc(piece));
  std::thread([taken] {
    for (char* const begin : taken) {
      for (size_t at = 0; begin && at < piece; at += page) begin[at] = 0;
      PostToMain([begin] { std::free(begin); });
    }
  }).detach();
}

}  // namespace engine
