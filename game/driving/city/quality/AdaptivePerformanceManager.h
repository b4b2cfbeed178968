#pragma once
#include "game/shared/core/Singleton.h"

namespace Rovanta::Performance {

// Reduces the city's quality and the frame rate when the device overheats.
class AdaptivePerformanceManager : public StrictSingleton<AdaptivePerformanceManager> {
 public:
  static void Bootstrap();
  void HandleThermalEvent(int warningLevel);  // 0: none, 1: about to overheat, 2: too hot

  void OnStart() override;
  MEMBERS(AdaptivePerformanceManager, Component)

 private:
  int lastWarning = 0;
};

}  // namespace Rovanta::Performance
