#pragma once
#include <memory>

#include "engine/base/Event.h"
#include "engine/base/Members.h"
#include "engine/base/Routine.h"
#include "engine/base/Time.h"

namespace engine {

class SceneObject;
class Transform;
class Collider;
struct Collision;

// Handlers that are only called on classes that override them. Each has a bit in Type::handlers.
#define RV_HANDLERS                                                                                            \
  FixedUpdate, Update, LateUpdate, Pause, Focus, Quit, TriggerEnter, TriggerStay, TriggerExit, CollisionEnter, \
      CollisionStay, CollisionExit, Seen, Resize
enum class Handler { RV_HANDLERS };

// Gives a scene object its behaviour. All game code is written as components:
//
//   class Coin : public Component {                                  // Coin.h
//    public:
//     int worth = 1;
//     Ref<SoundSource> bell;
//     MEMBERS(Coin, Component, worth, bell)
//     void OnTriggerEnter(Collider&) override { bell->Play(); }
//   };
//   REGISTER(Coin)                                                   // Coin.cpp
//
//   { "with": { "Coin": { "worth": 5, "bell": "Bell" },              // content/templates/coin.json, see Template.h
//               "SphereCollider": { "isTrigger": true } },
//     "children": [ { "name": "Bell", "with": { "SoundSource": { "clip": "coins" } } } ] }
//
//   TestApp app;                                                     // a test, see App.h
//   Coin* coin = Copy(Template::Load("coin")->Get<Coin>());
//   app.Run(1);
//
// Its handlers, in the order in which they are called:
//
//   OnCreate    once, as soon as its object is active
//   OnEnable    whenever both the component is enabled and its object is active
//   OnStart     once, before the first per-frame call
//   OnDisable   whenever the component is disabled or its object is deactivated, and before OnDestroy
//   OnDestroy   at the end of the frame, so a handler may destroy its own object and carry on
//
// Adding a component, copying a template and activating an object call every OnCreate of the tree, then every OnEnable,
// before they return. Components with a lower `static constexpr int order` are called first. An override has to call
// the handler of its base class itself.
class Component : public Object {
 public:
  SceneObject* object = nullptr;   // never changes, outlives the component
  Transform* transform = nullptr;  // the transform of `object`

  static constexpr int order = 0;
  static constexpr bool isUI = false;  // a UI component, which only works on objects whose transform is a Rect

  bool Enabled() const { return enabled; }
  void SetEnabled(bool on);
  bool Active() const;  // enabled, on an active object

  // Runs a routine until it ends or the object is deactivated or destroyed. On an inactive object, it doesn't start.
  RoutineHandle Run(Routine routine, std::string name = {});
  RoutineHandle Run(std::function<Routine()> function, std::string name = {});  // for lambdas with captures
  void StopRoutines();
  void StopRoutine(std::string_view name);
  // A routine that calls a method once, after some game time.
  template <class T>
  RoutineHandle Later(float seconds, void (T::*method)()) {
    return Run([self = static_cast<T*>(this), seconds, method]() -> Routine {
      co_await Seconds(seconds);
      (self->*method)();
    });
  }

  // Subscribes a method to an event until this component is disabled. Call it in OnEnable. Use event.Add(this, …)
  // instead if the component needs the event while it is disabled, too, or if an earlier listener may disable and
  // re-enable it: a new subscription misses the event that is just being raised.
  template <class... Args, class C, class R, class... P>
  void Subscribe(Event<Args...>& event, R (C::*method)(P...)) {
    if (!subscriptionOwner) subscriptionOwner = std::make_unique<Object>();
    event.Add(subscriptionOwner.get(), Action<Args...>(static_cast<C*>(this), method));
  }

  template <class T>
  T* Get() const;  // another component of the same object

  virtual void OnCreate() {}
  virtual void OnEnable() {}
  virtual void OnStart() {}
  virtual void OnFixedUpdate() {}
  virtual void OnUpdate() {}
  virtual void OnLateUpdate() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}
  virtual void OnPause(bool) {}
  virtual void OnFocus(bool) {}
  virtual void OnQuit() {}
  virtual void OnTriggerEnter(Collider&) {}
  virtual void OnTriggerStay(Collider&) {}
  virtual void OnTriggerExit(Collider&) {}
  virtual void OnCollisionEnter(Collision&) {}
  virtual void OnCollisionStay(Collision&) {}
  virtual void OnCollisionExit(Collision&) {}
  virtual void OnSeen(bool) {}
  virtual void OnResize() {}

  MEMBERS(Component, Object, Enabled)
  bool Handles(Handler handler) const { return GetType().handlers >> int(handler) & 1; }

  template <class C>
  static void Describe(Type& type);

 private:
  friend class SceneObject;
  friend struct Lifecycle;
  bool enabled = true;
  bool created = false, awake = false, started = false;  // awake: between OnEnable and OnDisable
  std::unique_ptr<Object> subscriptionOwner;  // owns the subscriptions made by Subscribe(), which end with it
  uint64_t sequence = 0;                      // order of creation
};

template <class C>
void Component::Describe(Type& type) {
  type.order = C::order;
  type.isUI = C::isUI;
// If &C::On… can't be formed, C overrides the handler as a private function or overloads it. Both count as overriding.
#define RV_HANDLER(name)                                                                   \
  if constexpr (requires { &C::On##name; }) {                                              \
    if constexpr (!std::is_same_v<decltype(&C::On##name), decltype(&Component::On##name)>) \
      type.handlers |= 1u << int(Handler::name);                                           \
  } else                                                                                   \
    type.handlers |= 1u << int(Handler::name);
  RV_LIST(RV_HANDLER, RV_HANDLERS)
#undef RV_HANDLER
}

}  // namespace engine
