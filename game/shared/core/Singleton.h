#pragma once
#include <mutex>

#include "game/Game.h"

std::string FullName(const std::type_info& type);  // "Tandrel.EventManager"

// Every manager exists once and is reached through Instance() of its class. Three bases, by how it comes to exist. A
// destroyed instance counts as none. Available() and IsAvailable() only test. Where the manager may be missing:
//   if (const PlayerInfo* player = PlayerInfo::IfAvailable()) …
// A manager with an OnCreate of its own calls that of its base first, or Available() may not know of it.

// A component that is found, or made when first asked for. One that Instance() found or made survives scene loads.
template <class T>
class Singleton : public Component {
 public:
  static T* Instance() {
    if (shuttingDown) {
      LogWarning("[Singleton] Instance '{}' already destroyed. Returning null.", FullName(typeid(T)));
      return nullptr;
    }
    std::lock_guard guard(lock);
    if (!instance) {
      instance = Find<T>(Inactive::Include);
      if (!instance) {
        SceneObject* object = new SceneObject(FullName(typeid(T)) + " (Singleton)");
        instance = object->Add<T>();
      }
      instance->object->KeepAcrossScenes();
    }
    return instance.Get();
  }
  static bool Available() { return bool(instance); }
  static bool IsAvailable() { return Available(); }
  static T* IfAvailable() { return instance.Get(); }  // makes none
  static void Retire() {                              // for the rest of the run
    shuttingDown = true;
    if (instance) Destroy(instance->object);
  }

  void OnCreate() override {
    if (!instance)
      instance = Find<T>();
    else if (instance != static_cast<T*>(this))
      SetEnabled(false);
  }

 private:
  static inline bool shuttingDown = false;
  static inline std::recursive_mutex lock;
  static inline Ref<T> instance;
};

// A component that content places in a scene. It survives scene loads unless `autoFlagDDOL` is off; asking for it
// before it exists fails.
template <class T>
class StrictSingleton : public Component {
 public:
  bool autoFlagDDOL = true;

  static T* Instance() {
    std::lock_guard guard(lock);
    if (!instance) instance = Find<T>(Inactive::Include);
    if (!instance) throw std::runtime_error("Tried to access StrictSingleton Instance before it was initialized!");
    return instance.Get();
  }
  static bool Available() { return bool(instance); }
  static bool IsAvailable() { return Available(); }
  static T* IfAvailable() { return instance.Get(); }  // none instead of failing

  void OnCreate() override { _initialize(); }
  void OnEnable() override { _initialize(); }
  void OnStart() override { _initialize(); }

 private:
  void _initialize() {
    if (std::exchange(_initRan, true)) return;
    if (!instance)
      instance = object->Get<T>();
    else if (instance->object != object)
      SetEnabled(false);
    if (Enabled() && autoFlagDDOL) object->KeepAcrossScenes();
  }
  bool _initRan = false;
  static inline std::recursive_mutex lock;
  static inline Ref<T> instance;
};

namespace StandardModules::Scripts {

// A plain object, made when first asked for, from any thread. Other threads only get it after init() has ended.
template <class T>
class AbstractSingleton {
 public:
  virtual ~AbstractSingleton() = default;
  static T* Instance() {
    if (ready) return instance;
    std::lock_guard guard(lock);
    if (!instance) {
      instance = new T;  // before init(), which may ask for it
      instance->init();
      ready = true;
    }
    return instance;
  }
  virtual void init() {}

 private:
  static inline std::recursive_mutex lock;
  static inline T* instance = nullptr;
  static inline std::atomic<bool> ready = false;
};

}  // namespace StandardModules::Scripts
