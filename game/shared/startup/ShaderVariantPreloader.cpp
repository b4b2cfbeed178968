#include "game/shared/startup/ShaderVariantPreloader.h"

#include "engine/assets/Content.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Material.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/OutOfSight.h"
#include "engine/draw/View.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Program.h"
#include "engine/scene/Slices.h"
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

// The first city that an installation sees is the tutorial's.
std::array<const char*, 2> CollectionsOfCity(bool isFirst) { return {isFirst ? "tutorial" : "streetrace", "city"}; }

// Prepares each material once for each kind of place. They are kept, or their pictures would be read again and again.
void Prepare(const std::string& name, bool moves) {
  static std::map<std::tuple<std::string, std::string, bool>, std::shared_ptr<Material>> prepared;
  const std::tuple what(name, View::PlaceDefine(), moves);
  if (App::headless || prepared.contains(what)) return;
  Guard("[ShaderVariantPreloader] " + name, [&] {
    prepared[what] = Material::Load(name);
    DrawOutOfSight(*prepared[what], moves);
  });
}

// Graphics drivers keep finished shaders on the disk. At the very first start there are none, and the way to the city
// would stutter for seconds: this program runs once more, unseen, and finishes them while the player looks at his
// garage.
Routine FinishBesideTheGame() {
  constexpr const char* key = "shadersFinishedFor";
  const DeviceProfile& device = Device::Profile();
  const std::string here = fmt::format("{} {} {}", Device::version, device.graphicsName, device.graphicsInterface);
  if (App::headless || App::steady || Preferences::GetString(key) == here) co_return;
  Program finishing({"--shaders", "finish"});
  co_await Until([&] { return finishing.Ended().has_value(); });
  Preferences::SetString(key, here);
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
  Scene::loaded.Add({this, [](Scene* scene) {
                       if (scene->name == garageSceneName) WarmUp("garage");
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

// Draws some street first: light, sky and the effects over the whole picture have shaders of their own.
void ShaderVariantPreloader::WarmUpAll() {
  View::SetEnvironment("day");
  auto* street = (new SceneObject("Street"))->Add<MeshRenderer>();
  street->SetMesh(Mesh::Load(pieceOfCity));
  auto* eye = (new SceneObject("Eye"))->Add<Camera>();
  eye->transform->SetWorldPose(street->WorldBounds().Centre() + vec3(0, 20, -20), quat(vec3(glm::radians(45.f), 0, 0)));
  App::Step(Time::fixedStep);
  for (const bool isFirst : {false, true})
    for (const char* collection : CollectionsOfCity(isFirst)) WarmUp(collection);
}

Routine ShaderVariantPreloader::WarmupShaderVariantCollection() {
  // The connection may have been checked before anybody looks again.
  co_await Until(
      [] { return QvGameManager::Available() && QvGameManager::Instance()->Stage() >= LoadingStage::ConnectionCheck; });
  Run(FinishBesideTheGame());
  co_await PrepareOverFrames(MaterialsOf("firstLaunch"));
}

Routine ShaderVariantPreloader::WarmUpForLevel(std::string sceneName) {
  if (!Available() || !IsCityScene(sceneName)) co_return;
  const bool isFirst = Preferences::GetInt(tutorialSeen) != 1;
  Preferences::SetInt(tutorialSeen, 1);
  for (const char* collection : CollectionsOfCity(isFirst)) co_await PrepareOverFrames(MaterialsOf(collection));
}
