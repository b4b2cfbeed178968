#pragma once
#include "game/driving/missions/track/RaceGateVisualPolisher.h"
#include "game/driving/player/missions/MissionData.h"

class RacingTrack;
class VKX_CarControllerV3;

// The line over the road at the end of a course. Counts laps, decides the player's place and ends the race.
class GoalLine : public Component {
 public:
  std::string effectName;  // below InGameAssets/Effects
  Ref<SceneObject> goalParticleContainer;
  static inline bool raceFinishProcessing = false;  // a finish is being processed, at any line

  bool isPlayerWon = true;
  int playerFinalPosition = -1;

  void Hang(SceneObject* parts);  // the banner above the line
  RacingTrack* GetCurrentRacingTrack() const;
  void CheckAndEndRaceForAIFinish(RacingTrack& track);
  void TriggerOpponentWon();
  static int GetRewardingPositionCount(const MissionData& missionData);
  void TriggerObject();

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(GoalLine, Component, effectName, goalParticleContainer)

 private:
  static constexpr const char* EFFECT_POOL_KEY = "GoalLineEffect";  // one pool for all lines: their effect is the same
  bool CrossesAnew(const VKX_CarControllerV3& car);
  void PlayerCrosses(VKX_CarControllerV3& car);
  void RivalCrosses(VKX_CarControllerV3& car);
  int PlaceOfPlayer(RacingTrack& track, bool crossed) const;
  void Finish();

  Ref<SceneObject> effect, currentEffect;  // its template, and the one that is shown
  Ref<VKX_CarControllerV3> cachedPlayerController;
  bool hasTriggered = false;  // this line has begun a finish since it was switched on
  double lastTriggerTime = 0;
  std::map<uint64_t, double> passes;  // by car: when it last touched the line
  std::shared_ptr<RaceGateVisualPolisher::FinishGateHandle> _visualHandle;
};
