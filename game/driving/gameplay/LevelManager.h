#pragma once
#include "engine/base/Task.h"
#include "game/shared/core/Singleton.h"

class LoadingProgressBar;

// Adds the garage and the city to the base scene and takes them away again. Both may be there at once: the city loads
// while the player chooses a mission, and is unloaded once he has stayed in the garage for a while. Each stage is
// announced through Tandrel::EventManager.
class LevelManager : public Singleton<LevelManager> {
 public:
  static constexpr float GARAGE_IDLE_UNLOAD_DELAY = 30;  // seconds
  static constexpr std::string_view garageSceneName = "garageV2_lightBake", citySceneName = "game_newroadnetwork";

  // What content sets; either may be missing
  Ref<SceneObject> loadingScene;  // shown while a scene loads
  Ref<LoadingProgressBar> loadingProgressBar;

  std::string currentLevelName;  // of the city scene that was asked for last; stays after it is unloaded
  bool isGarageLoaded = false;
  bool isLevelLoaded = false;  // and everyone has been told
  bool isLevelLoading = false;

  void LoadGarage(Action<> onLoadComplete = {});  // called once the garage is shown
  void UnloadGarage();
  void LoadLevel(int level);  // there is one city, whatever the number
  bool LevelReady() const;    // loaded, and awake
  void UnloadLevel();
  float LoadingProgress() const { return progress; }  // of the scene that loads now, 0 to 1
  bool Covered() const;                               // the player sees the loading screen

  void OnStart() override;
  MEMBERS(LevelManager, Component, loadingScene, loadingProgressBar)

 private:
  Routine LoadGarageScene(Action<> onLoadComplete);
  Routine NeedExtraCars();
  void ParkCity();
  Routine LoadLevelScene(std::string sceneName, std::string replaced);  // replaced: a city that is still there
  Routine WakeLevel();
  void CompleteLevelLoad();
  Routine GarageIdleUnloadLevel();
  Routine ReactivateAfterOptimization();
  void StartGarageIdleUnloadTimer();
  void StopGarageIdleUnloadTimer();
  void CompleteGarageLoad();
  void Cover();
  void CoverUnlessOnMap();
  void Uncover();
  Routine UncoverWhenSeen();
  void ShowProgress(float now, const std::string& words = {});

  Ref<SceneObject> cachedGarageScene;  // its root
  RoutineHandle garageIdleUnloadCoroutine, _garageLoadCoroutine, uncovering;
  std::vector<Action<>> _garageLoadCallbacks;  // of everyone who waits for the load that runs
  bool _downloadingAdditionalCarsBundleAsync = false;
  float progress = 0;
  Task<> garageUnload, levelUnload;  // started last; the next load of the same scene waits for it
};
