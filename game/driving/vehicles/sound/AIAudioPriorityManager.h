#pragma once
#include "engine/sound/EngineSound.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

// Keeps the mix of a race clear: the nearest rivals play at full volume, the next one is quieter, and the others are in
// the background.
class AIAudioPriorityManager : public Component {
 public:
  static constexpr int order = 60;

  struct AICarAudioData {
    Ref<SceneObject> transform;
    std::vector<Ref<EngineSound>> engineSounds;
    float originalMasterVolume = 1, currentVolume = 1, targetVolume = 1;
    float distanceToPlayer = 0;  // metres, when last ranked
    int priorityRank = 0;        // 1 is the nearest
  };

  int fullVolumeCount = 2;
  float backgroundVolume = 0.15f;  // fraction of the usual volume in the background
  float transitionVolume = 0.5f;   // fraction for the car after those at full volume
  float transitionSpeed = 3;       // per second: how quickly volumes approach their targets
  float updateInterval = 0.3f;     // seconds between two rankings
  bool enableDebugLogs = false;
  Ref<SceneObject> playerTransform;
  std::vector<AICarAudioData> aiCarData;
  std::vector<AICarAudioData*> sortedByDistance;
  double lastUpdateTime = 0;
  bool isInitialized = false;

  void Initialize(SceneObject* player, const std::vector<VKX_AICarController*>& controllers);
  void StopManaging();

  void OnLateUpdate() override;
  void OnDisable() override { StopManaging(); }
  MEMBERS(AIAudioPriorityManager, Component, fullVolumeCount, backgroundVolume, transitionVolume, transitionSpeed,
          updateInterval, enableDebugLogs)

 private:
  void Rank();
  static void Apply(const AICarAudioData& car, float volume);
};
