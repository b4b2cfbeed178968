#pragma once
#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"

namespace StandardModules {

// Decides on a lower resolution after a few slow windows of time in a row, and on a higher one after many fast ones.
class AdaptiveResolutionPolicy {
 public:
  static constexpr float Scales[] = {1, 0.9f, 0.8f, 0.7f};
  static constexpr float WindowSeconds = 2, MaximumFrameSeconds = 0.1f;
  static constexpr float DownshiftFps = 58, UpshiftFps = 59;  // just below the ActiveFrameRate of the controller
  static constexpr int MinimumSamples = 30, SlowWindowsRequired = 2, FastWindowsRequired = 10, MinimumShortEdge = 720;

  float Scale() const { return Scales[scaleIndex]; }
  // Both return whether the scale has changed.
  bool RecordFrame(float seconds, bool targetingSixtyFps);
  bool OnLowMemory();
  void ResetSamples();
  ivec2 GetResolution(int originalWidth, int originalHeight, bool portrait) const;

 private:
  bool Shift(int steps);  // positive = to a lower resolution
  int scaleIndex = 0, samples = 0, slowWindows = 0, fastWindows = 0;
  float elapsed = 0;
};

// Draws the world at a lower resolution if the game can't reach 60 frames per second, or if memory is critical. The UI
// stays sharp.
class AdaptiveResolutionController : public Component {
 public:
  static constexpr const char* RemoteDisableKey = "AdaptiveResolutionDisabled";
  static constexpr int MemoryPressureHandlerPriority = 50, ActiveFrameRate = 60;
  // How long not to measure: after an interruption such as a new scene, and after the start-up
  static constexpr float SettlingSeconds = 5, PostStartupSettlingSeconds = 60;

  static bool ShouldInstall(bool enabledInInspector, bool disabledByRemoteConfig) {
    return enabledInInspector && !disabledByRemoteConfig;
  }
  static AdaptiveResolutionController* Install(SceneObject* persistentHost);
  void WaitForStartup() { waitingForStartup = true; }
  void StartupComplete();
  void OnLowMemory();

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  void OnPause(bool) override { ResetSampling(); }
  void OnFocus(bool) override { ResetSampling(); }
  MEMBERS(AdaptiveResolutionController, Component, OnLowMemory)

 private:
  void Apply();  // also calls ResetSampling()
  void ResetSampling() { DelaySampling(SettlingSeconds); }
  void DelaySampling(float seconds);  // also discards the samples so far

  AdaptiveResolutionPolicy resolution;
  ivec2 screen{0};
  bool started = false, waitingForStartup = false;
  double sampleAfter = 0;  // real time
  MemoryPressureCoordinator::Token memoryPressureRegistration;
};

}  // namespace StandardModules

using StandardModules::AdaptiveResolutionController;
