#pragma once
#include "engine/base/DateTime.h"
#include "game/shared/analytics/performance/PerfNative.h"
#include "game/shared/core/Singleton.h"

// Measures how smoothly the game runs. Each window, a few minutes of play, ends with a report, also when the game is
// paused. The remote value "perf_config" sets what fraction of players is measured. Spikes, which are sudden problems,
// are reported for all other players, too.
class PerfCollector : public StrictSingleton<PerfCollector> {
 public:
  static void Bootstrap();
  // Sets the values of fields that perf_config leaves out.
  static void Configure(const PerfConfig& gameDefaults) { defaults = gameDefaults; }

  void OnUpdate() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  MEMBERS(PerfCollector, Component)

 private:
  enum class State { WaitingForConfig, Off, Running, Paused };
  void TryStart();
  std::optional<PerfConfig> LoadConfig() const;
  static int Bucket();
  void StartSession();
  void TakeSample(double now);
  void CloseWindow(const std::string& reason);

  void OnLowMemory();
  void OnSceneLoaded();
  void OnPlayerEvent(const std::string& name);
  void OnSpike(const PerfSpike& spike);

  static inline PerfConfig defaults;
  State state = State::WaitingForConfig;
  PerfConfig config;
  std::unique_ptr<PerfSession> session;
  std::shared_ptr<PerfSpikeDetector> spikes;
  PerfNative native;
  PerfNativeSample lastNative;
  bool reportsWindows = false;                                      // otherwise only spikes
  double nextSampleAt = 0, lastSampleAt = 0, nextNativeReadAt = 0;  // real seconds
  double pausedAt = 0;
  DateTime pausedAtUtc;
  int framesToIgnore = 0;
};
