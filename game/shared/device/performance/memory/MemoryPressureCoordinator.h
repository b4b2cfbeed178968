#pragma once
#include "engine/platform/Memory.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::Performance::Memory {

enum class MemoryPressure { Normal, Constrained, Critical };  // compared: the worst comes last

// Something that can free memory. The routine that it returns is run to its end before the next handler is asked.
class IMemoryPressureHandler : public Object {
 public:
  virtual Routine HandleMemoryPressure(MemoryPressure pressure) = 0;
};

// Turns what the system says about its memory into one level for the game, and asks all handlers to help, one a frame
// and in the order of their priority. It exists only on phones and tablets.
class MemoryPressureCoordinator : public StrictSingleton<MemoryPressureCoordinator> {
 public:
  using Handler = std::shared_ptr<IMemoryPressureHandler>;
  using Token = std::shared_ptr<void>;  // the handler is asked only while this is kept

  static MemoryPressureCoordinator* GetOrAddTo(SceneObject* persistentHost);  // none on other machines
  void Configure(bool enabled);
  [[nodiscard]] Token RegisterHandler(Handler handler, int priority);  // lower ones first
  void SetOptimizationsEnabled(bool enabled) { OptimizationsEnabled = enabled; }

  bool IsEnabled = false;
  bool OptimizationsEnabled = false;  // a remote switch; only handlers ask for it
  MemoryPressure CurrentPressure = MemoryPressure::Normal;
  bool IsProcessing() const { return bool(pass); }

  void ReportLevel(MemoryPressure level);
  void Pulse(MemoryPressure level);  // a warning: all handlers are asked, also when the level stays

  void OnDestroy() override;
  MEMBERS(MemoryPressureCoordinator, Component)

 private:
  struct Registration {
    std::weak_ptr<void> token;
    Handler handler;
    int priority;
  };
  void OnMemoryLevel(engine::Memory::Level level);
  void SetPressure(MemoryPressure pressure, bool again);
  Routine AskAll(MemoryPressure pressure);

  std::vector<Registration> handlers;
  MemoryPressure signalLevel = MemoryPressure::Normal;  // that the system reported last
  bool pulseInProgress = false;
  RoutineHandle pass;
};

// Returns unused memory to the system, at most twice a minute.
class LowMemoryResponder : public IMemoryPressureHandler {
 public:
  static constexpr float leastInterval = 30;  // seconds
  Routine HandleMemoryPressure(MemoryPressure pressure) override;

 private:
  std::optional<double> lastResponse;  // real time
};

}  // namespace StandardModules::Performance::Memory

using StandardModules::Performance::Memory::MemoryPressure;
using StandardModules::Performance::Memory::MemoryPressureCoordinator;
