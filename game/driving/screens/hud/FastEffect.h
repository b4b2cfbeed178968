#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/shared/core/EventManager.h"

// Creates a sense of speed: speed lines, lens distortion, darker edges, and a wider field of view during nitro. Belongs
// on the object with the particles of the speed lines, below the driving camera.
class FastEffect : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<VKX_CarControllerV3> currentCar;
  Ref<VKX_Camera> carCamera;
  Ref<VKX_CameraConfig> cameraConfig;
  Ref<ParticleSystem> speedLines;
  Ref<ParticleSystem> roadAir;  // particles that the wind carries along the road, from a medium speed on
  bool adjustCamera = true;     // also moves the camera
  // The camera's values without this effect
  float initialCamDistance = 6;  // metres
  float initialCamHeight = 2;    // metres
  float initialMinFov = 56;      // degrees
  float initialMaxFov = 70;      // degrees
  bool capturedCameraDefaults = false;
  // How strongly the camera falls back at speed, and how strongly it comes closer and rises in bends.
  float percentageMaxSpeedMultiplier = 2, steeringInputDistanceMultiplier = 0.5f, steeringInputHeightMultiplier = 0.5f;
  float camDistanceClampMin = -0.35f, camDistanceClampMax = 1.5f;  // limits of coming closer and falling back
  float lerpSpeed = 4.5f;                                          // how quickly it moves; greater = faster
  float speedScale = 0;                                            // how strong the speed lines are, from 0 to 1
  float smoothedSpeedKmh = 0, smoothedBoost = 0, targetCamDistance = 0, targetCamHeight = 0;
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
  void ShowLines(float topSpeed);
  void ShowRoadAir();
  void MoveCamera(float speedFraction, float dt);  // `speedFraction`: 0 at `lensStartSpeed`, 1 at the top speed
  vec2 lineSpeed{60, 75};                          // slowest and fastest speed line in m/s, without nitro
  Colour lineColour;
};
