#pragma once
#include "engine/base/Task.h"
#include "game/shared/core/Singleton.h"

class LoadingProgressBar;

// Loads the garage and the city into the base scene, and unloads them. In names, "level" means the city. Both may be
// loaded at once: the city loads while the player picks a mission, and is unloaded after the player has stayed in the
// garage for a while. Each stage is announced through Tandrel::EventManager.
class LevelManager : public Singleton<LevelManager> {
 public:
  static constexpr float GARAGE_IDLE_UNLOAD_DELAY = 30;  // seconds
  static constexpr std::string_view garageSceneName = "garageV2_lightBake", citySceneName = "game_newroadnetwork";

  // Set by content; both are optional
  Ref<SceneObject> loadingScene;  // shown while a scene loads
  Ref<LoadingProgressBar> loadingProgressBar;

  std::string currentLevelName;  // the city scene requested last; keeps its value after the scene is unloaded
  bool isGarageLoaded = false;
  bool isLevelLoaded = false;  // set right before EventType::LevelLoaded is announced
  bool isLevelLoading = false;

  void LoadGarage(Action<> onLoadComplete = {});
  void UnloadGarage();
  void LoadLevel(int level);  // `level` has no effect, because there is only one city
  bool LevelReady() const;    // loaded and active
  void UnloadLevel();
  float LoadingProgress() const { return progress; }  // of the scene that is being loaded, 0 to 1
  bool IsLoadingScreenVisible() const;

  void OnStart() override;
  MEMBERS(LevelManager, Component, loadingScene, loadingProgressBar)

 private:
  Routine LoadGarageScene(Action<> onLoadComplete);
  Routine LoadExtraCars();
  void DeactivateCity();
  // `replaced`: a loaded city that has to be unloaded first
  Routine LoadLevelScene(std::string sceneName, std::string replaced);
  Routine ReactivateLevel();
  void CompleteLevelLoad();
  Routine GarageIdleUnloadLevel();
  Routine ReactivateAfterOptimization();
  void StartGarageIdleUnloadTimer();
  void StopGarageIdleUnloadTimer();
  void CompleteGarageLoad();
  void ShowLoadingScreen();
  void ShowLoadingScreenUnlessOnMap();
  void HideLoadingScreen();
  Routine HideLoadingScreenWhenReady();
  void ShowProgress(float now, const std::string& words = {});

  Ref<SceneObject> cachedGarageScene;  // root object of the garage
  RoutineHandle garageIdleUnloadCoroutine, _garageLoadCoroutine, hidingLoadingScreen;
  std::vector<Action<>> _garageLoadCallbacks;  // of all callers waiting for the current load
  bool _downloadingAdditionalCarsBundleAsync = false;
  float progress = 0;
  Task<> garageUnload, levelUnload;  // loading the same scene again waits for these
};
