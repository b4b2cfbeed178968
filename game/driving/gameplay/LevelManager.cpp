#include "game/driving/gameplay/LevelManager.h"

#include "engine/draw/View.h"
#include "engine/platform/Device.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/GarageLightingManager.h"
#include "game/driving/gameplay/LoadingProgressBar.h"
#include "game/driving/gameplay/SceneLoadOptimizer.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/display/ScreenOrientationSwitcher.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/SceneOptimizationConfig.h"
#include "game/shared/startup/ShaderVariantPreloader.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"

REGISTER(LevelManager)

// ShaderVariantPreloader prepares the shaders of both scenes, and has its own constants for their names.
static_assert(ShaderVariantPreloader::IsCityScene(LevelManager::citySceneName) &&
              ShaderVariantPreloader::garageSceneName == LevelManager::garageSceneName);

namespace {

using Tandrel::EventType;

constexpr const char *baseSceneName = "game_base", *garageTag = "garageScene";
constexpr int framesPerBarStep = 5;  // the loading bar isn't updated every frame

std::string SceneFile(std::string_view scene) { return fmt::format("scenes/{}.json", scene); }

void Announce(EventType type) { Tandrel::EventManager::Instance()->PropagateEvent(type); }

void UseGarageLight(bool inGarage) {
  if (auto* light = GarageLightingManager::Instance()) light->SetInGarage(inGarage);
}

void ShowDownloadError() {
  ShowNativeDialog({"txtExtraDataError", "An Error Occured"},
                   {"txtExtraDataErrorWords",
                    "Please make sure you're connected to the internet and have at least 60mb of free space on "
                    "your device.\nThe game will now close."},
                   {"txtOk", "Ok"}, [] { App::Quit(); });
}

// Loads one car per frame. Together they would block a frame for a third of a second when the city opens.
Routine LoadTrafficCars() {
  const TrafficSystem* traffic = Find<TrafficSystem>(Inactive::Include);
  if (!traffic) co_return;
  const std::set<std::string> names(traffic->m_vehiclePrefabNames.begin(), traffic->m_vehiclePrefabNames.end());
  for (const std::string& name : names) {
    Template::Load("Traffic Cars/" + name);
    co_await NextFrame();
  }
}

// The download of additional cars, for which the garage may have to wait.
struct ExtraCars {
  Ref<LoadingProgressBar> bar;
  bool popupAccepted = false;
  bool isAdditionalCarsBundleLoaded = false;  // or the game goes on without it
};

void Download(const std::shared_ptr<ExtraCars>& cars, bool tellPlayer) {
  AssetManager::Instance()->DownloadAdditionalCarsBundle([cars, tellPlayer](bool success) {
    const auto finish = [cars] { cars->isAdditionalCarsBundleLoaded = true; };
    if (!success) {
      if (tellPlayer) return ShowDownloadError();
      LogWarning("[LevelManager] further cars cannot be fetched now; the game goes on without them");
      return finish();
    }
    if (cars->bar) cars->bar->UpdateProgress(1, "");
    if (!tellPlayer) return finish();
    ShowNativeDialog({"txtExtraDataDone", "Download Complete"}, {"txtExtraDataThanks", "Thank you for waiting."},
                     {"txtContinue", "Continue"}, finish);
  });
}

}  // namespace

void LevelManager::OnStart() { isGarageLoaded = isLevelLoaded = isLevelLoading = false; }

bool LevelManager::IsLoadingScreenVisible() const { return loadingScene && loadingScene->Active(); }

void LevelManager::ShowLoadingScreen() {
  hidingLoadingScreen.Stop();
  if (!IsLoadingScreenVisible()) progress = 0;
  ShowPart(loadingScene, true);
}

void LevelManager::HideLoadingScreen() {
  hidingLoadingScreen.Stop();
  if (IsLoadingScreenVisible()) hidingLoadingScreen = Run(HideLoadingScreenWhenReady());
}

// Gives the cameras and cars of the scene time to get into position, and waits for the first picture of the new place,
// which takes longest. The duration is unknown, so the bar gets slower and slower.
Routine LevelManager::HideLoadingScreenWhenReady() {
  constexpr int minFrames = 5;
  constexpr double longest = 10;  // seconds
  constexpr float pace = 2;       // fraction of the remaining bar per second
  const double began = Time::RealNow();
  for (int frame = 0;; ++frame) {
    const bool seen = View::AwaitWorld() || Time::RealNow() - began > longest;
    if (seen && frame >= minFrames) break;
    co_await NextFrame();
    ShowProgress(Lerp(progress, 1.f, Clamp01(pace * Time::unscaledDelta)));
  }
  ShowPart(loadingScene, false);
}

void LevelManager::ShowLoadingScreenUnlessOnMap() {
  if (GameplayManager::IsIn(GameState::GAME_LOADING)) ShowLoadingScreen();
}

