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
  float stripeWidth = 25;  // metres; wider than all streets, because the pavements cover the ends of the stripe
  // A finish is being processed. Until UltraOptimizedRaceFinish resets this, no line can end a race.
  static inline bool raceFinishProcessing = false;

  bool isPlayerWon = true;
  // The player's place, as the display and the results show it. It is the order of finishing, or the place on the road
  // if rivals took all rewarded places first. −1 until the race is over.
  int playerFinalPosition = -1;

  void AttachOverhead(SceneObject* parts);  // attaches the banner above the line
  RacingTrack* GetCurrentRacingTrack() const;
  void CheckAndEndRaceForAIFinish(RacingTrack& track);
  void TriggerOpponentWon();
  static int GetRewardingPositionCount(const MissionData& missionData);
  void TriggerObject();  // shows the effect if the player has won

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(GoalLine, Component, effectName, goalParticleContainer, stripeWidth)

 private:
  static constexpr const char* EFFECT_POOL_KEY = "GoalLineEffect";  // shared, since all lines have the same effect
  bool NoteContact(const VKX_CarControllerV3& car);
  void OnPlayerCrossed(VKX_CarControllerV3& car);
  void OnRivalCrossed(VKX_CarControllerV3& car);
  void Finish();

  Ref<SceneObject> effect;         // template
  Ref<SceneObject> currentEffect;  // its copy on screen
  Ref<VKX_CarControllerV3> cachedPlayerController;
  bool hasTriggered = false;  // this line has triggered a finish since it was enabled
  double lastTriggerTime = 0;
  std::map<uint64_t, double> lastContacts;  // by car id: when the car last touched the line
  std::shared_ptr<RaceGateVisualPolisher::FinishGateHandle> _visualHandle;
};
