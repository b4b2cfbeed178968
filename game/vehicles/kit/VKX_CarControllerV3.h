#pragma once
#include "engine/physics/Physics.h"
#include "game/vehicles/kit/VKX_Settings.h"

class VKX_WheelCollider;
namespace engine {
class ParticleSystem;
}
namespace Skins {
struct SkinInfo;
}

enum class WheelType { FWD, RWD, AWD, BIASED };
enum class IndicatorsOn { Off, Right, Left, All };
enum class SteeringWheelRotateAround { XAxis, YAxis, ZAxis };
enum class LiveRaceStatus { None, Searching, Matched, InRace, Won, Lost };

// Makes one car drivable: turns the driver's inputs into engine speed, gears and clutch, which the wheels use at each
// fixed step, and helps him a little. The inputs come from the on-screen controls, from a computer driver or from the
// network.
//   CarDrivetrain.cpp: engine, gearbox, clutch   CarHelpers.cpp: steering, traction, drift, attitude in the air
//   CarOperations.cpp: stop, teleport, nitro     CarCollisions.cpp: hits and dents
//   CarKeys.cpp: the keyboard                    CarEffects.cpp: flames, indicators
class VKX_CarControllerV3 : public Component {
 public:
  static constexpr int order = -10;  // before its wheels

  // Identity
  std::string carName;
  int carId = -1;
  Ref<RigidBody> rigid;
  bool isSleeping = false;
  bool externalController = false;  // somebody else writes the inputs
  Ref<SceneObject> FrontLeftWheelTransform, FrontRightWheelTransform, RearLeftWheelTransform, RearRightWheelTransform;
  Ref<VKX_WheelCollider> FrontLeftWheelCollider, FrontRightWheelCollider, RearLeftWheelCollider, RearRightWheelCollider;
  std::vector<Ref<VKX_WheelCollider>> allWheelColliders;
  std::vector<Ref<SceneObject>> ExtraRearWheelsTransform;  // of trucks
  std::vector<Ref<VKX_WheelCollider>> ExtraRearWheelsCollider;
  bool applyEngineTorqueToExtraRearWheelColliders = true;
  Ref<SceneObject> SteeringWheel;  // in the cabin
  SteeringWheelRotateAround steeringWheelRotateAround = SteeringWheelRotateAround::ZAxis;
  float steeringWheelAngleMultiplier = 3;
  quat orgSteeringWheelRot{1, 0, 0, 0};
  Ref<SceneObject> COM;

  // Drivetrain
  WheelType _wheelTypeChoise = WheelType::RWD;
  float biasedWheelTorque = 100;  // percent of it on the rear axle
  float engineTorque = 2000, brakeTorque = 2000;
  float minEngineRPM = 1000, maxEngineRPM = 7000, engineInertia = 1.2f;
  bool useRevLimiter = true, useClutchMarginAtFirstGear = true, useExhaustFlame = true;
  std::vector<float> targetSpeedForGear, maxSpeedForGear;  // km/h
  bool autoGenerateGearCurves = true, autoGenerateTargetSpeedsForChangingGear = true;
  int currentGear = 0, totalGears = 6;
  double lastGearChangeTime = 0;
  static constexpr float GearChangeCooldown = 0.15f;
  float gearShiftingDelay = 0.1f, originalGearShiftingDelay = 0.1f;
  float gearShiftingThreshold = 0.9f, orgGearShiftingThreshold = -1;
  float clutchInertia = 0.25f;
  bool changingGear = false, NGear = false;
  int direction = 1;   // 1 forward, −1 reverse, 0 neutral
  float launched = 0;  // how long the throttle has been held, 0 to 1
  bool canGoReverseNow = false, semiAutomaticGear = false;

  // Speed and steering
  float speed = 0, maxspeed = 220, orgMaxSpeed = -1;  // km/h
  float steerAngle = 40, orgSteerAngle = 40, highspeedsteerAngle = 15, highspeedsteerAngleAtspeed = 100;
  float antiRollFrontHorizontal = 5000, antiRollRearHorizontal = 5000, antiRollVertical = 0;

