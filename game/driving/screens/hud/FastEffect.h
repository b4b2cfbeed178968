#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/shared/core/EventManager.h"

// Makes speed felt: lines of air, a bent lens and darker edges, a wider view under nitro. Sits with the particles of
// the lines below the driving camera.
class FastEffect : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<VKX_CarControllerV3> currentCar;
  Ref<VKX_Camera> carCamera;
  Ref<VKX_CameraConfig> cameraConfig;
  Ref<ParticleSystem> speedLines;
  Ref<ParticleSystem> roadAir;  // from town speed on: what the wind carries along the road
  bool adjustCamera = true;     // also moves the camera
  float initialCamDistance = 6, initialCamHeight = 2, initialMinFov = 56, initialMaxFov = 70;
  bool capturedCameraDefaults = false;
  float percentageMaxSpeedMultiplier = 2, steeringInputDistanceMultiplier = 0.5f, steeringInputHeightMultiplier = 0.5f;
  float camDistanceClampMin = -0.35f, camDistanceClampMax = 1.5f, lerpSpeed = 4.5f;
  float speedScale = 0, smoothedSpeedKmh = 0, smoothedBoost = 0, targetCamDistance = 0, targetCamHeight = 0;
  double nextRebindAttemptTime = 0;

  void BindActiveCarAndCamera();
  void ResetEffectsToIdle();
  void RestoreCameraDefaults();
  void OnEventHappend(Tandrel::EventType eventType) override;

  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override { ResetEffectsToIdle(); }
  void OnDestroy() override { RestoreCameraDefaults(); }
  MEMBERS(FastEffect, Component, roadAir, adjustCamera, percentageMaxSpeedMultiplier, steeringInputDistanceMultiplier,
          steeringInputHeightMultiplier, camDistanceClampMin, camDistanceClampMax, lerpSpeed)

 private:
  void ShowLens(float intensity) const;
  void ShowLines(float top);
  void ShowRoadAir();
  void MoveCamera(float share, float dt);  // of the top speed
  vec2 calmAir{60, 75};                    // m/s, without nitro
  Colour calmColour;
};
