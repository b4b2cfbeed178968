#include "engine/platform/Memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <thread>

#include "engine/base/Task.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr auto betweenLooks = std::chrono::seconds(2);

// One heap for all threads, set before a second one begins: other threads read pictures, and the main thread needs the
// memory that they free. The heap grows in large steps, since no thread can touch new memory while it grows.
const bool oneHeap = ::mallopt(M_ARENA_MAX, 1) && ::mallopt(M_TOP_PAD, 64 << 20);

// The system provides a page when it is first written to.
void Touch(char* begin, size_t bytes) {
  constexpr size_t page = 4096;
  for (size_t at = 0; begin && at < bytes; at += page) begin[at] = 0;
}

// The same for memory that other threads may be using, or have freed: its content stays as it is.
void MakePresent(char* begin, size_t bytes) {
  constexpr uintptr_t page = 4096;
  const uintptr_t from = (uintptr_t(begin) + page - 1) & ~(page - 1), to = (uintptr_t(begin) + bytes) & ~(page - 1);
  ::madvise(reinterpret_cast<void*>(from), to - from, MADV_POPULATE_WRITE);  // older systems refuse
}

}  // namespace

Event<Memory::Level> Memory::changed;

Memory::Level Memory::LevelFor(float freeShare) {
  // The lowest first: the first one that fits counts.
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
  // One piece at a time: whoever asks for another size meanwhile is told when the first one is there.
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
  constexpr int plenty = 1536;                                // mebibytes free in the machine
  constexpr size_t mebibyte = 1 << 20, piece = mebibyte / 4;  // other threads wait while the system makes a piece
  constexpr size_t forOneScene = 576 * mebibyte;              // what the largest one takes
  constexpr size_t forAll = 960 * mebibyte;                   // the heap grows no further
  if (App::steady || !Window::SoftwareRenderer() || SystemReadings::Now().freeMemoryMiB < plenty) return;
  // What is freed stays with the program.
  ::mallopt(M_MMAP_MAX, 0);
  ::mallopt(M_TRIM_THRESHOLD, int(forAll));
  const struct mallinfo2 heap = ::mallinfo2();
  const size_t missing =
      std::min(forOneScene - std::min(heap.fordblks, forOneScene), forAll - std::min(heap.arena, forAll));
  if (missing < piece) return;
  const size_t atEnd = heap.keepcost + missing;  // more than is free there, or the heap would not grow
  char* const begin = static_cast<char*>(std::malloc(atEnd));
  if (!begin) return;
  std::free(begin);  // now the heap is as long as that
  std::thread([=] {
    for (size_t at = 0; at + piece <= atEnd; at += piece) MakePresent(begin + at, piece);
  }).detach();
}

}  // namespace engine
