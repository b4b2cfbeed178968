#pragma once
#include "engine/physics/Physics.h"
#include "game/driving/vehicles/kit/CarDrifts.h"
#include "game/driving/vehicles/kit/CarGlances.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"

class ExhaustFire;
class VKX_PhotonNetwork;
class VKX_WheelCollider;
class WayPointTracker;
namespace engine {
class ParticleSystem;
}
namespace Skins {
struct SkinInfo;
}

// The values of WheelType, IndicatorsOn and LiveRaceStatus are sent to other players.
enum class WheelType { FWD, RWD, AWD, BIASED };
enum class IndicatorsOn { Off, Right, Left, All };
enum class SteeringWheelRotateAround { XAxis, YAxis, ZAxis };
enum class LiveRaceStatus { None, Searching, Matched, InRace, Won, Lost };

// Makes one car drivable: turns the driver's inputs into engine speed, gears and clutch, which the wheels use in each
// fixed step, and applies the driving aids. The inputs come from the player's controls, from a computer driver or from
// the network.
//   CarDrivetrain.cpp: engine, gearbox, clutch   CarHelpers.cpp: steering, traction, attitude in the air
//   CarOperations.cpp: stop, teleport, nitro     CarCollisions.cpp: hits and dents
//   CarKeys.cpp: the keyboard                    CarReturn.cpp: back onto the road
//   CarEffects.cpp: nitro flames, indicators     CarBehavior.cpp: handling presets
//   CarDrifts.h: drifts and extra pushes         CarGlances.h: sliding past obstacles
//   liverace/LiveRaceSetup.cpp: what other players need to know about the car before a live race
// Fields are grouped by the code that writes them. Unless stated otherwise, speeds are in km/h, angles in degrees,
// torques in newton metres and times in seconds, and fractions run from 0 to 1.
class VKX_CarControllerV3 : public Component {
 public:
  static constexpr int order = -10;  // before its wheels

  // Of these fields, the car's template sets those that MEMBERS lists.
  std::string carName;
  Ref<SceneObject> FrontLeftWheelTransform, FrontRightWheelTransform, RearLeftWheelTransform, RearRightWheelTransform;
  Ref<VKX_WheelCollider> FrontLeftWheelCollider, FrontRightWheelCollider, RearLeftWheelCollider, RearRightWheelCollider;
  std::vector<Ref<SceneObject>> ExtraRearWheelsTransform;  // trucks only
  std::vector<Ref<VKX_WheelCollider>> ExtraRearWheelsCollider;
  bool applyEngineTorqueToExtraRearWheelColliders = true;
  Ref<SceneObject> SteeringWheel;  // in the cabin
  SteeringWheelRotateAround steeringWheelRotateAround = SteeringWheelRotateAround::ZAxis;
  float steeringWheelAngleMultiplier = 3;  // its angle per degree of the front wheels
  Ref<SceneObject> COM;                    // marks the centre of mass

  WheelType _wheelTypeChoise = WheelType::RWD;  // the driven wheels
  float biasedWheelTorque = 100;                // percent of the torque that goes to the rear axle
  float minEngineRPM = 1000, maxEngineRPM = 7000;
  float engineInertia = 1.2f;  // hundreds of rpm by which the engine speed can change per fixed step
  int totalGears = 6;
  float gearShiftingDelay = 0.1f;
  float gearShiftingThreshold = 0.9f;  // `targetSpeedForGear` as a fraction of the gear's nominal top speed
  float clutchInertia = 0.25f;         // how far the clutch stays open when pulling away on full throttle
  bool semiAutomaticGear = false;      // never shifts into reverse by itself
  bool useRevLimiter = true, useClutchMarginAtFirstGear = true, useExhaustFlame = true;
  bool autoGenerateGearCurves = true, autoGenerateTargetSpeedsForChangingGear = true;
  std::vector<float> targetSpeedForGear;  // Gearbox() shifts up a little below these speeds
  float orgSteerAngle = 40;               // full lock at low speed: the `steerAngle` that content sets

  float highspeedsteerAngle = 15;          // full lock at high speed
  float highspeedsteerAngleAtspeed = 100;  // speed from which `highspeedsteerAngle` applies
  float antiRollFrontHorizontal = 5000, antiRollRearHorizontal = 5000, antiRollVertical = 0;  // newtons
  // Wheel slip at which each driving aid steps in. Traction control uses the wheels' startSlipValue, not TCSThreshold.
  float ABSThreshold = 0.35f, TCSThreshold = 0.3f, ESPThreshold = 0.5f;
  float TCSStrength = 0.5f, ESPStrength = 0.25f;
  float steerHelperLinearVelStrength = 0.5f;  // how closely the direction of travel follows the nose
  float steerHelperAngularVelStrength = 1;    // how closely the nose follows the front wheels
  float tractionHelperStrength = 0.25f;       // how much grip the front wheels lose when they countersteer
  bool applyCounterSteering = false;
  float counterSteeringFactor = 0.5f;

