#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// Creates, enables, updates, disables and destroys components, and calls their handlers. For the engine's own files
// only.
struct Lifecycle {
  // The order in which components are called: by the `order` of their class, then by creation. Lower is earlier.
  struct CallOrder {
    int order;
    uint64_t sequence;
    auto operator<=>(const CallOrder&) const = default;
  };
  static CallOrder CallOrderOf(const Component& component) { return {component.GetType().order, component.sequence}; }
  static bool ComesFirst(const Component* a, const Component* b) { return CallOrderOf(*a) < CallOrderOf(*b); }

  // Updates which objects are active. Calls OnDisable on components that have become inactive, then every OnCreate and
  // then every OnEnable on those that have become active.
  static void Refresh(const std::vector<SceneObject*>& trees);
  static void Refresh(SceneObject* tree) { Refresh(std::vector<SceneObject*>{tree}); }
  static void Added(Component* component);    // makes Find() return it
  static void Begin(Component* component);    // when added to an active object: calls OnCreate and OnEnable
  static void Enabled(Component* component);  // call after its `enabled` flag has changed

  static void RunStarts();
  static void RunPhase(Handler handler);  // for one of `phases` in Lifecycle.cpp
  template <class F>
  static void CallAll(Handler handler, F&& call);  // for Pause, Focus and Quit: calls active components in order

  static void Destroy(Object* target);
  static void RunDelayedDestroys();
  static void FreeDestroyed();  // calls OnDisable and OnDestroy on everything that was destroyed, then frees it

  // Trees are built asleep, so that everything in them is complete before the first handler runs.
  static SceneObject* Make(std::string name, SceneObject* parent, bool isUI);
  static SceneObject* Make(const SceneObject& source, SceneObject* parent);  // without components and children
  // A component of the original's root is copied as one of `subclasses` if that derives from its class.
  static SceneObject* CopyAsleep(const SceneObject* original, SceneObject* parent,
                                 const std::vector<const Type*>& subclasses = {});
  static void WakeTrees(const std::vector<SceneObject*>& trees);
  // Creating a scene may take several frames. Its components get no OnStart and no per-frame calls until it is
  // complete, so that all of them start together.
  static void HoldBack(const Scene* scene);  // null: starts those that were held back
  static void Move(SceneObject* root, Scene* scene);
  static void SetScene(SceneObject* tree, Scene* scene);            // only sets what GetScene() returns, see Move()
  static std::vector<SceneObject*>& Siblings(SceneObject* object);  // the list that contains the object
  static std::vector<Component*> InOrder(Handler handler);          // components with this handler, in call order
  template <class F>
  static void Guarded(const Component* component, std::string_view what, F&& call) {
    try {
      call();
    } catch (...) {
      Failed(*component, what);
    }
  }

 private:
  static void Failed(const Component& component, std::string_view what);  // logs the exception of a catch block
  // Wake() and Sleep() call OnEnable and OnDisable. Join() and Leave() start and end the component's per-frame calls.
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
