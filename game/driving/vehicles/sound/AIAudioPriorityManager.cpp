#include "game/driving/vehicles/sound/AIAudioPriorityManager.h"

REGISTER(AIAudioPriorityManager)

void AIAudioPriorityManager::Initialize(SceneObject* player, const std::vector<VKX_AICarController*>& controllers) {
  if (isInitialized) StopManaging();  // otherwise the lowered volumes would count as the cars' own
  playerTransform = player;
  aiCarData.clear();
  sortedByDistance.clear();
  for (const VKX_AICarController* controller : controllers) {
    if (!controller) continue;
    AICarAudioData car;
    for (EngineSound* sound : controller->object->AllInChildren<EngineSound>(Inactive::Include))
      car.engineSounds.push_back(sound);
    if (car.engineSounds.empty()) {
      if (enableDebugLogs) LogWarning("[AIAudioPriority] {} has no engine-sound component", controller->object->name);
      continue;
    }
    car.transform = controller->object;
    car.originalMasterVolume = car.currentVolume = car.targetVolume = car.engineSounds[0]->masterVolume;
    aiCarData.push_back(std::move(car));
  }
  // Only now, because the cars move in memory while their list grows.
  for (AICarAudioData& car : aiCarData) sortedByDistance.push_back(&car);
  isInitialized = true;
  if (enableDebugLogs) Log("[AIAudioPriority] Initialized with {} AI cars", aiCarData.size());
}

void AIAudioPriorityManager::Apply(const AICarAudioData& car, float volume) {
  for (const Ref<EngineSound>& sound : car.engineSounds)
    if (sound) sound->masterVolume = volume;
}

void AIAudioPriorityManager::StopManaging() {
  for (const AICarAudioData& car : aiCarData) Apply(car, car.originalMasterVolume);
  isInitialized = false;
}

void AIAudioPriorityManager::Rank() {
  const vec3 player = playerTransform->transform->WorldPosition();
  for (AICarAudioData& car : aiCarData)
    car.distanceToPlayer = car.transform ? glm::distance(car.transform->transform->WorldPosition(), player)
                                         : std::numeric_limits<float>::max();
  std::stable_sort(sortedByDistance.begin(), sortedByDistance.end(),
                   [](const auto* a, const auto* b) { return a->distanceToPlayer < b->distanceToPlayer; });
  for (int i = 0; i < int(sortedByDistance.size()); ++i) {
    AICarAudioData& car = *sortedByDistance[i];
    float fraction = backgroundVolume;
    if (i < fullVolumeCount)
      fraction = 1;
    else if (i == fullVolumeCount)
      fraction = transitionVolume;
    car.priorityRank = i + 1;
    car.targetVolume = car.originalMasterVolume * fraction;
    if (enableDebugLogs && Time::frame % 60 == 0 && car.transform)
      Log("[AIAudioPriority] {}: rank={}, dist={:.1f}m, targetVol={:.2f}", car.transform->name, car.priorityRank,
          car.distanceToPlayer, car.targetVolume);
  }
}

void AIAudioPriorityManager::OnLateUpdate() {
  if (!isInitialized || !playerTransform) return;
  if (Time::now - lastUpdateTime >= double(updateInterval)) {
    Rank();
    lastUpdateTime = Time::now;
  }
  for (AICarAudioData& car : aiCarData) {
    car.currentVolume = Lerp(car.currentVolume, car.targetVolume, Clamp01(Time::delta * transitionSpeed));
    Apply(car, car.currentVolume);
  }
}
