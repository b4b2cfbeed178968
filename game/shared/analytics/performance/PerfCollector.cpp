#include "game/shared/analytics/performance/PerfCollector.h"

#include "engine/draw/View.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/analytics/performance/PerfEvents.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "services/RemoteConfig.h"

REGISTER(PerfCollector)

namespace {

float workMs = 0;              // how long the last frame took, not counting the wait for the next one
constexpr int runLast = 1000;  // order within the phase
const AtFrame measureWork(
    FramePhase::End, [] { workMs = float((Time::RealNow() - Time::frameStart) * 1000); }, runLast);

constexpr int collections = 0;  // there is no garbage collector
// Never change this: each device has stored its bucket number.
constexpr int buckets = 10'000;
constexpr double samplePeriod = 1;  // seconds between two samples of values that aren't read in each frame
constexpr double nativePeriod = 5;  // seconds between two readings of values from the system

const AtStartup measure(StartupPhase::BeforeFirstScene, PerfCollector::Bootstrap);

}  // namespace

void PerfCollector::Bootstrap() {
  if (!Available()) (new SceneObject("PerfCollector"))->Add<PerfCollector>();
}

// --- Start

std::optional<PerfConfig> PerfCollector::LoadConfig() const {
  if (ThisRun().remoteConfig != RemoteConfigStatus::Success) return {};
  return PerfConfig::FromJson(defaults, RemoteConfig::Text(PerfConfig::KEY));
}

void PerfCollector::TryStart() {
  if (ThisRun().stage != LoadingStage::EndOfStartup) return;
  state = State::Off;
  const std::optional<PerfConfig> loaded = LoadConfig();
  if (!loaded || !loaded->enabled) {
    SetEnabled(false);
    return Log("[PerfCollector] off: {}", loaded ? "perf_config.enabled is false" : "no usable perf_config");
  }
  config = *loaded;
  spikes = std::make_shared<PerfSpikeDetector>(config, [this](const PerfSpike& spike) { OnSpike(spike); });
  spikes->HoldFrameSpikes(Time::RealNow() + double(config.thresholds.startup_grace_s));
  StartSession();
  if (!reportsWindows && !config.spike.enabled) {
    SetEnabled(false);
    return Log("[PerfCollector] off: player outside the sample and spikes disabled");
  }
  state = State::Running;
  App::lowMemory.Add(this, &PerfCollector::OnLowMemory);
  Scene::loaded.Add(this, &PerfCollector::OnSceneLoaded);
  StandardModule::PlayerStat::OnEventSent.Add(this, &PerfCollector::OnPlayerEvent);
}

// Drawn once per device, so that the same players are measured as long as the fraction doesn't change.
int PerfCollector::Bucket() {
  constexpr const char* key = "perf_bucket";
  int bucket = QvPrefs::GetInt(key, -1, /*forceDevicePrefs*/ true);
  if (bucket >= 0) return bucket;
  bucket = Random::Range(0, buckets);
  QvPrefs::SetInt(key, bucket, /*forceDevicePrefs*/ true);
  return bucket;
}

void PerfCollector::StartSession() {
  const double now = Time::RealNow();
  const PerfTier tier = config.tiers.Resolve(Device::Profile());
  const float share = config.rollout.ShareFor(tier);
  reportsWindows = share / 100 * float(buckets) > float(Bucket());
  session = std::make_unique<PerfSession>(tier, share, spikes, now);
  lastSampleAt = now;
  Log("[PerfCollector] session {} tier={} share={}% {} interval={}s", session->Id, NameOf(tier),
      PerfEvents::Number(double(share)), reportsWindows ? "sampled" : "spikes only", config.sample_interval_s);
  if (reportsWindows) PerfEvents::SendSessionStart(*session, config);
}

// --- Measuring

void PerfCollector::OnUpdate() {
  if (state == State::WaitingForConfig) return TryStart();
  if (state != State::Running) return;
  if (const std::optional<PerfNativeSample> read = native.TryCompleteRead()) {
    lastNative = *read;
    session->Window.AddNative(*read);
  }
  if (framesToIgnore > 0) return void(--framesToIgnore);

  const double now = Time::RealNow();
  const float ms = Time::unscaledDelta * 1000;
  const PerfFrameKind kind = config.thresholds.Classify(ms, View::targetFrameRate);
  session->Window.AddFrame(ms, kind);
  spikes->OnFrame(kind, ms, now);
  if (now >= nextSampleAt) TakeSample(now);
  if (now - session->Window.StartedAt >= config.sample_interval_s) CloseWindow(PerfEvents::onTimer);
}

void PerfCollector::TakeSample(double now) {
  const float elapsed = float(now - lastSampleAt);
  lastSampleAt = now;
  nextSampleAt = now + samplePeriod;
  PerfWindow& window = session->Window;
  window.UsedMb.Add(lastNative.OsFootprintMb);
  window.CpuMainMs.Add(workMs);
  window.CpuRenderMs.Add(View::last.milliseconds);
  window.DrawCalls.Add(float(View::last.calls));
  window.Triangles.Add(float(View::last.triangles));
  window.TargetFps.Add(float(View::targetFrameRate));
  if (now >= nextNativeReadAt) {
    nextNativeReadAt = now + nativePeriod;
    native.BeginRead(now);
  }
  spikes->OnSecond({.ProcessMb = lastNative.OsFootprintMb,
                    .UsedMb = window.UsedMb.Last,
                    .RamMb = Device::Profile().memoryMiB,
                    .GcCount = collections,
                    .ThermalLevel = lastNative.ThermalLevel,
                    .PlaySeconds = elapsed},
                   now);
}

void PerfCollector::CloseWindow(const std::string& reason) {
  const double now = Time::RealNow();
  if (reportsWindows) PerfEvents::SendWindow(*session, reason, now);
  session->StartNewWindow(now);
  lastSampleAt = now;
}

// --- Pauses, scenes and other events

void PerfCollector::OnPause(bool paused) {
  constexpr int skippedFrames = 2;  // after a pause
  if (paused && state == State::Running) {
    native.DiscardRead();
    pausedAt = Time::RealNow();
    pausedAtUtc = GameClock::UtcNow();
    CloseWindow("pause");
    state = State::Paused;
  } else if (!paused && state == State::Paused) {
    state = State::Running;
    framesToIgnore = skippedFrames;
    const double now = Time::RealNow();
    // Real time stands still while the device sleeps.
    const double away = std::max(now - pausedAt, (GameClock::UtcNow() - pausedAtUtc).TotalSeconds());
    if (away > config.resume_same_session_s) return StartSession();
    session->ResumedAt = now;
    session->StartNewWindow(now);
    lastSampleAt = now;
  }
}

void PerfCollector::OnQuit() {
  if (state == State::Running) CloseWindow("quit");
  state = State::Off;
}

void PerfCollector::OnLowMemory() {
  if (state != State::Running) return;
  ++session->Window.LowMemoryEvents;
  spikes->OnLowMemory(Time::RealNow());
}

void PerfCollector::OnSceneLoaded() {
  session->SceneLoadedAt = Time::RealNow();
  spikes->HoldFrameSpikes(session->SceneLoadedAt + double(config.thresholds.startup_grace_s));
}

void PerfCollector::OnPlayerEvent(const std::string& name) {
  const std::vector<std::string>& ignored = config.context_ignore_events;
  if (!name.empty() && !name.starts_with("perf_") && !Contains(ignored, name)) session->LastEvent = name;
}

void PerfCollector::OnSpike(const PerfSpike& spike) { PerfEvents::SendSpike(*session, spike, Time::RealNow()); }
