#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_Skidmarks.h"

// Applies the car controller's torque, braking and steering to one wheel, sets its grip for the ground below it, and
// shows the wheel where its suspension holds it.
class VKX_WheelCollider : public Component {
 public:
  static constexpr int order = -9;
  // Computer drivers update slip and skid marks only in every third step.
  static constexpr int SkipFramesForEffects = 2;

  Ref<VKX_CarControllerV3> carController;
  Ref<SceneObject> wheelModel;
  float wheelRotation = 0, camber = 0;  // degrees
  float wheelRPMToSpeed = 0;            // ground speed, but about 9 % less than km/h: see OnFixedUpdate
  float startSlipValue = 0.3f;          // slip above which traction control steps in and the tyre leaves skid marks
  float wheelSlipAmountForward = 0, wheelSlipAmountSideways = 0;
  float totalSlip = 0;  // the sum of both, smoothed
  FrictionCurve forwardFrictionCurve, sidewaysFrictionCurve;
  FrictionCurve originalForwardFrictionCurve, originalSidewaysFrictionCurve;  // used if `useOriginalBehavior` is set
  bool useOriginalBehavior = false;
  float tractionHelpedSidewaysStiffness = 1, forwardStiffness = 1.4f, sidewaysStiffness = 1;
  float compression = 0;   // of the suspension as it is shown, 0 to 1
  float tailOut = 0;       // seconds that the tail has been out; always 0 on front wheels
  bool wheelspin = false;  // while the car pulls away on full throttle
  Ref<VKX_Skidmarks> skidmarks;
  int lastSkidmark = -1;

  WheelCollider& wheelCollider() const;
  const WheelHit& GroundHit() const { return wheelCollider().GroundHit(); }
  void ApplyMotorTorque(float torque);
  void ApplySteering();
  void ApplyBrakeTorque(float brake);
  void ResetFrictionCurves(bool useOriginal);  // to those of the template, or otherwise of the handling preset
  void UpdateFrictionCurves(const FrictionCurve& forward, const FrictionCurve& sideways);
  void StopSkidSound();  // also stops the other effects of a slide
  void ShowSmoke(bool shown) { ShowPart(smoke, shown); }
  void Dust();  // a cloud that moves along with the car for a moment

  void OnStart() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;

  MEMBERS(VKX_WheelCollider, Component, wheelModel, camber, startSlipValue, forwardStiffness, sidewaysStiffness)

 private:
  void Brakes();
  void Frictions();
  void Effects();
  void DetectSlide();
  void UpdateSmoke();
  void UpdateSparks(float fraction);
  void WheelAlign();
  float DriveFraction() const;  // fraction of `engineTorque` that this wheel gets

  mutable Ref<WheelCollider> _wheelCollider;
  float originalForceAppPointDistance = 0;
  int _frameSkipCounter = 0;
  bool _isAICar = false;
  bool isFront = false;
  bool isLeft = false;
  bool isOnExtraAxle = false;  // on an additional axle of a truck
  Ref<ParticleSystem> smoke, sparks;
  float smokeDensity = 0;  // 0 to 1
  Ref<Collider> groundCollider;
  const GroundMaterialFrictions* surface = nullptr;
};
