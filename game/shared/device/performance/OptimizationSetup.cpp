// Creates the performance managers before the first scene is loaded.
#include "game/shared/device/performance/AsyncSaveManager.h"
#include "game/shared/device/performance/DeferredDeactivationManager.h"
#include "game/shared/device/performance/ObjectPoolingManager.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"

namespace {

struct OptimizationSetup {
  static void Initialize() {
    PerformanceOptimizationManager::Instance();
    ObjectPoolingManager::Instance();
    AsyncSaveManager::Instance();
    DeferredDeactivationManager::Instance();
  }
};

const AtStartup setUpManagers(StartupPhase::BeforeFirstScene, OptimizationSetup::Initialize);

}  // namespace
