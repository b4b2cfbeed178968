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

constexpr auto memoryCheckInterval = std::chrono::seconds(2);

// One heap for all threads, because the main thread needs the memory that other threads free after reading pictures.
// Has to be set before a second thread starts. The heap grows in large steps, since no thread can write to new memory
// while it grows.
const bool oneHeap = ::mallopt(M_ARENA_MAX, 1) && ::mallopt(M_TOP_PAD, 64 << 20);

// Makes the system provide memory by writing to each page.
void Touch(char* begin, size_t bytes) {
  constexpr size_t page = 4096;
  for (size_t offset = 0; begin && offset < bytes; offset += page) begin[offset] = 0;
}

// The same for memory that other threads may use or have freed. Doesn't change its content.
void MakePresent(char* begin, size_t bytes) {
  constexpr uintptr_t page = 4096;
  const uintptr_t from = (uintptr_t(begin) + page - 1) & ~(page - 1), to = (uintptr_t(begin) + bytes) & ~(page - 1);
  ::madvise(reinterpret_cast<void*>(from), to - from, MADV_POPULATE_WRITE);  // not supported by older systems
}

}  // namespace

Event<Memory::Level> Memory::changed;

Memory::Level Memory::LevelFor(float freeFraction) {
  // In ascending order, because the first match counts.
  constexpr std::pair<float, Level> limits[] = {{0.03f, Level::Critical}, {0.06f, Level::High}, {0.12f, Level::Medium}};
  for (const auto& [limit, level] : limits)
    if (freeFraction < limit) return level;
  return Level::Low;
}

void Memory::Watch() {
  static bool watching = false;
  if (watching) return;
  std::thread([totalMiB = float(Device::Profile().memoryMiB)] {
    for (Level lastLevel = Level::Unknown;; std::this_thread::sleep_for(memoryCheckInterval)) {
      const int free = SystemReadings::Now().freeMemoryMiB;
      if (free < 0 || totalMiB <= 0) continue;
      const Level now = LevelFor(float(free) / totalMiB);
      if (now == lastLevel) continue;
      lastLevel = now;
      PostToMain([now] {
        changed.Raise(now);
        if (now == Level::Critical) App::lowMemory.Raise();
      });
    }
  }).detach();
  watching = true;
}

bool Memory::Ready(size_t bytes) {
  // Prepares one piece at a time. A caller that asks for another size in the meantime gets true once the first piece is
  // ready.
  static Task<> preparation;
  static char* preparedBlock = nullptr;
  if (!Window::SoftwareRenderer() || App::deterministic) return true;
  if (!preparation) {
    constexpr size_t padding = 1 << 16;  // in case the driver aligns its memory
    preparedBlock = static_cast<char*>(std::malloc(bytes + padding));
    preparation = Task<>::Run([bytes] {
      Touch(preparedBlock, bytes + padding);
      return std::monostate();
    });
  }
  std::this_thread::sleep_for(std::chrono::microseconds(100));  // gives the other thread time to run
  if (!preparation.Done()) return false;
  preparation = {};
  std::free(preparedBlock);
  return true;
}

void Memory::Prefault() {
  constexpr int minFreeMiB = 1536;  // free in the whole machine
  // Small, because other threads have to wait while the system provides a piece.
  constexpr size_t mebibyte = 1 << 20, piece = mebibyte / 4;
  constexpr size_t largestScene = 576 * mebibyte;  // what the largest scene needs
  constexpr size_t maxHeapSize = 960 * mebibyte;
  if (App::deterministic || !Window::SoftwareRenderer() || SystemReadings::Now().freeMemoryMiB < minFreeMiB) return;
  // Keep freed memory instead of returning it to the system.
  ::mallopt(M_MMAP_MAX, 0);
  ::mallopt(M_TRIM_THRESHOLD, int(maxHeapSize));
  const struct mallinfo2 heap = ::mallinfo2();
  const size_t freeBytes = std::min(heap.fordblks, largestScene), heapSize = std::min(heap.arena, maxHeapSize);
  const size_t missing = std::min(largestScene - freeBytes, maxHeapSize - heapSize);
  if (missing < piece) return;
  // More than is free at the end of the heap, since otherwise the heap wouldn't grow.
  const size_t blockSize = heap.keepcost + missing;
  char* const begin = static_cast<char*>(std::malloc(blockSize));
  if (!begin) return;
  std::free(begin);  // the heap keeps its new size
  std::thread([=] {
    for (size_t offset = 0; offset + piece <= blockSize; offset += piece) MakePresent(begin + offset, piece);
  }).detach();
}

}  // namespace engine
