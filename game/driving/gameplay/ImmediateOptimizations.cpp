#include "game/driving/gameplay/ImmediateOptimizations.h"

#include <malloc.h>

#include "engine/draw/View.h"
#include "engine/platform/Window.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"

namespace Qv::Utils {

REGISTER(ImmediateOptimizations)

namespace {

constexpr int framesPerSecond = 60;
constexpr float memoryInterval = 10;  // seconds

bool IsPlayerDriving() { return GameplayManager::IsIn(GameState::IN_PLAYING); }

// Freed memory is only returned if the device is short of it. Otherwise the next scene would have to wait until the
// system has cleared that memory again.
bool IsMemoryLow() {
  const MemoryPressureCoordinator* memory = MemoryPressureCoordinator::IfAvailable();
  return memory && memory->CurrentPressure != MemoryPressure::Normal;
}

const AtStartup setFrameRate(StartupPhase::Earliest, ImmediateOptimizations::Init);

}  // namespace

// The game limits its frame rate itself. Waiting for vsync as well would only make some frames late.
void ImmediateOptimizations::Init() {
  Window::SetVSync(false);
  View::targetFrameRate = framesPerSecond;
}

void ImmediateOptimizations::OnCreate() {
  if (instance) return Destroy(object);
  instance = this;
  object->KeepAcrossScenes();
  Run(GiveBackMemory());
}

Routine ImmediateOptimizations::GiveBackMemory() {
  for (;;) {
    co_await Seconds(memoryInterval);
    if (IsMemoryLow() && !IsPlayerDriving()) Task<int>::Run([] { return malloc_trim(0); });
  }
}

}  // namespace Qv::Utils
