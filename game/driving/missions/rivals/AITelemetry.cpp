#include "game/driving/missions/rivals/AITelemetry.h"

#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "game/shared/core/GameClock.h"

REGISTER(AITelemetry)

namespace {

Ref<AITelemetry> theTelemetry;

}  // namespace

AITelemetry* AITelemetry::Instance() { return theTelemetry.Get(); }

void AITelemetry::OnCreate() {
  if (theTelemetry) return Destroy(object);
  theTelemetry = this;
}

void AITelemetry::Log(const std::string& message) { engine::Log("[AITelemetry] {}", message); }

void AITelemetry::RegisterAI(const std::string& carName) {
  if (aiData.count(carName)) return;
  AIRaceData record;
  record.carName = carName;
  record.currentPosition = record.lastRecordedPosition = int(aiData.size()) + 1;
  aiData[carName] = record;
  Log("Registered AI: " + carName);
}

// Resets all records except for each rival's name and driving style. New fields that are set before the start have to
// be copied here, too.
void AITelemetry::StartRace() {
  for (auto&& [name, record] : aiData) {
    AIRaceData fresh;
    fresh.carName = record.carName;
    fresh.archetype = record.archetype;
    fresh.positionStrategy = record.positionStrategy;
    fresh.isDefending = record.isDefending;
    aiData[name] = fresh;
  }
  raceStartTime = Time::now;
  isRaceActive = true;
  Log(fmt::format("Race telemetry started with {} AI cars", aiData.size()));
}

// Nothing is recorded during a race so far, so the summary shows the initial values.
void AITelemetry::EndRace() {
  isRaceActive = false;
  Log("Race telemetry ended");
  Log("=== RACE SUMMARY ===");
  std::vector<const AIRaceData*> byPlace;
  for (const auto& [name, record] : aiData) byPlace.push_back(&record);
  std::stable_sort(byPlace.begin(), byPlace.end(),
                   [](const AIRaceData* a, const AIRaceData* b) { return a->currentPosition < b->currentPosition; });
  for (const AIRaceData* r : byPlace)
    Log(
        Format("P{0} {1}: Boosts={2}, Overtakes={3}/{4}, Teleports={5}, Collisions={6}, PositionChanges={7}, "
               "SlipstreamTime={8:F1}s",
               r->currentPosition, r->carName, r->boostsUsed, r->successfulOvertakes, r->overtakeAttempts,
               r->teleportsUsed, r->wallHits, r->positionChanges, r->totalSlipstreamTime));
}

const AITelemetry::AIRaceData* AITelemetry::GetAIData(const std::string& carName) const {
  const auto found = aiData.find(carName);
  return found == aiData.end() ? nullptr : &found->second;
}

void AITelemetry::ExportToJson(const std::string& filename) {
  const DateTime now = GameClock::UtcNow();
  TelemetryExport report{now.Text("yyyy-MM-dd HH:mm:ss"), float(Time::now - raceStartTime), {}};
  for (const auto& [name, record] : aiData) report.aiData.push_back(record);
  const std::string name =
      filename.empty() ? fmt::format("race_telemetry_{}.json", now.Text("yyyyMMdd_HHmmss")) : filename;
  const std::filesystem::path file = Files::DataFolder() / exportFolder / name;
  if (!Files::Write(file, ToJson(report).dump(2, ' ', false, Json::error_handler_t::replace)))
    throw std::runtime_error("cannot write " + file.string());
  Log("Telemetry exported to: " + file.string());
}