void LevelManager::ShowProgress(float now, const std::string& words) {
  progress = now;
  if (loadingProgressBar) loadingProgressBar->UpdateProgress(progress, words);
}

void LevelManager::LoadGarage(Action<> onLoadComplete) {
  if (isGarageLoaded) {
    UseGarageLight(true);
    if (!cachedGarageScene) cachedGarageScene = FindByTag(garageTag);
    if (cachedGarageScene) {
      Announce(EventType::GarageLoading);
      cachedGarageScene->SetActive(true);
      Announce(EventType::GarageLoaded);
      StartGarageIdleUnloadTimer();
      return onLoadComplete();
    }
    LogError("Garage has already loaded. but not found. try to load it anyway.");
    isGarageLoaded = false;
  }
  _garageLoadCallbacks.push_back(std::move(onLoadComplete));
  if (!_garageLoadCoroutine) _garageLoadCoroutine = Run(LoadGarageScene({this, &LevelManager::CompleteGarageLoad}));
}

void LevelManager::CompleteGarageLoad() {
  _garageLoadCoroutine = {};
  for (const Action<>& waiting : std::exchange(_garageLoadCallbacks, {})) Guard("[LevelManager]", waiting);
}

Routine LevelManager::LoadGarageScene(Action<> onLoadComplete) {
  UseGarageLight(true);
  Announce(EventType::GarageLoading);
  DeactivateCity();
  ShowLoadingScreen();
  co_await LoadExtraCars();

  if (garageUnload && !garageUnload.Done()) co_await garageUnload;
  const std::shared_ptr<SceneLoad> load = Scene::Load(garageSceneName, /*additive*/ true, /*hold*/ true);
  for (; !load->Ready(); co_await NextFrame()) ShowProgress(load->Progress());
  load->Activate();
  for (int frame = 0; !load->Done(); ++frame, co_await NextFrame())
    if (frame % framesPerBarStep == 0)
      ShowProgress(Lerp(SceneLoad::readyProgress, 1, std::min(1.f, float(frame) * 0.01f)));

  HideLoadingScreen();
  if (load->Failed()) co_return ShowDamaged(SceneFile(garageSceneName));
  isGarageLoaded = true;
  cachedGarageScene = FindByTag(garageTag);
  if (auto* light = GarageLightingManager::Instance()) light->CacheGarageLighting();
  Announce(EventType::GarageLoaded);
  StartGarageIdleUnloadTimer();
  onLoadComplete();
}

// Deactivates the city, which would slow down the loading of the garage. If this fails, loading only takes longer.
void LevelManager::DeactivateCity() {
  try {
    SceneLoadOptimizer* optimizer = SceneLoadOptimizer::Instance();
    if (!optimizer) return LogWarning("SceneLoadOptimizer not available. Skipping deferred deactivation optimization.");
    optimizer->OptimizeInGameObjectsForGarageLoad();
    if (!PlayerInfo::Available()) return;
    const PlayerInfo& player = *PlayerInfo::Instance();
    if (player.PlayerTutorialLevel() < FirstSteps::Done || player.PlayerTutorialBossLevel() < 1)
      Run(ReactivateAfterOptimization());
  } catch (const std::exception& error) {
    LogWarning("Scene optimization failed: {}. Continuing with normal loading.", error.what());
  }
}

Routine LevelManager::ReactivateAfterOptimization() {
  co_await Seconds(1);
  if (SceneLoadOptimizer* optimizer = SceneLoadOptimizer::Instance()) optimizer->ReactivateInGameObjectsForTutorial();
}

Routine LevelManager::LoadExtraCars() {
  if (!AssetManager::Available() || AssetManager::Instance()->HasLoadedAdditionalCarsBundle()) co_return;
  const int prompt = Remote().UseAdditionalBundlesPrompt;
  const bool asks = prompt == 1, loadsInTutorial = prompt == 0;
  const bool inTutorial = !GameplayManager::GetIsTutorialShown();
  if (inTutorial && !loadsInTutorial) co_return;

  const auto cars = std::make_shared<ExtraCars>(ExtraCars{loadingProgressBar});
  if (asks) {
    ShowNativeDialog({"txtExtraData", "Additional Data Must Be Downloaded"},
                     {"txtExtraDataSpace", "Please make sure you have at least 60mb of space on your device."},
                     {"txtDownload", "DOWNLOAD"}, [cars] {
                       cars->popupAccepted = true;
                       Download(cars, /*tellPlayer*/ true);
                     });
    co_await Until([cars] { return cars->popupAccepted; });
  } else {
    // A download started by an earlier load continues by itself. If it has failed, it isn't repeated.
    if (_downloadingAdditionalCarsBundleAsync) co_return;
    _downloadingAdditionalCarsBundleAsync = Device::IsOnline();  // if offline, a later load tries again
    Download(cars, /*tellPlayer*/ false);
    if (inTutorial) co_return;  // the garage opens meanwhile
  }
  // The duration is unknown, so the bar advances slowly and stops before the end.
  float barProgress = 0;
  for (int frame = 0; !cars->isAdditionalCarsBundleLoaded; ++frame, co_await NextFrame()) {
    if (frame % framesPerBarStep == 0)
      ShowProgress(barProgress, SayTagged("txtExtraDataLoading", "Downloading Content..."));
    if (barProgress <= 0.8f) barProgress += 0.005f;
  }
}

