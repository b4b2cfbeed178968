#include "game/shared/startup/ShaderVariantPreloader.h"

#include "engine/assets/Content.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Material.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"
#include "engine/draw/WarmUpShader.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Program.h"
#include "engine/scene/SlicedJob.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(ShaderVariantPreloader)

namespace {

constexpr const char* tutorialSeen = "tutShaderPreload";

std::vector<std::string> MaterialsOf(const std::string& collection) {
  static const auto collections = [] {
    std::map<std::string, std::vector<std::string>> read;
    constexpr const char* file = "settings/shader_collections.json";
    if (const auto text = Content::Read(file)) FromText(*text, file, read);
    return read;
  }();
  const std::vector<std::string>* materials = Lookup(collections, collection);
  if (!materials) LogError("[ShaderVariantPreloader] shader_collections.json has no {}", collection);
  return materials ? *materials : std::vector<std::string>();
}

// The first time after an installation, the city is that of the tutorial.
std::array<const char*, 2> CollectionsOfCity(bool isFirst) { return {isFirst ? "tutorial" : "streetrace", "city"}; }

// Prepares a material for moving or static objects, once for indoor and once for outdoor scenes. The materials are
// kept, otherwise their textures would be loaded again each time.
void Prepare(const std::string& name, bool moving) {
  static std::map<std::tuple<std::string, std::string, bool>, std::shared_ptr<Material>> prepared;
  const std::tuple entry(name, View::IndoorDefine(), moving);
  if (App::headless || prepared.contains(entry)) return;
  Guard("[ShaderVariantPreloader] " + name, [&] {
    prepared[entry] = Material::Load(name);
    WarmUpShader(*prepared[entry], moving);
  });
}

// Graphics drivers cache compiled shaders on disk. On the very first start there are none, and the game would stutter
// for seconds when the city appears. So an invisible second process compiles them while the player is in the garage.
Routine CompileInBackground() {
  constexpr const char* key = "shadersFinishedFor";
  const DeviceProfile& device = Device::Profile();
  const std::string here = fmt::format("{} {} {}", Device::version, device.graphicsName, device.graphicsInterface);
  if (App::headless || App::deterministic || Preferences::GetString(key) == here) co_return;
  Program compiler({"--shaders", "finish"});
  co_await Until([&] { return compiler.Ended().has_value(); });
  Preferences::SetString(key, here);
}

Routine PrepareOverFrames(std::vector<std::string> materials) {
  double frameStart = Time::RealNow();
  for (const std::string& name : materials)
    for (const bool moving : {false, true}) {
      Prepare(name, moving);
      if (Time::RealNow() - frameStart < ShaderVariantPreloader::frameBudget) continue;
      co_await NextFrame();
      frameStart = Time::RealNow();
    }
}

}  // namespace

void ShaderVariantPreloader::OnCreate() {
  Singleton::OnCreate();
  Scene::loaded.Add({this, [](Scene* scene) {
                       if (scene->name == garageSceneName) WarmUp("garage");
                     }});
  Run(WarmupShaderVariantCollection());
}

void ShaderVariantPreloader::WarmUp(const std::string& collection) {
  for (const std::string& name : MaterialsOf(collection))
    for (const bool moving : {false, true}) {
      Prepare(name, moving);
      SlicedJob::YieldPoint();
    }
}

// Draws a piece of street first, because lighting, sky and full-screen effects have their own shaders.
void ShaderVariantPreloader::WarmUpAll() {
  View::SetEnvironment("day");
  auto* street = (new SceneObject("Street"))->Add<MeshRenderer>();
  street->SetMesh(Mesh::Load(pieceOfCity));
  auto* camera = (new SceneObject("Eye"))->Add<Camera>();
  camera->transform->SetWorldPose(street->WorldBounds().Centre() + vec3(0, 20, -20),
                                  quat(vec3(glm::radians(45.f), 0, 0)));
  App::Step(Time::fixedStep);
  for (const bool isFirst : {false, true})
    for (const char* collection : CollectionsOfCity(isFirst)) WarmUp(collection);
}

Routine ShaderVariantPreloader::WarmupShaderVariantCollection() {
  // Not ==, because the stage may already be over when this is checked again.
  co_await Until(
      [] { return QvGameManager::Available() && QvGameManager::Instance()->Stage() >= LoadingStage::ConnectionCheck; });
  Run(CompileInBackground());
  co_await PrepareOverFrames(MaterialsOf("firstLaunch"));
}

Routine ShaderVariantPreloader::WarmUpForLevel(std::string sceneName) {
  if (!Available() || !IsCityScene(sceneName)) co_return;
  const bool isFirst = Preferences::GetInt(tutorialSeen) != 1;
  Preferences::SetInt(tutorialSeen, 1);
  for (const char* collection : CollectionsOfCity(isFirst)) co_await PrepareOverFrames(MaterialsOf(collection));
}
