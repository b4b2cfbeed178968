#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"
#include "game/tester/BatteryHistory.h"

enum class MissionMarkerType;

// Not used so far: components for test scenes.

// Shows how much battery the game uses. Hidden on devices without a battery.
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

// Shows the level, top speed and torques of the current car, and toggles the telemetry of the rivals.
class DebugPanel : public Component {
 public:
  Ref<Text> level, maxSpeed, engineTorque, brakingTorque, grip;
  Ref<Toggle> aiTelemetryToggle;
  int carLevel = 0;  // the level shown; ChangeCar() and ChangeCarLevel() change nothing else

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

// A trigger that logs how fast a car drives through it.
class SpeedMeasureTest : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(SpeedMeasureTest, Component)
};

// The race that a tester wants to start with. Nothing reads it so far.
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
