#include "game/shared/device/performance/AdaptiveResolution.h"

#include "engine/draw/View.h"
#include "engine/platform/Screen.h"
#include "game/shared/core/FrameRateController.h"

namespace StandardModules {

REGISTER(AdaptiveResolutionController)

namespace {

static_assert(FrameRateController::normalTarget >= AdaptiveResolutionController::ActiveFrameRate,
              "the game would never be fast enough to be measured");
static_assert(AdaptiveResolutionPolicy::DownshiftFps < AdaptiveResolutionPolicy::UpshiftFps &&
                  AdaptiveResolutionPolicy::UpshiftFps < AdaptiveResolutionController::ActiveFrameRate,
              "at full speed the picture would lose pixels, or never get them back");

// Lowers the resolution by one step when memory is critical.
struct ResolutionPressureHandler : Performance::Memory::IMemoryPressureHandler {
  Ref<AdaptiveResolutionController> controller;
  Routine HandleMemoryPressure(MemoryPressure pressure) override {
    if (pressure == MemoryPressure::Critical && controller) controller->OnLowMemory();
    co_return;
  }
};

}  // namespace

void AdaptiveResolutionPolicy::ResetSamples() {
  samples = slowWindows = fastWindows = 0;
  elapsed = 0;
}

bool AdaptiveResolutionPolicy::Shift(int steps) {
  const int next = std::clamp(scaleIndex + steps, 0, int(std::size(Scales)) - 1);
  if (next == scaleIndex) return false;
  scaleIndex = next;
  ResetSamples();
  return true;
}

bool AdaptiveResolutionPolicy::OnLowMemory() { return Shift(1); }

bool AdaptiveResolutionPolicy::RecordFrame(float seconds, bool targetingSixtyFps) {
  if (!(seconds > 0) || !std::isfinite(seconds) || !targetingSixtyFps) return false;
  elapsed += std::min(seconds, MaximumFrameSeconds);
  ++samples;
  if (elapsed < WindowSeconds || samples < MinimumSamples) return false;

  const float rate = float(samples) / elapsed;
  samples = 0;
  elapsed = 0;
  slowWindows = rate < DownshiftFps ? slowWindows + 1 : 0;
  fastWindows = rate >= UpshiftFps ? fastWindows + 1 : 0;
  if (slowWindows == SlowWindowsRequired) {
    slowWindows = 0;
    return Shift(1);
  }
  if (fastWindows == FastWindowsRequired) {
    fastWindows = 0;
    return Shift(-1);
  }
  return false;
}

ivec2 AdaptiveResolutionPolicy::GetResolution(int width, int height, bool portrait) const {
  const int shortEdge = std::min(width, height), longEdge = std::max(width, height);
  const int minShort = std::min(shortEdge, MinimumShortEdge);
  const int newShort = std::max(minShort, int(std::nearbyint(Scale() * float(shortEdge))));
  const int newLong = int(std::nearbyint(double(longEdge) * newShort / std::max(shortEdge, 1)));
  return portrait ? ivec2(newShort, newLong) : ivec2(newLong, newShort);
}

AdaptiveResolutionController* AdaptiveResolutionController::Install(SceneObject* persistentHost) {
  return persistentHost->GetOrAdd<AdaptiveResolutionController>();
}

void AdaptiveResolutionController::OnEnable() {
  Subscribe(Scene::loaded, &AdaptiveResolutionController::ResetSampling);
  MemoryPressureCoordinator* memory = MemoryPressureCoordinator::IfAvailable();
  if (!memory) return;
  const auto handler = std::make_shared<ResolutionPressureHandler>();
  handler->controller = this;
  memoryPressureRegistration = memory->RegisterHandler(handler, MemoryPressureHandlerPriority);
}

void AdaptiveResolutionController::OnStart() {
  started = true;
  screen = Screen::Size();
  ResetSampling();
}

void AdaptiveResolutionController::OnDisable() { memoryPressureRegistration = nullptr; }

void AdaptiveResolutionController::StartupComplete() {
  waitingForStartup = false;
  DelaySampling(PostStartupSettlingSeconds);
}

void AdaptiveResolutionController::DelaySampling(float seconds) {
  resolution.ResetSamples();
  sampleAfter = std::max(sampleAfter, Time::RealNow() + double(seconds));
}

void AdaptiveResolutionController::OnLowMemory() {
  const bool scaleChanged = started && resolution.OnLowMemory();
  if (scaleChanged) Apply();
}

void AdaptiveResolutionController::OnUpdate() {
  if (screen != Screen::Size()) {  // rotated or resized
    screen = Screen::Size();
    Apply();
  }
  if (waitingForStartup || Time::RealNow() < sampleAfter) return;
  const bool scaleChanged = resolution.RecordFrame(Time::unscaledDelta, View::targetFrameRate >= ActiveFrameRate);
  if (scaleChanged) Apply();
}

void AdaptiveResolutionController::Apply() {
  const ivec2 wanted = resolution.GetResolution(screen.x, screen.y, Screen::IsPortrait());
  const float scale = float(std::min(wanted.x, wanted.y)) / float(std::max(std::min(screen.x, screen.y), 1));
  View::LimitRenderScale("AdaptiveResolution", scale);
  Log("[AdaptiveResolution] the world is drawn with {} x {} pixels", wanted.x, wanted.y);
  ResetSampling();
}

}  // namespace StandardModules
