#include <gtest/gtest.h>

#include <sstream>

#include "engine/platform/Files.h"
#include "game/shared/analytics/performance/PerfEvents.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/StepUntil.h"

namespace {

TEST(Performance, SendsRegularSamplesAndOneAtEachPause) {
  TestApp app;
  Files::Write(Files::DataFolder() / "remote.json",
               R"({"perf_config": "{\"enabled\": true, \"sample_interval_s\": 30, \"thresholds\": null}"})");
  App::Start();
  const auto started = [] {
    return QvGameManager::Available() && QvGameManager::Instance()->Stage() == LoadingStage::EndOfStartup;
  };
  ASSERT_TRUE(StepUntil(app, started, 30));
  app.Run(40);
  App::SetPaused(true);
  Time::AdvanceFakeClock(10);
  App::SetPaused(false);
  app.Run(35);
  App::Quit();
  App::Shutdown();

  std::string sent;
  std::istringstream log(Files::Read(Files::DataFolder() / "analytics.log").value_or(""));
  for (std::string line; std::getline(log, line);) {
    const Json event = ParseJson(line);
    const std::string name = event["event"].get<std::string>();
    if (!name.starts_with("perf_")) continue;
    // The value begins with the reason for the event. At the start of a session, it begins with the milliseconds that
    // count as a hitch.
    const std::string values = event["parameters"]["ad_ready"].get<std::string>();
    sent += name + " " + values.substr(0, values.find('_')) + " ";
  }
  EXPECT_EQ(sent, "perf_session_start 100 perf_sample timer perf_pause pause perf_sample timer perf_pause quit ");
}

TEST(Performance, RemoteValuesStayWithinSafeLimits) {
  const auto config = PerfConfig::FromJson(
      {}, R"({"enabled": true, "sample_interval_s": 5, "spike": {"max_per_run": 50}, "thresholds": {"hitch_ms": 10},
              "rollout": {"total_pct": 10, "tier_mix": {"low": 50, "mid": 30, "high": 20}},
              "tiers": {"chip": [{"contains": "", "tier": "low"}, {"contains": "adreno", "tier": "HIGH"}]}})");
  ASSERT_TRUE(config);
  EXPECT_EQ(config->sample_interval_s, 30);
  EXPECT_EQ(config->spike.max_per_run, 20);
  EXPECT_EQ(config->spike.cooldown_s, 60);
  EXPECT_EQ(config->thresholds.hitch_ms, 33);
  EXPECT_EQ(config->thresholds.freeze_ms, 1000);
  const std::pair<PerfTier, float> shares[] = {
      {PerfTier::Low, 6.67f}, {PerfTier::Mid, 11.1f}, {PerfTier::High, 16.7f}, {PerfTier::Unknown, 10}};
  for (const auto& [tier, share] : shares) EXPECT_NEAR(config->rollout.ShareFor(tier), share, 0.05f);
  EXPECT_EQ(config->tiers.GradeChip("Adreno (TM) 618"), PerfTier::High);
  EXPECT_FALSE(PerfConfig::FromJson({}, "{"));
}

TEST(Performance, DevicesAreSortedIntoTiers) {
  const PerfTierRules rules;
  const std::pair<const char*, PerfTier> chips[] = {
      {"Adreno (TM) 740", PerfTier::High}, {"Adreno (TM) 710", PerfTier::Mid}, {"Adreno (TM) 702", PerfTier::Low},
      {"Adreno (TM) 650", PerfTier::Mid},  {"Adreno (TM) 618", PerfTier::Low}, {"Mali-G715 Immortalis", PerfTier::High},
      {"llvmpipe", PerfTier::Unknown}};
  for (const auto& [chip, tier] : chips) EXPECT_EQ(rules.GradeChip(chip), tier) << chip;
  const std::pair<const char*, PerfTier> models[] = {{"iPhone13,4", PerfTier::Low},
                                                     {"iPhone15,2", PerfTier::Mid},
                                                     {"iPad14,1", PerfTier::High},
                                                     {"iPod9,1", PerfTier::Unknown},
                                                     {"iPhone", PerfTier::Unknown}};
  for (const auto& [model, tier] : models) EXPECT_EQ(rules.GradeApple(model), tier) << model;
  EXPECT_EQ(rules.Resolve({.memoryMiB = 4096, .graphicsName = "Adreno (TM) 740"}), PerfTier::Mid);
}

TEST(Performance, FramesAreCountedByLength) {
  const std::pair<float, int> buckets[] = {{0, 0}, {16, 8}, {199.9f, 99}, {200, 100}, {1999, 117}, {2000, 118}};
  for (const auto& [ms, bucket] : buckets) EXPECT_EQ(PerfWindow::BucketOf(ms), bucket) << ms;
  PerfWindow window;
  EXPECT_EQ(window.FrameMsPercentile(50), -1);
  for (int i = 0; i < 9; ++i) window.AddFrame(16, PerfFrameKind::Smooth);
  EXPECT_EQ(window.FrameMsPercentile(99), 16);
  window.AddFrame(3000, PerfFrameKind::Freeze);
  EXPECT_EQ(window.FrameMsPercentile(99), 3000);
  EXPECT_EQ(PerfEvents::Pack(12, 16.66f, NAN, "pause"), "12_16.7_-1_pause");
  EXPECT_EQ(PerfEvents::Pack("", 2), "_2");
  EXPECT_EQ(PerfEvents::Clip(std::string(150, 'x')).size(), 100u);
}

TEST(Performance, ProblemsAreReportedButNotTooOften) {
  PerfConfig config;
  config.sample_interval_s = 30;
  std::string raised;
  PerfSpikeDetector spikes(config, [&](const PerfSpike& spike) {
    raised += fmt::format("{}:{} ", NameOf(spike.Kind), PerfEvents::Number(double(spike.Value)));
  });
  spikes.HoldFrameSpikes(5);
  spikes.OnFrame(PerfFrameKind::Freeze, 1500, 4);
  for (int i = 0; i < 20; ++i) spikes.OnFrame(PerfFrameKind::Hitch, 120, 10 + 0.1 * i);
  spikes.OnFrame(PerfFrameKind::Freeze, 1500, 20);
  spikes.OnFrame(PerfFrameKind::Freeze, 1700, 30);  // too soon
  EXPECT_EQ(std::exchange(raised, ""), "Hitch:10 Freeze:1500 ");

  // High memory use is reported only after it has been lower, or when it has grown all the time.
  for (const float used : {3000.f, 100.f, 2500.f})
    spikes.OnSecond(
        {.ProcessMb = used, .UsedMb = -1, .RamMb = 4096, .GcCount = 0, .ThermalLevel = -1, .PlaySeconds = 1}, 40);
  EXPECT_EQ(std::exchange(raised, ""), "MemHigh:61 ");
  for (int i = 0; i < 5; ++i)
    spikes.OnSecond({.ProcessMb = -1,
                     .UsedMb = 100 + 25.f * float(i),
                     .RamMb = 4096,
                     .GcCount = 0,
                     .ThermalLevel = -1,
                     .PlaySeconds = 30},
                    50);
  EXPECT_EQ(std::exchange(raised, ""), "MemGrowth:100 ");
  for (int i = 1; i <= 3; ++i) spikes.OnLowMemory(100 * i);
  EXPECT_EQ(raised, "LowMemory:1 ") << "at most five reports per run";
  EXPECT_EQ(spikes.Suppressed, 2);
}

}  // namespace