  float NoSConsumption = 25;  // percent of the tank per second
  bool useFuelConsumption = false, useEngineHeat = false;
  float fuelTankCapacity = 60;             // litres
  float fuelConsumptionRate = 0.1f;        // litres per second at 10,000 rpm
  float engineCoolingWaterThreshold = 60;  // degrees Celsius from which the engine is cooled fully
  float engineHeatRate = 1;                // degrees per second at 10,000 rpm
  float engineCoolRate = 1;                // degrees per second; a tenth of it applies at any temperature

  bool useDamage = true, useHealth = false;
  float maxHealth = 100;
  uint32_t damageFilter = ~0u;       // layers that can damage the car
  float minimumCollisionForce = 10;  // m/s; softer hits do no damage
  float damageRadius = 0.5f;         // metres around a hit
  float maximumDamage = 0.5f;        // metres: depth of the deepest dent
  // Metres. Only levels of detail that are shown up to here get dents and the glow of nitro flames; see `bodySeen`.
  static constexpr float maxDetailDistance = 40;
  float damageMultiplier = 1, randomizeVertices = 1;
  float airborneRollRotationCorrection = 3000, airbornePitchRotationCorrection = 3000;
  float airborneIdealLandingPositionAngleBackwardsRadians = 0.05f;

  // Set by CarManager when the car spawns, and by the race while it runs
  int carId = -1;  // in the catalogue
  bool isGarageCar = false;
  bool externalController = false;  // a computer driver or the network writes the inputs
  // Above this speed the wheels get no torque. Changes during a race don't last: SlipstreamController sets it in each
  // frame for the player's car, and RaceSpeed.cpp for rivals.
  float maxspeed = 220;
  float engineTorque = 2000, brakeTorque = 2000;  // per wheel
  float pushFactor = 1;                           // multiplies StartPush(), BendPush() and the kick after a drift
  float grip = 0;                                 // peak of the tyres' friction curves; 0: as in the template
  bool ABS = true, TCS = true, ESP = true, steeringHelper = true, tractionHelper = true;
  bool nosEnabled = false;    // the car has nitro
  bool useNOS = false;        // nitro can be used now
  bool unlimitedNos = false;  // nitro doesn't have to be paid for
  bool nosPaidFor = false;    // one burn has been bought during this race
  bool useTurbo = false;
  bool permanentGas = false;
  LiveRaceStatus liveRaceStatus = LiveRaceStatus::None;
  int liveRaceTrackId = -1;  // −1 = none
  // Whether this player drives the car; empty if no other player sees it. VKX_PhotonNetwork sets this and `ownersSkin`.
  std::optional<bool> isMine;
  std::string ownersSkin;  // guid, if the car belongs to another player

  // Inputs, written by the driver
  float gasInput = 0, brakeInput = 0, handbrakeInput = 0;
  float steerInput = 0;   // −1 to 1
  bool useBoost = false;  // asks for nitro
  bool NGear = false;     // neutral is being held
  bool lowBeamHeadLightsOn = false, highBeamHeadLightsOn = false;
  IndicatorsOn indicatorsOn = IndicatorsOn::Off;

  // State of the car
  Ref<RigidBody> rigid;
  std::vector<Ref<VKX_WheelCollider>> allWheelColliders;
  float speed = 0;
  float steerAngle = 40;  // full lock at the current speed
  bool isSleeping = false;
  bool canControl = true, engineRunning = false;

  float engineRPM = 0;
  int currentGear = 0;  // 0 is first gear
  int direction = 1;    // 1 forward, −1 reverse, 0 neutral
  bool changingGear = false;
  float clutchInput = 0;  // 1 is fully open
  float launched = 0;     // rises to 1 while the throttle is open, otherwise falls to 0; see `clutchOpenBelow`
  float fuelInput = 0;    // 1 while the engine runs
  static constexpr float maxTurboBoost = 30;
  float turboBoost = 0;                 // up to maxTurboBoost
  static constexpr float emptyNoS = 5;  // percent of nitro at which a burn ends
  float NoS = 100;                      // percent of nitro in the tank
  float boostInput = 1;                 // torque factor of the nitro; 1 without it
  float fuelTank = 60;                  // litres
  float engineHeat = 15;                // degrees Celsius