  // Inputs, 0 to 1; steering −1 to 1
  float gasInput = 0, brakeInput = 0, steerInput = 0, clutchInput = 0, handbrakeInput = 0, boostInput = 1,
        idleInput = 0, fuelInput = 0;
  bool cutGas = false, useBoost = false, permanentGas = false;
  float rawEngineRPM = 0, engineRPM = 0;

  // Helpers
  bool ABS = true, TCS = true, ESP = true, steeringHelper = true, tractionHelper = true;
  float ABSThreshold = 0.35f, TCSThreshold = 0.3f, TCSStrength = 0.5f, ESPThreshold = 0.5f, ESPStrength = 0.25f;
  float steerHelperLinearVelStrength = 0.5f, steerHelperAngularVelStrength = 1, tractionHelperStrength = 0.25f;
  bool ABSAct = false, TCSAct = false, ESPAct = false, underSteering = false, overSteering = false;
  float velocityAngle = 0, angle = 0, angularVelo = 0, oldRotation = 0;
  bool driftingNow = false, applyCounterSteering = false;
  float driftAngle = 0, counterSteeringFactor = 0.5f, frontSlip = 0, rearSlip = 0;
  float grip = 0;  // of all tyres, as the friction curves count it; 0: what the kit's behaviour gives
  float turboBoost = 0;
  static constexpr float emptyTank = 5;  // percent of nitro
  float NoS = 100, NoSConsumption = 25, NoSRegenerateTime = 10;
  bool useNOS = false, unlimitedNos = false, nosEnabled = false, useTurbo = false;
  float nosUsed = 0;

  // Fuel and heat
  bool useFuelConsumption = false, useEngineHeat = false;
  float fuelTankCapacity = 60, fuelTank = 60, fuelConsumptionRate = 0.1f;
  float engineHeat = 15, engineCoolingWaterThreshold = 60, engineHeatRate = 1, engineCoolRate = 1;

  // Lamps
  bool lowBeamHeadLightsOn = false, highBeamHeadLightsOn = false;
  IndicatorsOn indicatorsOn = IndicatorsOn::Off;
  float indicatorTimer = 0;

  // Hits
  bool useDamage = true, useHealth = false, isGarageCar = false;
  float health = 100, maxHealth = 100;
  uint32_t damageFilter = ~0u;  // layers that hurt it
  float randomizeVertices = 1, damageRadius = 0.5f, maximumDamage = 0.5f, minimumCollisionForce = 10,
        damageMultiplier = 1;
  float airborneRollRotationCorrection = 3000, airbornePitchRotationCorrection = 3000,
        airborneIdealLandingPositionAngleBackwardsRadians = 0.05f;

  // Statistics
  float distanceTravelled = 0, lastUpdateDistance = 0, timeSinceDistanceUpdate = 0, timePlayed = 0;
  vec3 previousLocation{0, -1, 0};  // (0, −1, 0): not set
  bool teleportedThisUpdate = false;
  float resetTime = 0, forceResetTime = 0;
  bool canControl = true, couldControl = false, engineRunning = false, _isLocked = false, _hasInitialized = false;
  LiveRaceStatus liveRaceStatus = LiveRaceStatus::None;
  int liveRaceTrackId = 0;

  static Event<VKX_CarControllerV3*> OnVKXPlayerSpawned, OnVKXPlayerDestroyed;
  static Event<VKX_CarControllerV3*, const Collision&> OnVKXPlayerCollision;

  // What the driver gets after gears, limiter and fuel have had their say.
  float _gasInput();
  float _brakeInput() const;
  float _boostInput();
  float _fuelInput();
  float _counterSteerInput() const { return applyCounterSteering ? driftAngle * counterSteeringFactor : 0; }
  float _steerInput() const { return steerInput + _counterSteerInput(); }
  void SetTorqueCurves();                      // once the top speed has changed; each step does it, too
  float TorqueFactor(float wheelSpeed) const;  // of the current gear at a wheel speed in km/h
  bool isCarAirborne() const { return _isCarAirborne; }

