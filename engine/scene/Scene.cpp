#include "engine/scene/Scene.h"

#include "engine/assets/Content.h"
#include "engine/base/Task.h"
#include "engine/platform/Memory.h"
#include "engine/platform/Watchdog.h"
#include "engine/scene/App.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/Slices.h"
#include "engine/scene/TemplateReader.h"

namespace engine {
namespace {

struct Loading {
  std::shared_ptr<SceneLoad> load;
  Task<Json> text;
  std::shared_ptr<Slices> making;  // once the text is there
};

std::vector<std::unique_ptr<Scene>> scenes;
Ref<Scene> active;
std::vector<Loading> loading;
std::vector<std::unique_ptr<Slices>> leaving;  // scenes that go, the oldest first
int64_t lastLoaded = -100;                     // the frame in which the last scene was complete

// How many milliseconds of a frame may go into making or destroying a scene. Where frames are slow anyway, a player
// would rather wait for fewer of them.
float ShareOfFrame() {
  constexpr float least = 7, whileUnseen = 28, ofSlowOnes = 0.3f;
  return App::steady ? INFINITY
                     : std::max(Slices::unseen ? whileUnseen : least, Time::unscaledDelta * 1000 * ofSlowOnes);
}

// Nobody knows how long a scene takes: progress runs ever slower towards the end of a stage.
void Creep(float& progress, float end) { progress += (end - progress) * 0.03f; }

Json ReadScene(const std::string& name) {
  const std::string file = "scenes/" + name + ".json";
  return ParseJson(Content::Need(file), file);
}

const std::vector<std::string>& Listed() {
  static const std::vector<std::string> names = [] {
    std::vector<std::string> read;
    if (const auto text = Content::Read("scenes.json")) FromText(*text, "scenes.json", read);
    return read;
  }();
  return names;
}

}  // namespace

Event<Scene*> Scene::loaded;

const std::vector<std::unique_ptr<Scene>>& Scene::All() { return scenes; }
bool Scene::AnyLoading() {
  constexpr int settling = 3;  // frames in which what is new finds its place
  return !loading.empty() || Time::frame < lastLoaded + settling;
}

Scene* Scene::Kept() {
  static Scene* kept = new Scene("kept");
  return kept;
}

Scene* Scene::Active() {
  if (!active) {
    if (scenes.empty()) scenes.push_back(std::make_unique<Scene>("empty"));
    active = scenes.back().get();
  }
  return active.Get();
}

void Scene::SetActive(Scene* scene) { active = scene; }

int Scene::Index() const {
  const auto at = std::find(Listed().begin(), Listed().end(), name);
  return at == Listed().end() ? -1 : int(at - Listed().begin());
}

Scene* Scene::Named(std::string_view name) {
  for (const auto& scene : scenes)
    if (scene->name == name) return scene.get();
  return nullptr;
}

std::shared_ptr<SceneLoad> Scene::Load(std::string_view name, bool additive, bool hold) {
  auto load = std::make_shared<SceneLoad>();
  load->scene = name;
  load->single = !additive;
  load->hold = hold;
  if (!Slices::unseen) Memory::MakeReady();
  loading.push_back({load, Task<Json>::Run([name = std::string(name)] { return ReadScene(name); })});
  return load;
}

Scene* Scene::LoadNow(std::string_view name, bool additive) {
  return Create(std::string(name), ReadScene(std::string(name)), additive);
}

// The scenes that it replaces are destroyed, with their last handlers, before the new one is created.
Scene* Scene::Create(std::string name, const Json& text, bool additive) {
  const Watchdog::Rest expected;
  if (!additive)
    while (!scenes.empty()) Empty(scenes.back().get());
  Scene* scene = scenes.emplace_back(std::make_unique<Scene>(std::move(name))).get();
  if (!additive) active = scene;
  App::BeginScene();
  Lifecycle::HoldBack(scene);
  const Finally complete([] { Lifecycle::HoldBack(nullptr); });
  TemplateReader reader;
  const std::vector<SceneObject*> roots = reader.Read(text.at("objects"), scene);
  for (const std::string& fault : reader.errors) LogError("[Scene] {}: {}", scene->name, fault);
  Lifecycle::WakeTrees(roots);
  loaded.Raise(scene);
  return scene;
}

void Scene::Empty(Scene* scene) {
  // Last handlers may make new objects, and theirs may make more. What is still there after some rounds outlives the
  // scene.
  for (int round = 0; round < 8 && !scene->roots.empty(); ++round) {
    const std::vector<SceneObject*> roots = scene->roots;
    for (SceneObject* root : roots) Lifecycle::Destroy(root);
    Lifecycle::Bury();
  }
  while (!scene->roots.empty()) Lifecycle::Move(scene->roots.front(), Kept());
  std::erase_if(scenes, [&](const auto& s) { return s.get() == scene; });
}

Task<> Scene::Unload(Scene* scene) {
  const auto unloaded = Task<>::Begin();
  leaving.push_back(std::make_unique<Slices>([scene = Ref<Scene>(scene), unloaded] {
    if (scene) Guard("[Scene] " + scene->name, [&] { Empty(scene.Get()); });
    unloaded.Complete({});
  }));
  return unloaded;
}

// Scenes are unloaded first, to make room for those that load.
void Scene::StepLoads() {
  while (!leaving.empty()) {
    const std::unique_ptr<Slices>& first = leaving.front();
    if (!first->Continue(ShareOfFrame())) return;
    leaving.erase(leaving.begin());
  }
  for (size_t i = 0; i < loading.size();) {
    const std::shared_ptr<SceneLoad> load = loading[i].load;
    while (App::steady && !loading[i].text.Done()) std::this_thread::yield();
    if (!loading[i].text.Done()) Creep(load->progress, 0.5f);
    if (load->hold && loading[i].text.Done()) load->progress = SceneLoad::held;
    if (!loading[i].text.Done() || (load->hold && loading[i].text.Succeeded())) {  // a failure is told at once
      ++i;
      continue;
    }
    if (!loading[i].making)
      loading[i].making = std::make_shared<Slices>([load, text = loading[i].text] {
        load->failed = !Guard("[Scene] " + load->scene, [&] { Create(load->scene, text.Value(), !load->single); });
      });
    // A copy: a handler of the new scene may load a further one, and then what is in `loading` moves.
    std::shared_ptr<Slices> making = loading[i].making;
    if (!making->Continue(ShareOfFrame())) {
      Creep(load->progress, 1);
      ++i;
      continue;
    }
    std::erase_if(loading, [&](const Loading& one) { return one.making == making; });
    load->progress = 1;
    load->done = true;
    lastLoaded = Time::frame;
    // The text of a city is so long that freeing it would take several frames: another thread does it.
    Task<>::Run([making = std::move(making)] { return std::monostate(); });
  }
}

void Scene::DestroyAll() {
  loading.clear();
  for (const auto& one : std::exchange(leaving, {})) one->Continue(INFINITY);
  while (!scenes.empty()) Empty(scenes.back().get());
  const std::vector<SceneObject*> kept = Kept()->roots;
  for (SceneObject* root : kept) Lifecycle::Destroy(root);
  Lifecycle::Bury();
}

}  // namespace engine
