#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_Skidmarks.h"

// Applies to one wheel what the car controller wants: torque, brakes, steering and grip of the ground below it, and
// shows the wheel where its spring holds it.
class VKX_WheelCollider : public Component {
 public:
  static constexpr int order = -9;
  static constexpr int SkipFramesForEffects = 2;  // slip and marks of computer drivers: in every third step only

  Ref<VKX_CarControllerV3> carController;
  Ref<SceneObject> wheelModel;
  float wheelRotation = 0, camber = 0;  // degrees: turned so far, leaning
  float wheelRPMToSpeed = 0;            // over the ground; some 9 % less than km/h, see OnFixedUpdate
  float startSlipValue = 0.3f;          // above this traction control acts and marks stay on the road
  float wheelSlipAmountForward = 0, wheelSlipAmountSideways = 0, totalSlip = 0;
  FrictionCurve forwardFrictionCurve, sidewaysFrictionCurve;
  bool useOriginalBehavior = false;
  float tractionHelpedSidewaysStiffness = 1, forwardStiffness = 1.4f, sidewaysStiffness = 1;
  float compression = 0;  // of the spring as it is shown, 0 to 1
  float slides = 0;       // seconds that the tail has been out; of the rear wheels
  bool spins = false;     // as the car pulls away on full gas
  Ref<VKX_Skidmarks> skidmarks;
  int lastSkidmark = -1;

  WheelCollider& wheelCollider() const;
  const WheelHit& GroundHit() const { return wheelCollider().GroundHit(); }
  void ApplyMotorTorque(float torque);
  void ApplySteering();
  void ApplyBrakeTorque(float brake);
  void ResetFrictionCurves(bool useOriginal);
  void UpdateFrictionCurves(const FrictionCurve& forward, const FrictionCurve& sideways);
  void StopSkidSound();  // and whatever else a slide lets be seen
  void ShowSmoke(bool shown) { ShowPart(smoke, shown); }
  void Dust();  // a cloud that flies along for a moment

  void OnStart() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;

  MEMBERS(VKX_WheelCollider, Component, wheelModel, camber, startSlipValue, forwardStiffness, sidewaysStiffness)

 private:
  void Brakes();
  void Frictions();
  void Effects();
  void Slide();
  void ShowSmoke();
  void ShowSparks(float share);
  void WheelAlign();
  float DriveShare() const;  // of the engine's torque

  mutable Ref<WheelCollider> _wheelCollider;
  FrictionCurve originalForwardFrictionCurve, originalSidewaysFrictionCurve;
  float originalForceAppPointDistance = 0;
  int _frameSkipCounter = 0;
  bool _isAICar = false;
  bool front = false, left = false, extra = false;  // extra: of a truck's further axles
  Ref<ParticleSystem> smoke, sparks;
  float thick = 0;  // 0 to 1, of the smoke
  Ref<Collider> standsOn;
  const GroundMaterialFrictions* onGround = nullptr;
};
