#pragma once
#include "engine/physics/Physics.h"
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

// Other players are told the numbers of WheelType, IndicatorsOn and LiveRaceStatus.
enum class WheelType { FWD, RWD, AWD, BIASED };
enum class IndicatorsOn { Off, Right, Left, All };
enum class SteeringWheelRotateAround { XAxis, YAxis, ZAxis };
enum class LiveRaceStatus { None, Searching, Matched, InRace, Won, Lost };

// Makes one car drivable: turns the driver's inputs into engine speed, gears and clutch, which the wheels use at each
// fixed step, and helps him a little. The inputs come from the on-screen controls, from a computer driver or from the
// network.
//   CarDrivetrain.cpp: engine, gearbox, clutch   CarHelpers.cpp: steering, traction, drift, attitude in the air
//   CarOperations.cpp: stop, teleport, nitro     CarCollisions.cpp: hits and dents
//   CarKeys.cpp: the keyboard                    CarReturn.cpp: back on the road
//   CarGlances.cpp: past what it only touches
//   CarBehavior.cpp: the kit's ways to drive     CarEffects.cpp: nitro's fire, indicators
//   liverace/LiveRaceSetup.cpp: what others need to know of it before a live race
// Fields are grouped by the code that writes them. Speeds are km/h, angles degrees, torques newton metres, times
// seconds, shares 0 to 1 unless said otherwise.
class VKX_CarControllerV3 : public Component {
 public:
  static constexpr int order = -10;  // before its wheels

  // What its model in content sets, as far as MEMBERS lists it
  std::string carName;
  Ref<SceneObject> FrontLeftWheelTransform, FrontRightWheelTransform, RearLeftWheelTransform, RearRightWheelTransform;
  Ref<VKX_WheelCollider> FrontLeftWheelCollider, FrontRightWheelCollider, RearLeftWheelCollider, RearRightWheelCollider;
  std::vector<Ref<SceneObject>> ExtraRearWheelsTransform;  // of trucks
  std::vector<Ref<VKX_WheelCollider>> ExtraRearWheelsCollider;
  bool applyEngineTorqueToExtraRearWheelColliders = true;
  Ref<SceneObject> SteeringWheel;  // in the cabin
  SteeringWheelRotateAround steeringWheelRotateAround = SteeringWheelRotateAround::ZAxis;
  float steeringWheelAngleMultiplier = 3;  // its turn for one of the front wheels
  Ref<SceneObject> COM;                    // where the centre of mass is

  WheelType _wheelTypeChoise = WheelType::RWD;  // the driven ones
  float biasedWheelTorque = 100;                // percent of it on the rear axle
  float minEngineRPM = 1000, maxEngineRPM = 7000;
  float engineInertia = 1.2f;  // hundred revolutions a minute that it can change in a fixed step
  int totalGears = 6;
  float gearShiftingDelay = 0.1f;
  float gearShiftingThreshold = 0.9f;  // share of a gear's speeds at which the next one comes
  float clutchInertia = 0.25f;         // how open the clutch is when the car pulls away
  bool semiAutomaticGear = false;      // never chooses reverse by itself
  bool useRevLimiter = true, useClutchMarginAtFirstGear = true, useExhaustFlame = true;
  bool autoGenerateGearCurves = true, autoGenerateTargetSpeedsForChangingGear = true;
  std::vector<float> targetSpeedForGear;  // km/h that a gear is made for; Gearbox() leaves it a little earlier
  float orgSteerAngle = 40;               // degrees of full lock at low speed: `steerAngle` as content sets it

  float highspeedsteerAngle = 15;          // the most that the front wheels turn at speed
  float highspeedsteerAngleAtspeed = 100;  // from this speed on
  float antiRollFrontHorizontal = 5000, antiRollRearHorizontal = 5000, antiRollVertical = 0;  // newtons
  float ABSThreshold = 0.35f, TCSThreshold = 0.3f, ESPThreshold = 0.5f;                       // slip
  float TCSStrength = 0.5f, ESPStrength = 0.25f;
  float steerHelperLinearVelStrength = 0.5f;  // the car's way follows its nose
  float steerHelperAngularVelStrength = 1;    // its nose follows the front wheels
  float tractionHelperStrength = 0.25f;       // the front wheels let go when they steer against a slide
  bool applyCounterSteering = false;
  float counterSteeringFactor = 0.5f;

