#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A scene being loaded: await it in a routine, or watch it. With `hold` set it stops at `held` until Activate().
class SceneLoad {
 public:
  static constexpr float held = 0.9f;  // the progress of one that waits for Activate()
  std::string scene;
  bool single = true, hold = false;
  float Progress() const { return progress; }
  bool Ready() const { return progress >= held; }  // waits only for its activation
  bool Done() const { return done; }
  bool Failed() const { return failed; }
  void Activate() { hold = false; }

 private:
  friend class Scene;
  float progress = 0;
  bool done = false, failed = false;
};

// A loaded scene: the objects that come and go with it. Files: content/scenes/NAME.json, {"objects": [node, …]}.
class Scene final : public Object {
 public:
  explicit Scene(std::string name) : name(std::move(name)) {}
  const std::string name;
  const std::vector<SceneObject*>& Roots() const { return roots; }
  int Index() const;  // its place in the list of content/scenes.json; −1 when it is not there

  // A single scene replaces all others, which are destroyed before it is created; an additive one joins them.
  static std::shared_ptr<SceneLoad> Load(std::string_view name, bool additive = false, bool hold = false);
  static Scene* LoadNow(std::string_view name, bool additive = false);  // for start-up and tests, not for handlers
  static Task<> Unload(Scene* scene);  // begins with the next frame, and may take several
  static Scene* Active();
  static void SetActive(Scene* scene);
  static Scene* Named(std::string_view name);
  static const std::vector<std::unique_ptr<Scene>>& All();
  static bool AnyLoading();     // also for some frames after it is complete
  static Scene* Kept();         // holds what survives scene loads
  static Event<Scene*> loaded;  // after OnEnable, before OnStart

 private:
  friend struct Lifecycle;
  friend class App;
  static Scene* Create(std::string name, const Json& text, bool additive);
  static void Empty(Scene* scene);  // and forget it
  static void StepLoads();
  static void DestroyAll();
  std::vector<SceneObject*> roots;  // owned
};

}  // namespace engine
