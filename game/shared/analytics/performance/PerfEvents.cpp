#include "game/shared/analytics/performance/PerfEvents.h"

#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/platform/Files.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/device/DeviceInfo.h"

namespace {

StandardModule::PlayerStat NewStat(const PerfSession& session) {
  StandardModule::PlayerStat stat;
  stat.counter = session.Id;
  stat.type = NameOf(session.Tier);
  stat.type[0] = char(std::tolower(stat.type[0]));
  return stat;
}

std::string SceneName() {
  const Scene* scene = Scene::Active();
  return scene ? PerfEvents::Clip(scene->name) : "";
}

}  // namespace

std::string PerfEvents::Clip(std::string text) { return FirstCharacters(text, 100); }

std::string PerfEvents::Number(double value) {
  if (!std::isfinite(value)) return "-1";
  std::string text = fmt::format("{:.1f}", std::round(value * 10) / 10);
  if (text.ends_with(".0")) text.resize(text.size() - 2);
  return text == "-0" ? "0" : text;
}

// These events only have the fields that all events share, so most fields hold a list. Values are identified by
// position: append new ones at the end. Lists are cut off after 100 characters. PlayerStat and PerfCollector recognise
// these events by the prefix "perf_".

void PerfEvents::SendSessionStart(const PerfSession& session, const PerfConfig& config) {
  const DeviceProfile& device = Device::Profile();
  const PerfThresholds& t = config.thresholds;
  constexpr int verticalSync = 0;
  constexpr int64_t megabyte = 1 << 20;
  StandardModule::PlayerStat stat = NewStat(session);
  stat.type_2 = Clip(device.model);
  stat.game_mode = Clip(device.systemText);
  stat.end_state = Clip(device.graphicsName);
  stat.game_mode_2 = Pack(device.memoryMiB, device.processorCount, device.processorMhz, device.graphicsMemoryMiB);
  stat.boss_info = Pack(device.graphicsInterface, int(device.screen.x), int(device.screen.y), device.dotsPerInch,
                        device.refreshRate, View::targetFrameRate, verticalSync);
  stat.kingdom = Device::version;
  stat.ad_error = Pack(DeviceInfo::DetectedANRs(), Files::FreeBytes() / megabyte);
  stat.ad_action = Pack(config.v, session.SharePct, config.sample_interval_s);
  stat.ad_ready = Pack(t.hitch_ms, t.freeze_ms, t.mem_pct_of_ram, t.mem_growth_windows, t.mem_growth_mb, t.gc_per_min);
  stat.SendFirebaseEvent("perf_session_start");
}

void PerfEvents::SendWindow(const PerfSession& session, const std::string& reason, double now) {
  const PerfWindow& w = session.Window;
  StandardModule::PlayerStat stat = NewStat(session);
  stat.type_2 = Pack(w.Frames, w.AverageFps(), w.FrameMsPercentile(50), w.FrameMsPercentile(95),
                     w.FrameMsPercentile(99), w.MaxFrameMs, w.Hitches, w.Freezes, w.TargetFps.Average());
  stat.game_mode = Pack(w.CpuMainMs.Average(), w.CpuMainMs.Max, w.CpuRenderMs.Average(), w.CpuRenderMs.Max,
                        w.GpuMs.Average(), w.GpuMs.Max);
  stat.game_mode_2 =
      Pack(w.UsedMb.Last, w.UsedMb.Max, w.ReservedMb.Max, w.GcUsedMb.Max, w.GfxMb.Max, w.SystemUsedMb.Max);
  stat.end_state = Pack(w.GcCollections, w.GcAllocKb.Average(), w.LowMemoryEvents);
  stat.boss_info =
      Pack(w.DrawCalls.Average(), w.DrawCalls.Max, w.Batches.Average(), w.SetPass.Average(), w.Triangles.Average());
  stat.kingdom = SceneName();
  stat.ad_action = Clip(session.LastEvent);
  stat.ad_error = Pack(PerfSession::BatteryPct(), Device::Profile().batteryStatus, session.BatteryDropPerHour(now));
  stat.ad_ready = Pack(reason, now - session.StartedAt, now - w.StartedAt, session.PeakUsedMb(), session.Spikes->Sent,
                       session.Spikes->Suppressed);
  stat.ad_type = Pack(w.ThermalLevel.Last, w.ThermalLevel.Max, w.LowPowerMode.Max, w.ProcessCpuPct.Average(),
                      w.ProcessCpuPct.Max, w.OsFootprintMb.Max, w.OsAvailableMb.Last, w.TrimLevel.Max);
  stat.SendFirebaseEvent(reason == onTimer ? "perf_sample" : "perf_pause");
}

void PerfEvents::SendSpike(const PerfSession& session, const PerfSpike& spike, double now) {
  const PerfWindow& w = session.Window;
  const DeviceProfile& device = Device::Profile();
  StandardModule::PlayerStat stat = NewStat(session);
  stat.type_2 = Pack(spike.Kind, spike.Value, spike.Threshold);
  stat.game_mode = SceneName();
  stat.game_mode_2 = Clip(session.LastEvent);
  stat.end_state = Pack(now - session.ResumedAt, now - session.SceneLoadedAt);
  stat.boss_info = Pack(w.UsedMb.Last, w.AverageFps(), w.ThermalLevel.Last, w.OsFootprintMb.Last, w.OsAvailableMb.Last);
  stat.kingdom = Clip(device.model);
  stat.ad_action = Clip(device.graphicsName);
  stat.ad_error = Pack(device.memoryMiB);
  stat.SendFirebaseEvent("perf_spike");
}
