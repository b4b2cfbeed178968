#include "game/startup/ShaderVariantPreloader.h"

#include "engine/assets/Content.h"
#include "engine/draw/Material.h"
#include "engine/draw/OutOfSight.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Slices.h"
#include "game/startup/QvGameManager.h"

REGISTER(ShaderVariantPreloader)

namespace {

constexpr const char *tutorialSeen = "tutShaderPreload", *garageScene = "garageV2_lightBake";

std::vector<std::string> MaterialsOf(const std::string& collection) {
  static const auto collections = [] {
    std::map<std::string, std::vector<std::string>> read;
    constexpr const char* file = "settings/shader_collections.json";
    if (const auto text = Content::Read(file)) FromText(*text, file, read);
    return read;
  }();
  return LookupOr(collections, collection, {});
}

void Prepare(const std::string& name, bool moves) {
  if (App::headless) return;
  Guard("[ShaderVariantPreloader] " + name, [&] { DrawOutOfSight(*Material::Load(name), moves); });
}

Routine PrepareOverFrames(std::vector<std::string> materials) {
  double frameStart = Time::RealNow();
  for (const std::string& name : materials)
    for (const bool moves : {false, true}) {
      Prepare(name, moves);
      if (Time::RealNow() - frameStart < ShaderVariantPreloader::frameBudget) continue;
      co_await NextFrame();
      frameStart = Time::RealNow();
    }
}

}  // namespace

void ShaderVariantPreloader::OnCreate() {
  Singleton::OnCreate();
  Scene::loaded.Add({this, [this](Scene* scene) {
                       if (scene->name == garageScene) WarmUp("garage");
                     }});
  Run(WarmupShaderVariantCollection());
}

void ShaderVariantPreloader::WarmUp(const std::string& collection) {
  for (const std::string& name : MaterialsOf(collection))
    for (const bool moves : {false, true}) {
      Prepare(name, moves);
      Slices::Point();
    }
}

Routine ShaderVariantPreloader::WarmupShaderVariantCollection() {
  co_await Until(
      [] { return QvGameManager::Available() && QvGameManager::Instance()->Stage() == LoadingStage::ConnectionCheck; });
  co_await PrepareOverFrames(MaterialsOf("firstLaunch"));
}

// The first city that an installation sees is the tutorial's.
Routine ShaderVariantPreloader::WarmUpForLevel(std::string sceneName) {
  if (!Available() || !IsCityScene(sceneName)) co_return;
  const char* collection = Preferences::GetInt(tutorialSeen) == 1 ? "streetrace" : "tutorial";
  Preferences::SetInt(tutorialSeen, 1);
  co_await PrepareOverFrames(MaterialsOf(collection));
  co_await PrepareOverFrames(MaterialsOf("city"));
}
