#pragma once
#include "engine/platform/Memory.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::Performance::Memory {

enum class MemoryPressure { Normal, Constrained, Critical };  // in ascending order, because they are compared

// Something that can free memory. Its routine is run to the end before the next handler is called.
class IMemoryPressureHandler : public Object {
 public:
  virtual Routine HandleMemoryPressure(MemoryPressure pressure) = 0;
};

// Reduces the system's memory warnings to a single level for the game, and calls all handlers when it changes: one per
// frame, in the order of their priority. Doesn't exist for desktop profiles; the default profile is a phone.
class MemoryPressureCoordinator : public StrictSingleton<MemoryPressureCoordinator> {
 public:
  using Handler = std::shared_ptr<IMemoryPressureHandler>;
  using Token = std::shared_ptr<void>;  // the handler stays registered as long as this exists

  static MemoryPressureCoordinator* GetOrAddTo(SceneObject* persistentHost);  // null for a desktop profile
  void Configure(bool enabled);
  [[nodiscard]] Token RegisterHandler(Handler handler, int priority);  // lower numbers are called first
  void SetOptimizationsEnabled(bool enabled) { OptimizationsEnabled = enabled; }

  bool IsEnabled = false;
  bool OptimizationsEnabled = false;  // set by a remote value; only checked by handlers
  MemoryPressure CurrentPressure = MemoryPressure::Normal;
  bool IsProcessing() const { return bool(handlerPass); }

  void ReportLevel(MemoryPressure level);  // lasts until the next report
  // A single warning. Calls all handlers, even if the level stays the same, and then returns to the reported level.
  void Pulse(MemoryPressure level);

  void OnDestroy() override;
  MEMBERS(MemoryPressureCoordinator, Component)

 private:
  struct Registration {
    std::weak_ptr<void> token;
    Handler handler;
    int priority;
  };
  void OnMemoryLevel(engine::Memory::Level level);
  void SetPressure(MemoryPressure pressure, bool evenIfUnchanged = false);
  Routine CallHandlers(MemoryPressure pressure);

  std::vector<Registration> handlers;
  MemoryPressure signalLevel = MemoryPressure::Normal;  // last reported level
  bool pulseInProgress = false;
  RoutineHandle handlerPass;
};

// Returns unused memory to the system, at most twice a minute.
class LowMemoryResponder : public IMemoryPressureHandler {
 public:
  static constexpr float minInterval = 30;  // seconds
  Routine HandleMemoryPressure(MemoryPressure pressure) override;

 private:
  std::optional<double> lastResponse;  // real time
};

}  // namespace StandardModules::Performance::Memory

using StandardModules::Performance::Memory::MemoryPressure;
using StandardModules::Performance::Memory::MemoryPressureCoordinator;
