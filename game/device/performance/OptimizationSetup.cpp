// Creates the managers that keep the game fast before the first scene.
#include "game/device/performance/AsyncSaveManager.h"
#include "game/device/performance/DeferredDeactivationManager.h"
#include "game/device/performance/ObjectPoolingManager.h"
#include "game/device/performance/PerformanceOptimizationManager.h"

namespace {

struct OptimizationSetup {
  static void Initialize() {
    PerformanceOptimizationManager::Instance();
    ObjectPoolingManager::Instance();
    AsyncSaveManager::Instance();
    DeferredDeactivationManager::Instance();
  }
};

const AtStartup setUpManagers(Wave::BeforeFirstScene, OptimizationSetup::Initialize);

}  // namespace
