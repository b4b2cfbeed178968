#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// How objects wake, are called each frame, fall asleep and are destroyed. Only the engine's own files use it.
struct Lifecycle {
  // When a component is called: lower is earlier, by the class's order, then by the order of creation.
  struct Place {
    int order;
    uint64_t sequence;
    auto operator<=>(const Place&) const = default;
  };
  static Place PlaceOf(const Component& component) { return {component.GetType().order, component.sequence}; }
  static bool ComesFirst(const Component* a, const Component* b) { return PlaceOf(*a) < PlaceOf(*b); }

  // Every OnCreate of the tree, then every OnEnable, for all that has become active; or OnDisable for what has not.
  static void Refresh(const std::vector<SceneObject*>& trees);
  static void Refresh(SceneObject* tree) { Refresh(std::vector<SceneObject*>{tree}); }
  static void Added(Component* component);    // known to Find from now on
  static void Begin(Component* component);    // added to an active object
  static void Enabled(Component* component);  // its enabled flag changed

  static void RunStarts();
  static void RunPhase(Handler handler);  // one of those in `phases`, Lifecycle.cpp
  template <class F>
  static void CallAll(Handler handler, F&& call);  // Pause, Focus, Quit: in order, active ones

  static void Destroy(Object* target);
  static void DestroyWhatIsDue();
  static void Bury();  // last handlers of what was destroyed, then the memory

  // Trees are built asleep, so that everything in them is complete before the first handler runs.
  static SceneObject* Make(std::string name, SceneObject* parent, bool flat);
  static SceneObject* Make(const SceneObject& like, SceneObject* parent);
  // Where a class in `refined` derives from that of one of the root's components, the copy gets it instead.
  static SceneObject* CopyAsleep(const SceneObject* original, SceneObject* parent,
                                 const std::vector<const Type*>& refined = {});
  static void WakeTrees(const std::vector<SceneObject*>& trees);
  // While a scene is being made over several frames, no component in it is called each frame: all begin together.
  static void HoldBack(const Scene* scene);  // none: those that waited begin
  static void Move(SceneObject* root, Scene* scene);
  static void SetScene(SceneObject* tree, Scene* scene);
  static std::vector<SceneObject*>& Siblings(SceneObject* object);
  static std::vector<Component*> InOrder(Handler handler);
  template <class F>
  static void Guarded(const Component* component, std::string_view what, F&& call) {
    try {
      call();
    } catch (...) {
      Failed(*component, what);
    }
  }

 private:
  static void Failed(const Component& component, std::string_view what);  // inside a catch
  static void Wake(Component* component);
  static void Sleep(Component* component);
  static void Join(Component* component);
  static void Leave(Component* component);
};

template <class F>
void Lifecycle::CallAll(Handler handler, F&& call) {
  for (const Ref<Component> component : InOrder(handler))
    if (component && component->Active()) Guarded(component.Get(), NameOf(handler), [&] { call(*component); });
}

}  // namespace engine
