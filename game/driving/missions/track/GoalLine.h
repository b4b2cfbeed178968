#pragma once
#include "game/driving/missions/track/RaceGateVisualPolisher.h"
#include "game/driving/player/missions/MissionData.h"

class RacingTrack;
class VKX_CarControllerV3;

// The finish line of a course. Counts laps, decides the player's place and ends the race.
class GoalLine : public Component {
 public:
  std::string effectName;  // template in InGameAssets/Effects
  Ref<SceneObject> goalParticleContainer;
  static inline bool raceFinishProcessing = false;  // true while any line is processing a finish

  bool isPlayerWon = true;
  // The player's place, which the display and the result show: how many cars have crossed the line, including the
  // player's. If rivals have taken all places that count before that, it is the place on the road. −1 until then.
  int playerFinalPosition = -1;

  void AttachOverhead(SceneObject* parts);  // attaches the banner above the line
  RacingTrack* GetCurrentRacingTrack() const;
  void CheckAndEndRaceForAIFinish(RacingTrack& track);
  void TriggerOpponentWon();
  static int GetRewardingPositionCount(const MissionData& missionData);
  // Shows the effect if the player has won.
  void TriggerObject();

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(GoalLine, Component, effectName, goalParticleContainer)

 private:
  // All lines share this pool, because they have the same effect.
  static constexpr const char* EFFECT_POOL_KEY = "GoalLineEffect";
  bool IsNewCrossing(const VKX_CarControllerV3& car);
  void OnPlayerCrossed(VKX_CarControllerV3& car);
  void OnRivalCrossed(VKX_CarControllerV3& car);
  void Finish();

  Ref<SceneObject> effect, currentEffect;  // `effect` is the template, `currentEffect` its copy on screen
  Ref<VKX_CarControllerV3> cachedPlayerController;
  bool hasTriggered = false;  // this line has triggered a finish since it was enabled
  double lastTriggerTime = 0;
  std::map<uint64_t, double> passes;  // by car id: when the car last touched the line
  std::shared_ptr<RaceGateVisualPolisher::FinishGateHandle> _visualHandle;
};
