#include "game/gameplay/LevelManager.h"

#include "game/core/EventManager.h"
#include "game/core/RemoteValues.h"
#include "game/device/performance/SceneLoadOptimizer.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/scene/GarageLightingManager.h"
#include "game/save/player/PlayerInfo.h"
#include "game/startup/LoadingScreen.h"
#include "game/startup/NativeDialog.h"
#include "game/startup/SceneOptimizationConfig.h"
#include "game/startup/ShaderVariantPreloader.h"
#include "game/startup/bundles/AssetManager.h"

REGISTER(LevelManager)

using Tandrel::EventType;

namespace {

constexpr int everyNth = 5;  // frames from one progress report to the next

void Tell(EventType event) { Tandrel::EventManager::Instance()->PropagateEvent(event); }

void SetInGarage(bool inGarage) {
  if (auto* light = GarageLightingManager::Instance()) light->SetInGarage(inGarage);
}

SceneObject* GarageRoot() {
  if (const Scene* scene = Scene::Named(LevelManager::garageSceneName))
    for (SceneObject* root : scene->Roots())
      if (root->tag == "garageScene") return root;
  return nullptr;
}

bool FirstStepsRun() {
  if (!PlayerInfo::Available()) return false;
  return PlayerInfo::Instance()->PlayerTutorialLevel() < 5 || PlayerInfo::Instance()->PlayerTutorialBossLevel() < 1;
}

void DownloadFailed() {
  ShowNativeDialog({"txtAnErrorOccured", "An Error Occured"},
                   {"txtDownloadNeedsSpace",
                    "Please make sure you're connected to the internet and have at least 60mb of free space on your "
                    "device.\nThe game will now close."},
                   {"txtOk", "Ok"}, [] { App::Quit(); });
}

}  // namespace

void LevelManager::OnStart() { isGarageLoaded = isLevelLoaded = isLevelLoading = false; }

void LevelManager::ShowProgress(float now, const std::string& text) {
  progress = now;
  if (loadingProgressBar) loadingProgressBar->UpdateProgress(progress, text);
}

void LevelManager::ShowLoading(bool shown) {
  if (loadingScene) loadingScene->SetActive(shown);
}

// The garage
void LevelManager::LoadGarage(Action<> onLoadComplete) {
  if (isGarageLoaded) {
    SetInGarage(true);
    if (!cachedGarageScene) cachedGarageScene = GarageRoot();
    if (cachedGarageScene) {
      Tell(EventType::GarageLoading);
      cachedGarageScene->SetActive(true);
      Tell(EventType::GarageLoaded);
      StartGarageIdleUnloadTimer();
      return onLoadComplete();
    }
    LogError("Garage has already loaded. but not found. try to load it anyway.");
    isGarageLoaded = false;
  }
  _garageLoadCallbacks.push_back(std::move(onLoadComplete));
  if (_garageLoadCoroutine) return;
  _garageLoadCoroutine = Run(LoadGarageScene({this, &LevelManager::CompleteGarageLoad}));
}

void LevelManager::CompleteGarageLoad() {
  _garageLoadCoroutine = {};
  for (const Action<>& callback : std::exchange(_garageLoadCallbacks, {})) Guard("[LevelManager] garage", callback);
}

// The cars that come later, which the player may be asked about first.
Routine LevelManager::FetchAdditionalCars() {
  AssetManager* assets = AssetManager::Available() ? AssetManager::Instance() : nullptr;
  const bool firstStepsOver = GameplayManager::IsTutorialShown(), asks = Remote().UseAdditionalBundlesPrompt == 1;
  if (!assets || assets->HasLoadedAdditionalCarsBundle()) co_return;
  if (!firstStepsOver && Remote().UseAdditionalBundlesPrompt != 0) co_return;
  if (!asks && _downloadingAdditionalCarsBundleAsync) co_return;

  struct Download {
    bool accepted = false, loaded = false;
  };
  const auto download = std::make_shared<Download>();
  const auto begin = [this, assets, download, asks] {
    download->accepted = true;
    assets->DownloadAdditionalCarsBundle({this, [this, download, asks](bool success) {
                                            if (!success) return DownloadFailed();
                                            ShowProgress(1);
                                            if (!asks) return void(download->loaded = true);
                                            ShowNativeDialog({"txtDownloadComplete", "Download Complete"},
                                                             {"txtThankYouForWaiting", "Thank you for waiting."},
                                                             {"txtContinue", "Continue"},
                                                             [download] { download->loaded = true; });
                                          }});
  };
  if (asks) {
    ShowNativeDialog({"txtAdditionalData", "Additional Data Must Be Downloaded"},
                     {"txtNeedsSpace", "Please make sure you have at least 60mb of space on your device."},
                     {"txtDownload", "DOWNLOAD"}, begin);
    co_await Until([download] { return download->accepted; });
  } else {
    _downloadingAdditionalCarsBundleAsync = true;
    begin();
    if (!firstStepsOver) co_return;
  }
  float progress = 0;  // nobody knows the true one
  for (int frame = 0; !download->loaded; ++frame) {
    if (frame % everyNth == 0) ShowProgress(progress, "Downloading Content...");
    if (progress <= 0.8f) progress += 0.005f;
    co_await NextFrame();
  }
}