  float NoSConsumption = 25;  // percent of the tank a second
  bool useFuelConsumption = false, useEngineHeat = false;
  float fuelTankCapacity = 60, fuelConsumptionRate = 0.1f;                         // litres
  float engineCoolingWaterThreshold = 60, engineHeatRate = 1, engineCoolRate = 1;  // degrees Celsius

  bool useDamage = true, useHealth = false;
  float maxHealth = 100;
  uint32_t damageFilter = ~0u;                      // layers that hurt it
  float minimumCollisionForce = 10;                 // m/s; what is softer leaves no trace
  float damageRadius = 0.5f, maximumDamage = 0.5f;  // metres around a hit, and of the deepest dent
  // Metres. A level of the body that is shown up to a greater distance gets no dents, and nothing of the light of
  // nitro's fire. `bodySeen` in tools/cars/main.cpp says up to where each is shown.
  static constexpr float finestUntil = 40;
  float damageMultiplier = 1, randomizeVertices = 1;
  float airborneRollRotationCorrection = 3000, airbornePitchRotationCorrection = 3000;
  float airborneIdealLandingPositionAngleBackwardsRadians = 0.05f;

  // What CarManager sets when the car appears, and the race while it runs
  int carId = -1;  // of the catalogue
  bool isGarageCar = false;
  bool externalController = false;  // a computer driver or the network writes the inputs
  // Above it the wheels get no torque. During a race another value is lost with the next frame: SlipstreamController
  // works out that of the player's car, RaceSpeed.cpp those of his rivals.
  float maxspeed = 220;
  float engineTorque = 2000, brakeTorque = 2000;  // for each wheel
  float pushOfStars = 1;                          // times what throws it off the line and out of a bend
  float grip = 0;                                 // peak of the tyres' friction curves; 0: what the model gives
  bool ABS = true, TCS = true, ESP = true, steeringHelper = true, tractionHelper = true;
  bool nosEnabled = false;    // the car may use nitro at all
  bool useNOS = false;        // it can now
  bool unlimitedNos = false;  // without paying for it
  bool nosPaidFor = false;    // one burn, bought during this race
  bool useTurbo = false;
  bool permanentGas = false;
  LiveRaceStatus liveRaceStatus = LiveRaceStatus::None;
  int liveRaceTrackId = -1;    // none
  std::optional<bool> isMine;  // of a car that other players see, too; VKX_PhotonNetwork tells this and the next
  std::string ownersSkin;      // its guid, when it is not mine

  // What the driver writes
  float gasInput = 0, brakeInput = 0, handbrakeInput = 0;
  float steerInput = 0;  // −1 to 1
  bool useBoost = false;
  bool NGear = false;  // neutral is held
  bool lowBeamHeadLightsOn = false, highBeamHeadLightsOn = false;
  IndicatorsOn indicatorsOn = IndicatorsOn::Off;

  // What the car tells
  Ref<RigidBody> rigid;
  std::vector<Ref<VKX_WheelCollider>> allWheelColliders;
  float speed = 0;
  float steerAngle = 40;  // the most that the front wheels turn now
  bool isSleeping = false;
  bool canControl = true, engineRunning = false;

  float engineRPM = 0;
  int currentGear = 0;  // 0 is the first
  int direction = 1;    // 1 forward, −1 reverse, 0 neutral
  bool changingGear = false;
  float clutchInput = 0;  // 1 is open
  float launched = 0;     // how long the throttle has been held, up to 1
  float fuelInput = 0;    // 1 while the engine runs
  static constexpr float fullTurbo = 30;
  float turboBoost = 0;                  // up to fullTurbo
  static constexpr float emptyTank = 5;  // percent of nitro
  float NoS = 100;                       // percent
  float boostInput = 1;                  // what nitro makes of the torque
  float fuelTank = 60, engineHeat = 15;  // litres, degrees Celsius

