#pragma once
#include "engine/base/EveryField.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "services/rooms/NetView.h"

// The state of a car as sent to other players, in the order of FIELDS below.
struct CarUpdate {
  float gasInput = 0, brakeInput = 0, steerInput = 0, handbrakeInput = 0, boostInput = 0, clutchInput = 0,
        idleInput = 0;
  int currentGear = 0, direction = 1;
  bool changingGear = false, semiAutomaticGear = false;
  float fuelInput = 1;
  bool engineRunning = false, lowBeamHeadLightsOn = false, highBeamHeadLightsOn = false;
  IndicatorsOn indicatorsOn = IndicatorsOn::Off;
  std::vector<float> cambers;  // of each wheel
  bool applyEngineTorqueToExtraRearWheelColliders = false;
  WheelType wheelType = WheelType::FWD;
  float biasedWheelTorque = 0;
  bool canGoReverseNow = false;
  float engineTorque = 0, brakeTorque = 0, minEngineRPM = 0, maxEngineRPM = 0, engineInertia = 0;
  bool useRevLimiter = false, useExhaustFlame = false, useClutchMarginAtFirstGear = false;
  float highspeedsteerAngle = 0, highspeedsteerAngleAtspeed = 0, antiRollFrontHorizontal = 0,
        antiRollRearHorizontal = 0, antiRollVertical = 0, maxspeed = 0, engineHeat = 0, engineHeatRate = 0;
  int totalGears = 0;
  float gearShiftingDelay = 0, gearShiftingThreshold = 0, clutchInertia = 0;
  bool NGear = false;
  float launched = 0;
  bool ABS = false, TCS = false, ESP = false, steeringHelper = false, tractionHelper = false,
       applyCounterSteering = false, useNOS = false, useTurbo = false;
  vec3 position{0};
  vec4 rotation{0, 0, 0, 1};
  vec3 velocity{0};
  std::string skin;  // its guid
  LiveRaceStatus raceStatus = LiveRaceStatus::None;
  int trackId = 0, starLevel = 0, carId = -1;

  engine::Json Write() const;
  // Returns nothing if the list has the wrong length, or contains a value that no car can have. Then it comes from a
  // different model, or from a malicious client.
  static std::optional<CarUpdate> Read(const engine::Json& values, size_t wheels);
  bool IsPossible() const;
};
FIELDS(CarUpdate, gasInput, brakeInput, steerInput, handbrakeInput, boostInput, clutchInput, idleInput, currentGear,
       direction, changingGear, semiAutomaticGear, fuelInput, engineRunning, lowBeamHeadLightsOn, highBeamHeadLightsOn,
       indicatorsOn, cambers, applyEngineTorqueToExtraRearWheelColliders, wheelType, biasedWheelTorque, canGoReverseNow,
       engineTorque, brakeTorque, minEngineRPM, maxEngineRPM, engineInertia, useRevLimiter, useExhaustFlame,
       useClutchMarginAtFirstGear, highspeedsteerAngle, highspeedsteerAngleAtspeed, antiRollFrontHorizontal,
       antiRollRearHorizontal, antiRollVertical, maxspeed, engineHeat, engineHeatRate, totalGears, gearShiftingDelay,
       gearShiftingThreshold, clutchInertia, NGear, launched, ABS, TCS, ESP, steeringHelper, tractionHelper,
       applyCounterSteering, useNOS, useTurbo, position, rotation, velocity, skin, raceStatus, trackId, starLevel,
       carId)
static_assert(engine::ListsEveryField<CarUpdate>());

// Synchronises a car over the network: its owner's client sends its state, and all other clients move their copy of it.
// Also sets up races between two such cars.
//   VKX_PhotonNetwork.cpp: updates and copies   LiveRaceSetup.cpp: from an accepted offer to the start
class VKX_PhotonNetwork : public Component, public services::rooms::Streamed {
 public:
  static constexpr float NETWORK_TIMEOUT = 0.8f;  // a copy stops after this many seconds without updates
  // Tracks for live races, as numbered in content/city/tracks.json.
  static constexpr int LiveRaceTrackId[] = {75, 76, 77, 78, 79, 80};
  static inline vec3 lastKnownPlayerPos{0};
  static inline quat lastKnownPlayerRot{1, 0, 0, 0};
  static inline bool isReconnect = false;  // the player's next car starts where the last one was
  static void KeepRaceForNextCar();        // the player's next car also continues the race of the last one
  struct LiveRaceSide {
    int carId = -1, upgradeLevel = 0;
    std::string skinGuid, nickname;
  };
  static inline Event<const LiveRaceSide& /*mine*/, const LiveRaceSide& /*opponent*/> OnLiveRaceMatched;

