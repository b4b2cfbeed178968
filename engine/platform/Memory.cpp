#include "engine/platform/Memory.h"

#include <malloc.h>

#include <thread>

#include "engine/base/Task.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr auto betweenLooks = std::chrono::seconds(2);

// One heap for all threads, from before the second one begins: pictures are read beside the frames, and what that frees
// the main thread needs. It grows by large steps, since nobody may touch new memory meanwhile.
const bool oneHeap = ::mallopt(M_ARENA_MAX, 1) && ::mallopt(M_TOP_PAD, 64 << 20);

// The system gives a page to whoever writes to it first.
void Touch(char* begin, size_t bytes) {
  constexpr size_t page = 4096;
  for (size_t at = 0; begin && at < bytes; at += page) begin[at] = 0;
}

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

bool Memory::Ready(size_t bytes) {
  static Task<> touching;
  static char* taken = nullptr;
  if (!Window::SoftwareRenderer() || App::steady) return true;
  if (!touching) {
    constexpr size_t around = 1 << 16;  // drivers want it to begin at round addresses
    taken = static_cast<char*>(std::malloc(bytes + around));
    touching = Task<>::Run([bytes] { return Touch(taken, bytes + around), std::monostate(); });
  }
  std::this_thread::sleep_for(std::chrono::microseconds(100));
  if (!touching.Done()) return false;
  touching = {};
  std::free(taken);
  return true;
}

void Memory::MakeReady() {
  constexpr int plenty = 1536;  // mebibytes free in the machine
  constexpr size_t piece = 16 << 20;
  constexpr size_t forOneScene = 36 * piece, forAll = 60 * piece;  // what the largest scene takes; what the program has
  if (App::steady || !Window::SoftwareRenderer() || SystemReadings::Now().freeMemoryMiB < plenty) return;
  // What is freed stays with the program.
  ::mallopt(M_MMAP_MAX, 0);
  ::mallopt(M_TRIM_THRESHOLD, int(forAll));
  const struct mallinfo2 heap = ::mallinfo2();
  const size_t missing =
      std::min(forOneScene - std::min(heap.fordblks, forOneScene), forAll - std::min(heap.arena, forAll));
  // As one block: each one taken costs this thread a first touch, and what lies between several would part them for
  // good. It is given back from its end, as soon as a piece is ready.
  const size_t pieces = missing / piece;
  char* const begin = pieces ? static_cast<char*>(std::malloc(pieces * piece)) : nullptr;
  if (!begin) return;
  std::thread([=] {
    for (size_t left = pieces; left-- > 0;) {
      Touch(begin + left * piece, piece);
      PostToMain([=] { left ? void(std::ignore = std::realloc(begin, left * piece)) : std::free(begin); });
    }
  }).detach();
}

}  // namespace engine