  bool ABSAct = false, TCSAct = false, ESPAct = false, underSteering = false, overSteering = false;
  float frontSlip = 0, rearSlip = 0;  // sideways, both wheels together
  bool driftingNow = false;
  float bite = 1;  // times what the tyres hold to the side
  float driftAngle = 0;
  float health = 100;

  float distanceTravelled = 0, timePlayed = 0, nosUsed = 0;  // of this race; metres, real seconds
  bool teleportedThisUpdate = false;                         // the jump is no distance

  static Event<VKX_CarControllerV3*> OnVKXPlayerSpawned, OnVKXPlayerDestroyed;
  static Event<VKX_CarControllerV3*, const Collision&> OnVKXPlayerCollision;

  // The driver's inputs after gears, limiter and fuel have changed them.
  float _gasInput();
  float _brakeInput() const;
  float _boostInput();
  float _fuelInput();
  static constexpr float nitroTorque = 1.12f;  // boostInput while nitro burns
  static constexpr float nitroPush = 6;        // m/s² with a full tank
  bool NitroBurns() const { return boostInput > 1.02f; }
  bool NitroPushes() const {  // a stopped car keeps its inputs
    return Enabled() && NitroBurns() && gasInput >= 0.5f && direction == 1;
  }
  // What throws every car forward besides its engine, in m/s²: some seconds after its start, and after a bend.
  static constexpr float startPushLasts = 2;  // seconds
  static float StartPush(float since);
  static float BendPush(float since, float speed);
  bool LeavesLine() const { return sinceStart < startPushLasts; }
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
  void SetCanControl(bool can);                 // true also halts the car; to let it drive on, set `canControl` itself
  void DriveOn(vec3 velocity);                  // as it did before it was halted
  void StopCar();                               // at once, and switches this component off until SetCanControl(true)
  void StopCarSlowly();                         // alone it stops nothing: set `canControl` to false, too
  void ResetCar(vec3 position, quat rotation);  // gives control only to a car in a live race
  void ForceResetUserCar() { ForceResetCar(); }
  bool IsPlayer() const;
  void OnRaceFinish();
  float GetMPHSpeed() const { return speed * 0.6213709712f; }
  void EnableNosOnVehicle();
  void ResetVKXArcadeSettings(bool reset);  // reset: tyres and gearbox are as they came with the model
  void UpdateCarAppearance(bool isPlayer);  // its engine sound, and the skin that the player has chosen
  void SetSkin(const Skins::SkinInfo& skin);
  void SetupForOnlineRace(VKX_PhotonNetwork* opponent);  // whose offer the player has claimed
  void SetupCarOnlineRaceNetworkDetails();
  void CarAirborne(bool airborne);  // by every wheel, in each fixed step
  float LocalForwardVelocity() const;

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
  void ApplyBehavior(BehaviorType behavior);  // one of the kit's ways to drive
  void Engine();
  void Gearbox();
  void Clutch();
  Routine ChangeGear(int gear);
  void AntiRollBars();
  void DriftVariables();
  void Consumption();
  void SteerHelper();
  void TurnIn();
  void Bite();
  float HoldInSlide() const;
  float CornerPace() const;
  float LostInBend(float pace) const;  // m/s²
  void LeapForward();
  void Drift();
  void TractionHelper();
  void Landing();
  void StabilityCheck();
  void ReadOwnInputs();
  void ReadKeys();
  void TurnSteeringWheel();
  void ShowFireAndIndicators();
  void Glow(std::vector<Ref<ParticleSystem>>& lights, bool on, const char* look, std::initializer_list<vec3> places);
  void ResetWhenStuck();
  void Odometer();
  void ForceResetCar();
  bool PushesWhatMoves() const;           // another car or a ball
  bool PushesWall() const;                // whatever else it touches
  const WayPointTracker* Course() const;  // that it follows now
  vec3 Inside(vec3 place) const;
  bool IsOffCourse(vec3 place) const;               // behind the walls that close it
  bool FindRoad(vec3& place, quat& heading) const;  // near the place given
  Routine Burn(bool oneTimeCharge);
  Routine SettleAfterSpawn();
  bool IsHurtBy(const Collider& other) const;
  void Sparkle(const Contact& contact, float share);
  void DeformMesh(const Collision& collision, vec3 impact, float cosine);
  void GlanceOff(const Collision& collision);
  void Scrape(const Collision& collision);
  void SlidePast();
  void LeaveOutPost() const;
  void PassNothing();
  void SlideAlong(vec3 wall);
  void TurnAlong(vec3 normal);
  void TurnOut();
  void BeThrown();