  void GearShiftUp();
  void GearShiftDown();
  void KillOrStartEngine();
  void StartEngine(bool atOnce = false);  // it takes a second
  void KillEngine();
  void SetEngine(bool on);
  void UseBoost(bool oneTimeCharge) { UseNOS(oneTimeCharge); }
  void UseNOS(bool oneTimeCharge);
  void SetRaceStatus(LiveRaceStatus status) { liveRaceStatus = status; }
  void ToggleLocked(bool locked) { _isLocked = locked; }
  void SetCanControl(bool can);
  void StopCar();
  void StopCarSlowly();
  void ResetCar(vec3 position, quat rotation);
  void ForceResetUserCar() { ForceResetCar(); }
  bool IsPlayer() const;
  void OnRaceFinish();
  float GetMPHSpeed() const { return speed * 0.6213709712f; }
  void EnableNosOnVehicle();
  void ResetVKXArcadeSettings(bool reset);
  void UpdateCarAppearance(bool isPlayer);  // its engine sound, and the skin that the player has chosen
  void SetSkin(const Skins::SkinInfo& skin);
  void SetupForOnlineRace() { NotBuilt("VKX_PhotonManager::IsRaceClaimedBy"); }
  void SetupCarOnlineRaceNetworkDetails() { NotBuilt("VKX_PhotonNetwork::networkCarId"); }
  void CarAirborne(bool airborne);  // by every wheel, in each fixed step
  float LocalForwardVelocity() const;

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override { UpdateCarAppearance(IsPlayer()); }
  void OnDestroy() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  void OnTriggerEnter(Collider& other) override;

  MEMBERS(VKX_CarControllerV3, Component, carName, FrontLeftWheelTransform, FrontRightWheelTransform,
          RearLeftWheelTransform, RearRightWheelTransform, FrontLeftWheelCollider, FrontRightWheelCollider,
          RearLeftWheelCollider, RearRightWheelCollider, ExtraRearWheelsTransform, ExtraRearWheelsCollider,
          applyEngineTorqueToExtraRearWheelColliders, SteeringWheel, steeringWheelRotateAround,
          steeringWheelAngleMultiplier, COM, _wheelTypeChoise, biasedWheelTorque, engineTorque, brakeTorque,
          minEngineRPM, maxEngineRPM, engineInertia, totalGears, gearShiftingDelay, gearShiftingThreshold,
          clutchInertia, semiAutomaticGear, maxspeed, steerAngle, highspeedsteerAngle, highspeedsteerAngleAtspeed,
          antiRollFrontHorizontal, antiRollRearHorizontal, antiRollVertical, ABS, TCS, ESP, steeringHelper,
          tractionHelper, ABSThreshold, TCSThreshold, TCSStrength, ESPThreshold, ESPStrength,
          steerHelperLinearVelStrength, steerHelperAngularVelStrength, tractionHelperStrength, applyCounterSteering,
          counterSteeringFactor, NoSConsumption, useTurbo, useFuelConsumption, useEngineHeat, useDamage, useHealth,
          airborneRollRotationCorrection, airbornePitchRotationCorrection,
          airborneIdealLandingPositionAngleBackwardsRadians)

 private:
  void ApplyBehavior();
  void Engine();
  void Gearbox();
  void Clutch();
  Routine ChangeGear(int gear);
  void AntiRollBars();
  void DriftVariables();
  void Consumption();
  void SteerHelper();
  void TractionHelper();
  void StabilityCheck();
  void ReadOwnInputs();
  void ReadKeys();
  void TurnSteeringWheel();
  void ShowFlamesAndIndicators();
  void Glow(std::vector<Ref<ParticleSystem>>& lights, bool on, const char* look, std::initializer_list<vec3> places);
  void ResetWhenFlipped();
  void Odometer();
  void ForceResetCar();
  Routine Burn(bool oneTimeCharge);
  Routine SettleAfterSpawn();
  bool IsHurtBy(const Collider& other) const;
  void Sparkle(const Contact& contact);
  void DeformMesh(const Collision& collision, vec3 impact, float cosine);

  bool burning = false, _isCarAirborne = false;
  float steeringYaw = 0, velocityYaw = 0;            // of the steering helper, degrees
  std::vector<std::vector<vec2>> engineTorqueCurve;  // wheel speed, torque factor
  struct Dented;
  std::vector<std::shared_ptr<Dented>> dented;
  Ref<ParticleSystem> sparks;
  std::vector<Ref<ParticleSystem>> flames, rightIndicators, leftIndicators;
};