void LevelManager::UnloadGarage() {
  StopGarageIdleUnloadTimer();
  UseGarageLight(false);
  ShowPart(cachedGarageScene, false);
  if (!isGarageLoaded) return;
  isGarageLoaded = false;
  // The first missions begin without the black screen behind which the city gets its light.
  if (!LevelReady() || !GameplayManager::IsTutorialShown()) ShowLoadingScreen();
  HideLoadingScreen();  // once the city is visible
  garageUnload = Scene::Unload(Scene::Named(garageSceneName));
  cachedGarageScene = nullptr;
}

bool LevelManager::LevelReady() const { return isLevelLoaded && !SceneLoadOptimizer::IsCityInactive(); }

void LevelManager::LoadLevel(int) {
  StopGarageIdleUnloadTimer();
  if (isLevelLoading) return;
  const std::string name = SceneOptimizationConfig::GetLevelSceneName(std::string(citySceneName));
  if (isLevelLoaded && currentLevelName == name) {
    if (!LevelReady()) return void(Run(ReactivateLevel()));
    Announce(EventType::LevelLoading);
    return Announce(EventType::LevelLoaded);
  }
  Run(LoadLevelScene(name, isLevelLoaded ? currentLevelName : ""));
  currentLevelName = name;
}

// Reactivates the city, which was deactivated when the garage opened.
Routine LevelManager::ReactivateLevel() {
  isLevelLoaded = false;
  isLevelLoading = true;
  progress = 0;
  ShowLoadingScreenUnlessOnMap();
  Announce(EventType::LevelLoading);
  co_await SceneLoadOptimizer::Instance()->ReactivateCity();
  HideLoadingScreen();
  isLevelLoading = false;
  CompleteLevelLoad();
}

void LevelManager::CompleteLevelLoad() {
  isLevelLoaded = true;
  Announce(EventType::LevelLoaded);
  if (GameplayManager::IsIn(GameState::IN_GARAGE)) DeactivateCity();  // the player has gone back meanwhile
}

Routine LevelManager::LoadLevelScene(std::string sceneName, std::string replaced) {
  isLevelLoaded = false;
  isLevelLoading = true;
  progress = 0;
  ShowLoadingScreenUnlessOnMap();
  co_await NextFrame();
  Announce(EventType::LevelLoading);
  co_await NextFrame();

  // Unload the old city first. Otherwise its singletons would reject those of the new one.
  if (!replaced.empty()) levelUnload = Scene::Unload(Scene::Named(replaced));
  if (levelUnload && !levelUnload.Done()) co_await levelUnload;
  const std::shared_ptr<SceneLoad> load = Scene::Load(sceneName, /*additive*/ true);
  for (; !load->Done(); co_await NextFrame()) ShowProgress(load->Progress());
  if (auto* light = GarageLightingManager::Instance()) light->OnSceneLoaded(std::string(citySceneName));
  co_await LoadTrafficCars();
  co_await ShaderVariantPreloader::WarmUpForLevel(sceneName);

  HideLoadingScreen();
  isLevelLoading = false;
  if (load->Failed()) co_return ShowDamaged(SceneFile(sceneName));
  Scene::SetActive(Scene::Named(sceneName));
  CompleteLevelLoad();
}

void LevelManager::UnloadLevel() {
  if (!isLevelLoaded) return;
  if (Scene* base = Scene::Named(baseSceneName)) {
    Scene::SetActive(base);
    Log("[LevelManager] UnloadLevel: Set game_base as active scene before unloading gameplay level");
  } else
    LogWarning("[LevelManager] UnloadLevel: game_base scene not found or not loaded!");
  levelUnload = Scene::Unload(Scene::Named(currentLevelName));
  isLevelLoaded = false;
}

void LevelManager::StartGarageIdleUnloadTimer() {
  StopGarageIdleUnloadTimer();
  garageIdleUnloadCoroutine = Run(GarageIdleUnloadLevel());
}
void LevelManager::StopGarageIdleUnloadTimer() { garageIdleUnloadCoroutine.Stop(); }

Routine LevelManager::GarageIdleUnloadLevel() {
  co_await Seconds(GARAGE_IDLE_UNLOAD_DELAY);
  const bool idle = GameplayManager::IsIn(GameState::IN_GARAGE);
  if (!isLevelLoaded || !idle) co_return;
  Log("[LevelManager] Unloading level scene after {}s idle in garage to save resources", GARAGE_IDLE_UNLOAD_DELAY);
  UnloadLevel();
}
