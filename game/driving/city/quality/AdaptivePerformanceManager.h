#pragma once
#include "game/shared/core/Singleton.h"

namespace Rovanta::Performance {

// Passes the device's warnings of heat on to the city's quality and the frame rate.
class AdaptivePerformanceManager : public StrictSingleton<AdaptivePerformanceManager> {
 public:
  static void Bootstrap();
  void HandleThermalEvent(int warningLevel);  // 0 none, 1 soon too hot, 2 too hot

  void OnStart() override;
  MEMBERS(AdaptivePerformanceManager, Component)

 private:
  int known = 0;  // the last warning
};

}  // namespace Rovanta::Performance
