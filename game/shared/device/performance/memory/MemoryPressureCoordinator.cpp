#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"

#include <malloc.h>

#include "engine/platform/Device.h"

namespace StandardModules::Performance::Memory {

REGISTER(MemoryPressureCoordinator)

namespace {

using Level = engine::Memory::Level;

// Returns nothing for levels that are ignored.
std::optional<MemoryPressure> PressureOf(Level level, Platform platform) {
  switch (level) {
    case Level::Unknown:
      return std::nullopt;
    case Level::Low:
      return MemoryPressure::Normal;
    case Level::Medium:
    case Level::High:
      if (platform == Platform::IOS) return std::nullopt;
      return MemoryPressure::Constrained;
    case Level::Critical:
      return MemoryPressure::Critical;
  }
  return std::nullopt;
}

}  // namespace

MemoryPressureCoordinator* MemoryPressureCoordinator::GetOrAddTo(SceneObject* persistentHost) {
  if (Device::Profile().platform == Platform::Linux) return nullptr;
  return Available() ? IfAvailable() : persistentHost->GetOrAdd<MemoryPressureCoordinator>();
}

void MemoryPressureCoordinator::Configure(bool enabled) {
  if (IsEnabled == enabled) return;
  IsEnabled = enabled;
  if (enabled) {
    engine::Memory::changed.Add(this, &MemoryPressureCoordinator::OnMemoryLevel);
    App::lowMemory.Add(this, [this] { Pulse(MemoryPressure::Critical); });
    return engine::Memory::Watch();
  }
  // The listener to App::lowMemory can stay: Pulse() does nothing while this is disabled.
  engine::Memory::changed.Remove(this, &MemoryPressureCoordinator::OnMemoryLevel);
  signalLevel = MemoryPressure::Normal;
  pulseInProgress = false;
  SetPressure(MemoryPressure::Normal);  // tells the handlers that the pressure is over
}

void MemoryPressureCoordinator::OnDestroy() {
  IsEnabled = false;
  handlers.clear();
}

MemoryPressureCoordinator::Token MemoryPressureCoordinator::RegisterHandler(Handler handler, int priority) {
  for (const Registration& known : handlers)
    if (known.handler == handler)
      if (Token token = known.token.lock()) return token;
  const auto token = std::make_shared<int>(priority);
  const auto insertBefore =
      std::ranges::find_if(handlers, [&](const Registration& r) { return r.priority > priority; });
  handlers.insert(insertBefore, {token, std::move(handler), priority});
  return token;
}

void MemoryPressureCoordinator::OnMemoryLevel(Level level) {
  if (const auto pressure = PressureOf(level, Device::Profile().platform)) ReportLevel(*pressure);
}

void MemoryPressureCoordinator::ReportLevel(MemoryPressure level) {
  if (!IsEnabled) return;
  signalLevel = level;
  if (!pulseInProgress || level > CurrentPressure) SetPressure(level);
}

void MemoryPressureCoordinator::Pulse(MemoryPressure level) {
  if (!IsEnabled) return;
  level = std::max(level, signalLevel);
  if (pulseInProgress && IsProcessing() && CurrentPressure >= level) return;
  SetPressure(level, /*evenIfUnchanged*/ true);  // ends an earlier pulse
  pulseInProgress = true;
}

void MemoryPressureCoordinator::SetPressure(MemoryPressure pressure, bool evenIfUnchanged) {
  if (pressure == CurrentPressure && !evenIfUnchanged) return;
  CurrentPressure = pressure;
  pulseInProgress = false;
  handlerPass.Stop();
  handlerPass = Run(CallHandlers(pressure));
}

Routine MemoryPressureCoordinator::CallHandlers(MemoryPressure pressure) {
  const std::vector<Registration> snapshot = handlers;
  co_await NextFrame();
  for (const Registration& entry : snapshot) {
    if (entry.token.expired()) continue;
    try {
      co_await entry.handler->HandleMemoryPressure(pressure);
    } catch (const std::exception& error) {
      LogError("[MemoryOptimization] Memory-pressure handler pass failed. {}", error.what());
    }
    co_await NextFrame();
  }
  std::erase_if(handlers, [](const Registration& r) { return r.token.expired(); });
  handlerPass = {};  // otherwise SetPressure would stop this routine
  const bool wasPulse = std::exchange(pulseInProgress, false);
  if (wasPulse) SetPressure(signalLevel);
}

Routine LowMemoryResponder::HandleMemoryPressure(MemoryPressure pressure) {
  if (pressure != MemoryPressure::Critical) co_return;
  const double now = Time::RealNow();
  if (lastResponse && now - *lastResponse < double(minInterval)) co_return;
  lastResponse = now;
  Log("[LowMemoryResponder] Low memory warning: unloading unused assets.");
  co_await Task<>::Run([] {
    malloc_trim(0);
    return std::monostate();
  });
}

}  // namespace StandardModules::Performance::Memory
