#include "engine/scene/Scene.h"

#include "engine/assets/Content.h"
#include "engine/base/Task.h"
#include "engine/platform/Memory.h"  // up: prepares memory for a scene before it is created
#include "engine/scene/App.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SlicedJob.h"
#include "engine/scene/TemplateReader.h"
#include "engine/scene/Watchdog.h"

namespace engine {
namespace {

struct Loading {
  std::shared_ptr<SceneLoad> load;
  Task<Json> json;
  std::shared_ptr<SlicedJob> creation;  // set once `json` has been read
};

std::vector<std::unique_ptr<Scene>> scenes;
Ref<Scene> active;
std::vector<Loading> loading;
std::vector<std::unique_ptr<SlicedJob>> unloading;  // oldest first
int64_t lastLoadedFrame = -100;                     // the frame in which the last scene finished loading

// Milliseconds per frame that may be spent on creating or destroying a scene. If frames are slow, this is a fraction of
// their time, so that the work takes fewer of them.
float FrameBudget() {
  constexpr float visibleBudget = 7, coveredBudget = 28, slowFrameFraction = 0.3f;
  if (App::deterministic) return INFINITY;
  const float budget = SlicedJob::screenCovered ? coveredBudget : visibleBudget;
  return std::max(budget, Time::unscaledDelta * 1000 * slowFrameFraction);
}

// The real progress is unknown, so the progress bar slows down towards the end of each stage.
void Creep(float& progress, float end) { progress += (end - progress) * 0.03f; }

Json ReadScene(const std::string& name) {
  const std::string file = "scenes/" + name + ".json";
  return ParseJson(Content::ReadOrThrow(file), file);
}

const std::vector<std::string>& SceneNames() {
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
bool Scene::AnyLoading(int settlingFrames) {
  return !loading.empty() || Time::frame < lastLoadedFrame + settlingFrames;
}

Scene* Scene::Persistent() {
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
  const auto at = std::find(SceneNames().begin(), SceneNames().end(), name);
  return at == SceneNames().end() ? -1 : int(at - SceneNames().begin());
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
  if (!SlicedJob::screenCovered) Memory::Prefault();  // avoids long frames while players can see them
  loading.push_back({load, Task<Json>::Run([name = std::string(name)] { return ReadScene(name); })});
  return load;
}

Scene* Scene::LoadNow(std::string_view name, bool additive) {
  return Create(std::string(name), ReadScene(std::string(name)), additive);
}

// Destroys the scenes that it replaces, and calls their OnDestroy handlers, before creating the new one.
Scene* Scene::Create(std::string name, const Json& json, bool additive) {
  const Watchdog::Pause whileCreating;
  if (!additive)
    while (!scenes.empty()) DestroyScene(scenes.back().get());
  Scene* scene = scenes.emplace_back(std::make_unique<Scene>(std::move(name))).get();
  if (!additive) active = scene;
  App::BeginScene();
  Lifecycle::HoldBack(scene);
  const Finally complete([] { Lifecycle::HoldBack(nullptr); });
  TemplateReader reader;
  const std::vector<SceneObject*> roots = reader.Read(json.at("objects"), scene);
  for (const std::string& fault : reader.errors) LogError("[Scene] {}: {}", scene->name, fault);
  Lifecycle::WakeTrees(roots);
  loaded.Raise(scene);
  return scene;
}

void Scene::DestroyScene(Scene* scene) {
  // OnDestroy handlers may create new objects, whose handlers may create more. Objects that are still left after
  // several rounds outlive the scene.
  for (int round = 0; round < 8 && !scene->roots.empty(); ++round) {
    const std::vector<SceneObject*> roots = scene->roots;
    for (SceneObject* root : roots) Lifecycle::Destroy(root);
    Lifecycle::FreeDestroyed();
  }
  while (!scene->roots.empty()) Lifecycle::Move(scene->roots.front(), Persistent());
  std::erase_if(scenes, [&](const auto& s) { return s.get() == scene; });
}

Task<> Scene::Unload(Scene* scene) {
  const auto unloaded = Task<>::Begin();
  unloading.push_back(std::make_unique<SlicedJob>([scene = Ref<Scene>(scene), unloaded] {
    if (scene) Guard("[Scene] " + scene->name, [&] { DestroyScene(scene.Get()); });
    unloaded.Complete({});
  }));
  return unloaded;
}

// Unloads scenes first, to make room for those that are loading.
void Scene::StepLoads() {
  while (!unloading.empty()) {
    if (!unloading.front()->Continue(FrameBudget())) return;
    unloading.erase(unloading.begin());
  }
  for (size_t i = 0; i < loading.size();)
    if (!StepLoad(i)) ++i;
}

// Returns whether the scene has finished loading. It is then removed from `loading`.
bool Scene::StepLoad(size_t index) {
  const std::shared_ptr<SceneLoad> load = loading[index].load;
  const Task<Json>& json = loading[index].json;
  while (App::deterministic && !json.Done()) std::this_thread::yield();
  if (!json.Done()) {
    Creep(load->progress, 0.5f);
    return false;
  }
  if (load->hold) {
    load->progress = SceneLoad::readyProgress;
    if (json.Succeeded()) return false;  // a failure is reported at once, below
  }
  if (!loading[index].creation) {
    // One after the other, because a scene that replaces the others would destroy a half-created one.
    if (std::ranges::any_of(loading, [](const Loading& one) { return one.creation != nullptr; })) return false;
    loading[index].creation = std::make_shared<SlicedJob>([load, json] {
      load->failed = !Guard("[Scene] " + load->scene, [&] { Create(load->scene, json.Value(), !load->single); });
    });
  }
  // Copy the pointer: a handler of the new scene may load another one, which reallocates `loading`.
  std::shared_ptr<SlicedJob> creation = loading[index].creation;
  if (!creation->Continue(FrameBudget())) {
    Creep(load->progress, 1);
    return false;
  }
  std::erase_if(loading, [&](const Loading& one) { return one.creation == creation; });
  load->progress = 1;
  load->done = true;
  lastLoadedFrame = Time::frame;
  // The JSON of a city is so large that freeing it would take several frames, so another thread does it.
  Task<>::Run([creation = std::move(creation)] { return std::monostate(); });
  return true;
}

void Scene::DestroyAll() {
  loading.clear();
  for (const auto& one : std::exchange(unloading, {})) one->Continue(INFINITY);
  while (!scenes.empty()) DestroyScene(scenes.back().get());
  const std::vector<SceneObject*> kept = Persistent()->roots;
  for (SceneObject* root : kept) Lifecycle::Destroy(root);
  Lifecycle::FreeDestroyed();
}

}  // namespace engine
