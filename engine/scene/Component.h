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

// What a component may override, one bit each: only classes that do are called.
#define RV_HANDLERS                                                                                            \
  FixedUpdate, Update, LateUpdate, Pause, Focus, Quit, TriggerEnter, TriggerStay, TriggerExit, CollisionEnter, \
      CollisionStay, CollisionExit, Seen, Resize
enum class Handler { RV_HANDLERS };

// A part of a scene object; the game's own code is written as components:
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
// Adding it, copying a template and switching an object on wake it before they return: first every OnCreate, then every
// OnEnable. OnStart follows once, before the first per-frame call. OnDisable comes when it or its object is switched
// off. A handler may destroy its own object and go on: OnDestroy runs at the end of the frame. A subclass's handler
// replaces its base's unless it calls it. A lower `static constexpr int order` comes first in everything.
class Component : public Object {
 public:
  SceneObject* object = nullptr;   // never changes, lives longer than the component
  Transform* transform = nullptr;  // that of the object

  static constexpr int order = 0;
  static constexpr bool flat = false;  // lives only where the transform is a Rect

  bool Enabled() const { return enabled; }
  void SetEnabled(bool on);
  bool Active() const;  // enabled, on an active object

  RoutineHandle Run(Routine routine, std::string name = {});
  RoutineHandle Run(std::function<Routine()> function, std::string name = {});  // for lambdas with captures
  void StopRoutines();
  void StopRoutine(std::string_view name);
  // Calls a method once, after some game time. Ends with the component, like every routine.
  template <class T>
  RoutineHandle Later(float seconds, void (T::*method)()) {
    return Run([self = static_cast<T*>(this), seconds, method]() -> Routine {
      co_await Seconds(seconds);
      (self->*method)();
    });
  }

  // In OnEnable: calls the method at each event until this component is switched off. To hear it also while
  // switched off, join the event itself; also where an earlier handler may switch this component off and on again, or
  // it would miss that event.
  template <class... Args, class C, class R, class... P>
  void Hear(Event<Args...>& event, R (C::*method)(P...)) {
    if (!hearing) hearing = std::make_unique<Object>();
    event.Add(hearing.get(), Action<Args...>(static_cast<C*>(this), method));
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
  std::unique_ptr<Object> hearing;                       // owner of what Hear has added, which ends with it
  uint64_t sequence = 0;                                 // order of creation
};

template <class C>
void Component::Describe(Type& type) {
  type.order = C::order;
  type.flat = C::flat;
// A handler that cannot be named from here is an override, too: C keeps it private, or has more functions of that name.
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