Routine LevelManager::LoadGarageScene(Action<> onLoadComplete) {
  SetInGarage(true);
  Tell(EventType::GarageLoading);
  if (SceneLoadOptimizer* optimizer = SceneLoadOptimizer::Instance()) {
    optimizer->OptimizeInGameObjectsForGarageLoad();
    if (FirstStepsRun()) Run(ReactivateAfterOptimization());
  } else {
    LogWarning("SceneLoadOptimizer not available. Skipping deferred deactivation optimization.");
  }
  ShowLoading(true);
  co_await FetchAdditionalCars();

  const std::shared_ptr<SceneLoad> load = Scene::Load(garageSceneName, true, true);
  for (; !load->Ready(); co_await NextFrame()) ShowProgress(load->Progress());
  load->Activate();
  for (int frames = 0; !load->Done(); ++frames) {
    if (frames % everyNth == 0) ShowProgress(0.9f + 0.1f * std::min(1.f, float(frames) * 0.01f));
    co_await NextFrame();
  }
  ShowLoading(false);
  isGarageLoaded = true;
  cachedGarageScene = GarageRoot();
  if (auto* light = GarageLightingManager::Instance()) light->CacheGarageLighting();
  Tell(EventType::GarageLoaded);
  StartGarageIdleUnloadTimer();
  onLoadComplete();
}

Routine LevelManager::ReactivateAfterOptimization() {
  co_await Seconds(1);
  if (SceneLoadOptimizer* optimizer = SceneLoadOptimizer::Instance()) optimizer->ReactivateInGameObjectsForTutorial();
}

void LevelManager::UnloadGarage() {
  StopGarageIdleUnloadTimer();
  if (auto* light = GarageLightingManager::Instance()) {
    light->SetInGarage(false);
    if (isLevelLoaded) light->RestoreLevelLighting();
  }
  if (cachedGarageScene) cachedGarageScene->SetActive(false);
  if (!isGarageLoaded) return;
  Scene::Unload(Scene::Named(garageSceneName));
  isGarageLoaded = false;
  cachedGarageScene = nullptr;
}

// The city
void LevelManager::LoadLevel(int) {
  StopGarageIdleUnloadTimer();
  if (isLevelLoading) return;
  const std::string name = SceneOptimizationConfig::GetLevelSceneName(std::string(citySceneName));
  if (isLevelLoaded && currentLevelName == name) {
    Tell(EventType::LevelLoading);
    return Tell(EventType::LevelLoaded);
  }
  Run(LoadLevelScene(name, isLevelLoaded));
  currentLevelName = name;
}

Routine LevelManager::LoadLevelScene(std::string sceneName, bool replacing) {
  const std::string previous = currentLevelName;
  isLevelLoaded = false;
  isLevelLoading = true;
  co_await NextFrame();
  Tell(EventType::LevelLoading);
  ShowLoading(true);
  co_await NextFrame();
  if (replacing) cityUnload = Scene::Unload(Scene::Named(previous));
  if (cityUnload) co_await cityUnload;

  const std::shared_ptr<SceneLoad> load = Scene::Load(sceneName, true);
  for (; !load->Done(); co_await NextFrame()) ShowProgress(load->Progress());
  co_await ShaderVariantPreloader::WarmUpForLevel(sceneName);
  ShowLoading(false);
  Scene::SetActive(Scene::Named(sceneName));
  isLevelLoaded = true;
  isLevelLoading = false;
  if (auto* light = GarageLightingManager::Instance()) light->OnSceneLoaded(std::string(citySceneName));
  Tell(EventType::LevelLoaded);
}

void LevelManager::UnloadLevel() {
  if (!isLevelLoaded) return;
  if (Scene* base = Scene::Named("game_base")) {
    Scene::SetActive(base);
    Log("[LevelManager] UnloadLevel: Set game_base as active scene before unloading gameplay level");
  } else {
    LogWarning("[LevelManager] UnloadLevel: game_base scene not found or not loaded!");
  }
  cityUnload = Scene::Unload(Scene::Named(currentLevelName));
  isLevelLoaded = false;
}

void LevelManager::StartGarageIdleUnloadTimer() {
  StopGarageIdleUnloadTimer();
  garageIdleUnloadCoroutine = Run(GarageIdleUnloadLevel());
}
void LevelManager::StopGarageIdleUnloadTimer() { garageIdleUnloadCoroutine.Stop(); }

Routine LevelManager::GarageIdleUnloadLevel() {
  co_await Seconds(GARAGE_IDLE_UNLOAD_DELAY);
  if (!isLevelLoaded) co_return;
  Log("[LevelManager] Unloading level scene after 30s idle in garage to save resources");
  UnloadLevel();
}
