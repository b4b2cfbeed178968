#pragma once
#include <mutex>

#include "game/Game.h"

std::string FullName(const std::type_info& type);  // "Tandrel.EventManager"

// Base classes for managers that exist only once. They differ in how the instance is created. Available(),
// IsAvailable() and IfAvailable() never create one, and treat a destroyed instance as missing. For a manager that may
// be missing, write:
//   if (const PlayerInfo* player = PlayerInfo::IfAvailable()) …
// A manager that overrides OnCreate() has to call its base class's OnCreate() first. Otherwise Available() may not find
// the manager.

// A component that Instance() finds or creates. It then survives scene loads.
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
  static T* IfAvailable() { return instance.Get(); }  // null if there is none
  static void Retire() {                              // destroys the instance for the rest of the run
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

// A component that content places in a scene. Survives scene loads unless `autoFlagDDOL` is off. If it is missing,
// Instance() throws.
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
  static T* IfAvailable() { return instance.Get(); }  // null instead of throwing

  void OnCreate() override { _initialize(); }  // only the first of these calls has an effect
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

// A plain object, created by the first Instance(), on any thread. Other threads only get it after init() has ended.
template <class T>
class AbstractSingleton {
 public:
  virtual ~AbstractSingleton() = default;
  static T* Instance() {
    if (ready) return instance;
    std::lock_guard guard(lock);
    if (!instance) {
      instance = new T;  // set before init(), which may call Instance()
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
