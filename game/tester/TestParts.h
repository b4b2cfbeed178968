#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"
#include "game/tester/BatteryHistory.h"

enum class MissionMarkerType;

// Not used so far: parts for scenes of testers.

// How much battery the game takes. A device without one shows nothing.
class ProfilerBatBlock : public Component {
 public:
  Ref<Text> batLevel, usage15, usage30, usage60, usage90;  // usage in the last 15 to 90 minutes
  Ref<SceneObject> batContainer;

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(ProfilerBatBlock, Component, batLevel, usage15, usage30, usage60, usage90, batContainer)

 private:
  BatteryHistory updateQueue;
};

// What the car can do at a level, and the telemetry of its rivals.
class DebugPanel : public Component {
 public:
  Ref<Text> level, maxSpeed, engineTorque, brakingTorque, grip;
  Ref<Toggle> aiTelemetryToggle;
  int carLevel = 0;

  void ActiveDebugPanel() { object->SetActive(true); }
  void ChangeCar(int carId);
  void ChangeCarLevel(int newLevel) { carLevel = newLevel; }
  void ChangeQualityLevel(int quality);
  void ToggleAITelemetry();
  void OnTelemetryToggleChanged(bool isOn);

  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(DebugPanel, Component, level, maxSpeed, engineTorque, brakingTorque, grip, aiTelemetryToggle,
          ActiveDebugPanel, ChangeCar, ChangeCarLevel, ChangeQualityLevel, ToggleAITelemetry)
};

// Writes down how fast a car drives through it.
class SpeedMeasureTest : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(SpeedMeasureTest, Component)
};

// Which race a tester wants to begin with. So far no code reads it.
class QuickRaceTest : public Component {
 public:
  bool enableQuickStart = false;
  int zone = 0;
  MissionMarkerType missionMarkerType{};
  int missionIndex = 0, overrideLaps = 3;
  std::vector<int> overrideNpcCarIds;
  bool showDebugLog = true, hasStarted = false;
  MEMBERS(QuickRaceTest, Component, enableQuickStart, zone, missionMarkerType, missionIndex, overrideLaps,
          overrideNpcCarIds, showDebugLog)
};