  bool isMine = false;  // according to the room's registry
  Ref<VKX_CarControllerV3> carController;
  int networkCarId = -1, networkStarLevel = 0;
  std::string selectedSkinGUID;
  LiveRaceStatus raceStatus = LiveRaceStatus::None;  // as received
  int liveRaceTrackId = 0;

  int ViewID() const;
  std::string OwnerNickname() const;
  // True while no updates arrive, because the owner has minimised the window or lost the connection.
  bool HasTimedOut() const { return sentTime > 0 && !HasUpdates(); }
  void GetValues();  // takes the values from the car itself, until the first update arrives

  // Called by other clients
  using RemoteCall = services::rooms::RemoteCall;
  void RaceCreated(const RemoteCall& from);
  void ChallengeAccepted(int trackId, int senderPlayerViewID, int carId, int starLevel, std::string skinGuid,
                         const RemoteCall& from);
  void ChallengeConfirmed(int trackId, int hostViewId, int carId, int starLevel, std::string skinGuid,
                          const RemoteCall& from);

  bool IsMatchedOpponent(const VKX_PhotonNetwork* candidate) const;
  bool IsRacingAgainst(const std::string& user) const;  // also if that player's car has already disappeared
  // The opponent in the current live race; null if there is none
  VKX_PhotonNetwork* GetOpponentVOZ() const { return opponentVOZ.Get(); }
  // Runs SpawnVehicle() on the client that has joined the race.
  void LocalSpawnVehicle(VKX_PhotonNetwork* opponent, float lag, VKX_CarControllerV3* controller);
  bool IsRaceSetupValid(const VKX_PhotonNetwork* opponent) const;
  void AbortRaceSetup();

  engine::Json WriteStream() override;
  void ReadStream(const engine::Json& values, double sent) override;
  void UpdateOwnership();  // finds out whether the car is the player's own

  void OnCreate() override { UpdateOwnership(); }
  void OnStart() override;
  void OnFixedUpdate() override;
  void OnCollisionEnter(Collision& touch) override { SoftenCollision(touch, maxHit); }
  void OnCollisionStay(Collision& touch) override { SoftenCollision(touch, maxPush); }
  MEMBERS(VKX_PhotonNetwork, Component)

 private:
  using NetView = services::rooms::NetView;
  // Calls take(member of the car, member of the update) for each value that both contain.
  template <class Take>
  static constexpr void EachSharedValue(Take take);
  CarUpdate ReadCar() const;
  void SetAsMyCar();
  void SetAsNotMyCar();
  void DisplayOwnerUsername();
  void UpdateControl();
  bool HasUpdates() const { return float(Time::now) - updateTime <= NETWORK_TIMEOUT; }
  void FollowOwner();
  vec3 PredictedPosition() const;
  bool MoveCopyTowards(vec3 target);
  void CorrectCopySpeed(bool jumped);
  vec3 WithoutReversing(vec3 correction) const;
  void EndLostRace();
  void DriveCopy();
  void UpdateAppearance();
  // How much speed the player's car can gain from a copy in one physics step, in m/s
  static constexpr float maxHit = 5;      // on impact
  static constexpr float maxPush = 0.3f;  // while the cars stay in contact
  void SoftenCollision(const Collision& touch, float maxGain);
  void SetDetails(int carId, int starLevel, const std::string& skinGuid);
  // Shows the versus screen, and puts both cars on the grid. Despite its name, it doesn't spawn anything.
  Routine SpawnVehicle(Ref<VKX_PhotonNetwork> opponent, int trackId, float lag);
  struct KeptRace {
    int trackId, waypoint;
    std::string opponentUser;
  };
  static inline std::optional<KeptRace> keptRace;
  Routine ContinueRace(KeptRace race);
  VKX_PhotonNetwork* FindOpponent() const;
  void RestoreOpponent();

  Ref<NetView> view;
  bool _initialized = false;   // its owner is known
  bool copyWasMoving = false;  // in the last step
  std::vector<VKX_WheelCollider*> wheelColliders;
  CarUpdate received;
  double sentTime = 0;                  // of the last update, on the shared clock
  float updateTime = -NETWORK_TIMEOUT;  // game time of the last update
  std::string lastSkinGuid;
  vec3 velocityBefore{0}, spinBefore{0};  // before the physics of this step
  double lastContact = -1;                // with another player's car, in fixed time
  Ref<VKX_PhotonNetwork> opponentVOZ;
  std::string opponentUser;  // to find the opponent, who gets a new car after a lost connection
  int _matchedTrackId = -1;
};
