#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Keeps a record of each rival in a race, as a help for tuning them. The first race in a scene creates it.
class AITelemetry : public Component {
 public:
  struct TelemetryFrame {
    float timestamp = 0;
    int racePosition = 0;
    float speed = 0, distanceToPlayer = 0;
    std::string decision;
    float rubberBandMult = 1, slipstreamBonus = 1;
  };
  struct AIRaceData {
    std::string carName;
    int currentPosition = 0;
    float currentSpeed = 0;
    std::string lastDecision, lastDecisionReason;
    float rubberBandMult = 1, slipstreamBonus = 1, distanceToPlayer = 0;
    std::string archetype = "Unknown", positionStrategy = "MidPack";
    bool isDefending = false;
    int boostsUsed = 0, overtakeAttempts = 0, successfulOvertakes = 0, wallHits = 0, positionChanges = 0,
        teleportsUsed = 0;
    float totalSlipstreamTime = 0;
    std::vector<TelemetryFrame> frames;
    int lastRecordedPosition = 0;
  };
  struct TelemetryExport {
    std::string raceDate;
    float raceDuration = 0;  // seconds
    std::vector<AIRaceData> aiData;
  };

  std::string exportFolder = "AITelemetry";    // in the game's data folder
  OrderedMap<std::string, AIRaceData> aiData;  // by car name
  double raceStartTime = 0;
  bool isRaceActive = false;

  static AITelemetry* Instance();  // null before the scene's first race
  void RegisterAI(const std::string& carName);
  void StartRace();
  void EndRace();
  // These two are not called so far, and do nothing: all records keep their initial values.
  void UpdateFrame(const std::string& /*carName*/, int /*position*/, float /*speed*/, float /*distanceToPlayer*/,
                   float /*rubberBandMult*/, float /*slipstreamBonus*/) {}
  void LogDecision(const std::string& /*carName*/, const std::string& /*decision*/, const std::string& /*reason*/) {}
  const AIRaceData* GetAIData(const std::string& carName) const;
  void SetOnScreenDebug(bool on) { enableOnScreenDebug = on; }
  bool IsOnScreenDebugEnabled() const { return enableOnScreenDebug; }
  // Writes all records to a JSON file. Without a name, the file is named after the current time. Throws if it can't be
  // written.
  void ExportToJson(const std::string& filename = {});
  static void Log(const std::string& message);

  void OnCreate() override;
  MEMBERS(AITelemetry, Component, enableOnScreenDebug, exportFolder)

 private:
  bool enableOnScreenDebug = false;
};
FIELDS(AITelemetry::TelemetryFrame, timestamp, racePosition, speed, distanceToPlayer, decision, rubberBandMult,
       slipstreamBonus)
FIELDS(AITelemetry::AIRaceData, carName, currentPosition, currentSpeed, lastDecision, lastDecisionReason,
       rubberBandMult, slipstreamBonus, distanceToPlayer, archetype, positionStrategy, isDefending, boostsUsed,
       overtakeAttempts, successfulOvertakes, wallHits, positionChanges, teleportsUsed, totalSlipstreamTime, frames,
       lastRecordedPosition)
FIELDS(AITelemetry::TelemetryExport, raceDate, raceDuration, aiData)