  // Drivetrain
  friend VKX_PhotonNetwork;  // it copies the whole state of a remote car
  static constexpr float GearChangeCooldown = 0.15f;
  std::vector<float> maxSpeedForGear;                     // where a gear ends
  std::vector<std::vector<vec2>> engineTorqueCurve;       // wheel speed, torque factor: keys for each gear
  float orgMaxSpeed = -1, orgGearShiftingThreshold = -1;  // for which these were made
  float originalGearShiftingDelay = 0.1f;
  double lastGearChangeTime = 0;
  float rawEngineRPM = 0, idleInput = 0;
  bool cutGas = false;  // by the rev limiter
  bool canGoReverseNow = false;
  bool burning = false;          // nitro
  float NoSRegenerateTime = 10;  // since the last burn
  // Of `launched`: with the first a start begins, and below the second the clutch of the first gear is held open.
  static constexpr float launchedAtStart = 0.3f, slipsBelow = 0.25f;
  static_assert(launchedAtStart > slipsBelow, "cars would hesitate at the start signal");

  // Helpers
  float velocityAngle = 0, angle = 0, angularVelo = 0, oldRotation = 0;
  float steeringYaw = 0, velocityYaw = 0;
  bool _isCarAirborne = false;
  float inAir = 0, falls = 0;                         // seconds, m/s
  float turned = 0;                                   // radians a second, in the last step
  float bendHeld = 0, fullLock = 0;                   // seconds; 0 to 1
  float sinceStart = INFINITY, sinceBend = INFINITY;  // seconds
  static constexpr float inBend = 1.3f;               // times what tyres hold on the handbrake, with a key alone
  bool drifts = false;
  float driftWay = 0, driftSpeed = 0;  // where it goes, in radians; m/s
  float slid = 0, swung = 0;           // seconds that this drift has lasted, and of them on the handbrake
  float kick = 0;                      // m/s² out of the bend that it has earned

  // What it has touched and slides past
  vec3 velocityBefore{0}, spinBefore{0};  // before the last fixed step
  std::vector<Ref<BoxCollider>> touched;
  Ref<BoxCollider> bumper;  // the part of the car that touched them
  vec3 way{0}, aside{0};    // where it drove, and the side on which it passes
  vec3 thrown{0};           // along a wall, in m/s; 0: not
  double lastSlide = 0;     // until then at most

  // Control, recovery and distance
  bool couldControl = false, _isLocked = false, _hasInitialized = false;
  float resetTime = 0;                      // for how long it has lain on its side or roof, or pushed at a wall
  static constexpr float putBackAfter = 3;  // of forceResetTime, which counts no further
  float forceResetTime = 0;                 // below 10 km/h since it was last put back
  double drivesSince = 0;                   // when its driver last got control
  float lastUpdateDistance = 0, timeSinceDistanceUpdate = 0;
  std::optional<vec3> previousLocation;  // none: the way from there does not count

  // What is seen
  quat orgSteeringWheelRot{1, 0, 0, 0};
  float indicatorTimer = 0;
  struct Dented;
  std::vector<std::shared_ptr<Dented>> dented;
  Ref<SceneObject> sparks;
  std::vector<Ref<ParticleSystem>> rightIndicators, leftIndicators;
  Ref<ExhaustFire> exhaustFire;
};
