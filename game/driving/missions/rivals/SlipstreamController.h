#pragma once
#include "engine/draw/TrailRenderer.h"
#include "game/driving/missions/rivals/SlipstreamVFX.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// The player's slipstream. Behind another car the player's car gets a higher top speed, which builds up over time.
// Rivals have their own rules, in RaceLanes.cpp. Distances are metres, speeds km/h, times seconds.
class SlipstreamController : public Component {
 public:
  float maxDistance = 75, minDistance = 2;
  float coneAngle = 45;         // degrees from straight ahead
  float minTargetSpeed = 5;     // of the car ahead
  float maxSpeedBonus = 1.75f;  // factor on the top speed, at full strength
  float buildUpTime = 1, decayTime = 0.8f;
  Ref<SceneObject> slipstreamVFXPrefab;  // if null, the default lines are used

  // Light trails behind the brake lights of the car ahead
  bool enableTargetTrail = true;
  Colour trailColor{1, 1, 1, 0.6f};
  float trailWidth = 1, trailTime = 0.75f, trailFadeSpeed = 3;

  bool enableDebugLogs = false;
  // Only for debugging
  std::string targetName = "None", debugStatus = "Not initialized";
  int targetCount = 0;
  std::vector<std::string> allTargetNames;

  float currentStrength = 0, currentBonus = 1;
  float baseMaxSpeed = -1;  // km/h; −1 until it is known
  Event<float> OnSlipstreamStrengthChanged;
  Event<Transform*> OnSlipstreamTargetChanged;  // null when the player leaves the slipstream

  static bool IsSlipstreamVFXEnabled();
  void Initialize(VKX_CarControllerV3* car);
  // `cars`: all cars in the race; the player's own may be among them.
  void SetTargets(const std::vector<Ref<VKX_CarControllerV3>>& cars);
  float GetSlipstreamStrengthBehind(const VKX_CarControllerV3& ahead);  // 0 to 1
  float CurrentBonus() const { return currentBonus; }
  float CurrentStrength() const { return currentStrength; }
  bool IsInSlipstream() const { return currentStrength > 0.1f; }
  VKX_CarControllerV3* CurrentTarget() const { return target.Get(); }  // null outside a slipstream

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

  // Logs at most once a second. Always returns 0, the strength behind a car that gives no slipstream.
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
