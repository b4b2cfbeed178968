#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A scene that is loading. Await it in a routine or poll it.
class SceneLoad {
 public:
  static constexpr float readyProgress = 0.9f;  // progress while waiting for Activate()
  std::string scene;
  bool single = true;  // replaces the loaded scenes
  bool hold = false;   // stops at `readyProgress` until Activate() is called
  float Progress() const { return progress; }
  bool Ready() const { return progress >= readyProgress; }  // with `hold`, it only needs to be activated
  bool Done() const { return done; }
  bool Failed() const { return failed; }
  void Activate() { hold = false; }

 private:
  friend class Scene;
  float progress = 0;
  bool done = false, failed = false;
};

// A loaded scene, which owns its objects. Read from content/scenes/NAME.json: {"objects": [node, …]}, see Template.h.
class Scene final : public Object {
 public:
  explicit Scene(std::string name) : name(std::move(name)) {}
  const std::string name;
  const std::vector<SceneObject*>& Roots() const { return roots; }
  int Index() const;  // in the list of content/scenes.json; −1 if it isn't listed

  // An additive scene joins the loaded ones. Any other replaces them: they are destroyed before it is created.
  static std::shared_ptr<SceneLoad> Load(std::string_view name, bool additive = false, bool hold = false);
  static Scene* LoadNow(std::string_view name, bool additive = false);  // for start-up and tests only, not for handlers
  static Task<> Unload(Scene* scene);                                   // starts in the next frame and may take several
  static Scene* Active();
  static void SetActive(Scene* scene);
  static Scene* Named(std::string_view name);
  static const std::vector<std::unique_ptr<Scene>>& All();
  // Also true for some frames after a scene has loaded, because it still changes, for example in OnStart.
  static bool AnyLoading(int settlingFrames = 3);
  static Scene* Persistent();   // holds the objects that survive scene loads
  static Event<Scene*> loaded;  // raised after OnEnable and before OnStart of its components

 private:
  friend struct Lifecycle;
  friend class App;
  static Scene* Create(std::string name, const Json& json, bool additive);
  static void DestroyScene(Scene* scene);  // with its objects
  static void StepLoads();
  static bool StepLoad(size_t index);
  static void DestroyAll();
  std::vector<SceneObject*> roots;  // owned
};

}  // namespace engine
