#pragma once
#include "engine/draw/TrailRenderer.h"
#include "game/driving/missions/rivals/SlipstreamVFX.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The player's slipstream: close behind another car his own gets a higher top speed, which grows while he stays there.
// Rivals have a rule of their own. Lengths are metres, speeds km/h, times seconds.
class SlipstreamController : public Component {
 public:
  float maxDistance = 75, minDistance = 2;
  float coneAngle = 45;         // degrees from straight ahead
  float minTargetSpeed = 5;     // of the car ahead
  float maxSpeedBonus = 1.75f;  // times his top speed, at full strength
  float buildUpTime = 1, decayTime = 0.8f;
  Ref<SceneObject> slipstreamVFXPrefab;  // none: the usual lines

  // Light that the brake lamps of the car ahead draw behind them
  bool enableTargetTrail = true;
  Colour trailColor{1, 1, 1, 0.6f};
  float trailWidth = 1, trailTime = 0.75f, trailFadeSpeed = 3;

  bool enableDebugLogs = false;
  // For whoever looks at it in a debugger; nothing else reads them.
  std::string targetName = "None", debugStatus = "Not initialized";
  int targetCount = 0;
  std::vector<std::string> allTargetNames;

  float currentStrength = 0, currentBonus = 1;
  float baseMaxSpeed = -1;  // of his car; −1: not known yet
  Event<float> OnSlipstreamStrengthChanged;
  Event<Transform*> OnSlipstreamTargetChanged;  // none: he left it

  static bool IsSlipstreamVFXEnabled();
  void Initialize(VKX_CarControllerV3* car);
  void SetTargets(const std::vector<Ref<VKX_CarControllerV3>>& cars);    // of the race; his own may be among them
  float GetSlipstreamStrengthBehind(const VKX_CarControllerV3& target);  // 0 to 1
  float CurrentBonus() const { return currentBonus; }
  float CurrentStrength() const { return currentStrength; }
  bool IsInSlipstream() const { return currentStrength > 0.1f; }
  VKX_CarControllerV3* CurrentTarget() const { return target.Get(); }  // none outside of a slipstream

  void OnLateUpdate() override;
  void OnDisable() override;
  void OnDestroy() override { RemoveTrails(); }
  MEMBERS(SlipstreamController, Component, maxDistance, minDistance, coneAngle, minTargetSpeed, maxSpeedBonus,
          buildUpTime, decayTime, slipstreamVFXPrefab, enableTargetTrail, trailColor, trailWidth, trailTime,
          trailFadeSpeed, enableDebugLogs)

 private:
  void FindVFX();
  void UpdateSlipstream();
  void ApplySpeedBonus();
  void KeepGears(bool kept);
  void ShowTrails();
  void CreateTrails(VKX_CarControllerV3& ahead);
  void AddTrail(SceneObject* lamp);
  void RemoveTrails();
  template <class... Args>
  void DebugLog(fmt::format_string<Args...> text, Args&&... args) const {
    if (enableDebugLogs) Log(text, std::forward<Args>(args)...);
  }

  // Logs at most once a second. Returns 0, the strength behind a car that gives no slipstream.
  template <class... Args>
  float Explain(fmt::format_string<Args...> text, Args&&... args) {
    if (!enableDebugLogs || Time::now - lastDebugLogTime <= 1) return 0;
    Log(text, std::forward<Args>(args)...);
    lastDebugLogTime = Time::now;
    return 0;
  }

  Ref<VKX_CarControllerV3> carController, target, lastTarget, currentTrailTarget;
  std::vector<Ref<VKX_CarControllerV3>> cachedTargetCars;
  bool isInitialized = false;
  std::string checkingStatus;
  double lastDebugLogTime = -1;
  Ref<SlipstreamVFX> vfx;
  std::vector<Ref<TrailRenderer>> targetTrails;
  float currentTrailAlpha = 0;
};
