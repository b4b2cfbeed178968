#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"
#include "game/tester/SROptions.h"

class MemoryOptions : public OptionGroup {
 public:
  void WarnOfLowMemory() {
    if (auto* memory = MemoryPressureCoordinator::IfAvailable()) memory->Pulse(MemoryPressure::Critical);
  }
  MEMBERS(MemoryOptions, OptionGroup, WarnOfLowMemory)
};
REGISTER(MemoryOptions)

namespace {

const OptionsOf<MemoryOptions> memory({
    {"WarnOfLowMemory", "Performance Stat", "As if the system were short of memory: all who can help are asked"},
});

}  // namespace