  bool ABSAct = false, TCSAct = false, ESPAct = false, underSteering = false, overSteering = false;
  float frontSlip = 0, rearSlip = 0;  // sideways slip of each axle: the sum of its two wheels
  bool driftingNow = false;           // a rear tyre is sliding sideways; not used so far
  float corneringGrip = 1;            // factor on the sideways grip of the tyres
  float driftAngle = 0;               // not an angle: the sideways slip of a rear tyre, times 0.75
  float health = 100;

  float distanceTravelled = 0;        // metres in this race
  float timePlayed = 0;               // seconds of real time in this race
  float nosUsed = 0;                  // always 0 so far
  bool teleportedThisUpdate = false;  // so that the jump doesn't count as distance driven

  static Event<VKX_CarControllerV3*> OnVKXPlayerSpawned, OnVKXPlayerDestroyed;
  static Event<VKX_CarControllerV3*, const Collision&> OnVKXPlayerCollision;

  // The driver's inputs after gear changes, rev limiter and fuel have been applied
  float _gasInput();
  float _brakeInput() const;
  float _boostInput();
  float _fuelInput();                          // stops the engine if the tank is empty
  static constexpr float nitroTorque = 1.12f;  // boostInput while nitro burns
  static constexpr float nitroPush = 6;        // m/s² of extra acceleration with a full tank
  bool IsNitroBurning() const { return boostInput > 1.02f; }
  bool IsNitroPushing() const {  // StopCar() disables the component, but nitro burns on
    return Enabled() && IsNitroBurning() && gasInput >= 0.5f && direction == 1;
  }
  // Extra acceleration off the line and out of bends, see CarDrifts.
  static constexpr float startPushDuration = CarDrifts::startPushDuration;
  static float StartPush(float since) { return CarDrifts::StartPush(since); }
  static float BendPush(float since, float speed) { return CarDrifts::BendPush(since, speed); }
  bool IsLaunching() const { return drifts.IsLaunching(); }
  float _counterSteerInput() const { return applyCounterSteering ? driftAngle * counterSteeringFactor : 0; }
  float _steerInput() const { return steerInput + _counterSteerInput(); }
  void SetTorqueCurves();                      // adapts the gears to the top speed; called in each fixed step
  float TorqueFactor(float wheelSpeed) const;  // of the current gear at a wheel speed in km/h
  bool isCarAirborne() const { return _isCarAirborne; }

  void GearShiftUp();
  void GearShiftDown();
  void CloseClutch();
  void KillOrStartEngine();
  void StartEngine(bool atOnce = false);  // takes a second unless `atOnce`
  void KillEngine();
  void SetEngine(bool on);
  void UseBoost(bool oneTimeCharge) { UseNOS(oneTimeCharge); }
  void UseNOS(bool oneTimeCharge);  // burns nitro if `useBoost` is set; after a one-time charge, `useNOS` is cleared
  void SetRaceStatus(LiveRaceStatus status) { liveRaceStatus = status; }
  void ToggleLocked(bool locked) { _isLocked = locked; }  // a locked car can't move
  void SetCanControl(bool can);  // true also halts the car; to keep it moving, set `canControl` instead
  void ResumeAt(vec3 velocity);  // continues at this velocity after a halt
  void StopCar();                // at once, and disables this component; SetCanControl(true) enables it again
  void StopCarSlowly();          // doesn't stop the car by itself: also set `canControl` to false
  void ResetCar(vec3 position, quat rotation);   // halts it there; its driver then only has control in a live race
  void ForceResetUserCar() { ForceResetCar(); }  // puts a stuck car back onto the road
  bool IsPlayer() const;
  void OnRaceFinish();
  float GetMPHSpeed() const { return speed * 0.6213709712f; }
  void EnableNosOnVehicle();
  // True restores the tyres and gearbox of the template, false applies the SemiArcade preset.
  void ResetVKXArcadeSettings(bool reset);
  void UpdateCarAppearance(bool isPlayer);  // engine sound, and the skin that the owner has chosen
  void SetSkin(const Skins::SkinInfo& skin);
  // Accepts the opponent's race offer, provided that the player has claimed it.
  void SetupForOnlineRace(VKX_PhotonNetwork* opponent);
  void SetupCarOnlineRaceNetworkDetails();  // updates what other players are told about the car
  void CarAirborne(bool airborne);          // called by the wheels in each fixed step
  float LocalForwardVelocity() const;
  const WayPointTracker* Course() const;  // the one that the car is following; null if none
  bool IsOffCourse(vec3 position) const;  // beyond the walls that close the course

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override { UpdateCarAppearance(IsPlayer()); }
  void OnDestroy() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  void OnCollisionStay(Collision& collision) override;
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
          damageRadius, maximumDamage, damageMultiplier, randomizeVertices, airborneRollRotationCorrection,
          airbornePitchRotationCorrection, airborneIdealLandingPositionAngleBackwardsRadians)

 private:
  void ApplyBehavior(BehaviorType behavior);
  void Engine();
  void Gearbox();
  void Clutch();
  Routine ChangeGear(int gear);
  void AntiRollBars();
  void DetectRearSlide();
  void Consumption();
  void SteerHelper();
  void TractionHelper();
  void Landing();
  void StabilityCheck();
  void ReadPlayerInputs();
  void ReadKeys();
  void TurnSteeringWheel();
  void ShowFireAndIndicators();
  void ShowIndicators(std::vector<Ref<ParticleSystem>>& lights, bool on, std::initializer_list<vec3> positions);
  void ResetWhenStuck();
  void ResetWhenLost();
  void Odometer();
  void ForceResetCar();
  Routine Burn(bool oneTimeCharge);
  Routine SettleAfterSpawn();
  bool IsDamagedBy(const Collider& other) const;
  void EmitSparks(const Contact& contact, float fraction);
  void DeformMesh(const Collision& collision, vec3 impact, float headOn);
  void Scrape(const Collision& collision);

  // Drivetrain
  friend VKX_PhotonNetwork;  // it copies the whole state of a remote car
  static constexpr float GearChangeCooldown = 0.15f;
  std::vector<float> maxSpeedForGear;                     // at which a gear ends
  std::vector<std::vector<vec2>> engineTorqueCurve;       // for each gear: wheel speed, torque factor
  float orgMaxSpeed = -1, orgGearShiftingThreshold = -1;  // values that the torque curves were built for
  float originalGearShiftingDelay = 0.1f;
  double lastGearChangeTime = 0;
  float rawEngineRPM = 0, idleInput = 0;
  bool cutGas = false;  // by the rev limiter
  bool canGoReverseNow = false;
  bool burnRunning = false;                        // Burn() is emptying the tank
  float NoSRegenerateTime = 10;                    // since the last burn
  static constexpr float launchedAtStart = 0.3f;   // value of `launched` at the start signal
  static constexpr float clutchOpenBelow = 0.25f;  // while `launched` is lower, the clutch is held open in first gear
  static_assert(launchedAtStart > clutchOpenBelow, "cars would hesitate at the start signal");

  // Helpers
  float velocityAngle = 0;       // yaw rate in degrees per second; less below 1 m/s, and negated in reverse
  float slipAngle = 0;           // radians between the nose and the direction of travel
  float angularVelo = 0;         // yaw rate in radians per second
  float oldRotation = 0;         // heading in the last fixed step
  float wheelAngle = 0;          // steering angle of the front wheels
  float matchingWheelAngle = 0;  // steering angle that would match the current yaw rate
  bool _isCarAirborne = false;
  float airTime = 0;    // seconds
  float fallSpeed = 0;  // m/s

  CarDrifts drifts{*this};
  CarGlances glances{*this};

  // Control, recovery and distance
  bool couldControl = false;  // `canControl` in the last frame
  bool _isLocked = false;     // stops the car whenever this component is enabled
  bool _hasInitialized = false;
  float resetTime = 0;                     // time spent tipped over, or on the throttle without moving
  static constexpr float minSlowTime = 3;  // ForceResetCar() does nothing until `forceResetTime` has reached this value
  float forceResetTime = 0;                // time spent below 10 km/h since the last reset
  vec3 lastGround{0};                      // where the car last had its wheels on the ground
  double controlSince = 0;                 // when its driver last got control
  float lastUpdateDistance = 0;            // `distanceTravelled` when the player's save data was last updated
  float timeSinceDistanceUpdate = 0;
  std::optional<vec3> previousLocation;  // if empty, counting starts at the next position

  // Visuals
  quat orgSteeringWheelRot{1, 0, 0, 0};
  float indicatorTimer = 0;
  struct DentedPanel;
  std::vector<std::shared_ptr<DentedPanel>> dentedPanels;
  Ref<SceneObject> sparks;
  std::vector<Ref<ParticleSystem>> rightIndicators, leftIndicators;
  Ref<ExhaustFire> exhaustFire;
};
