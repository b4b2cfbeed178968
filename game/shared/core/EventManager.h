#pragma once
#include "game/shared/core/Singleton.h"

namespace Tandrel {

// What the whole game may want to know. Listeners read for themselves what has changed.
enum class EventType {
  CarLoaded,
  GarageLoading,
  GarageLoaded,
  LevelLoading,
  LevelLoaded,
  PlayerDataChanged,
  GameStateChanged,
  GarageCameraAnimationEnd,
  GarageCameraFieldOfViewEnd,
  QualitySettingUpdated,
  DisplayCarsChanged,
  UpgradeScreenOpened,
  CustomizeScreenOpened,
  MainGarageScreenOpened,
  DisplayCarsScreenOpened,
  DisplayCarsScreenCarChanged,
  MainCarChanged,
  GarageCameraInputRecieved
};

class IEventNotifiable {
 public:
  virtual ~IEventNotifiable() = default;
  virtual void OnEventHappend(EventType eventType) = 0;
};

// Delivers events at once, in the order of registration; listeners that are added or removed meanwhile count from the
// next event on. A listener that fails is logged and stops neither the others nor the sender. Components are forgotten
// once they are destroyed; any other listener must be removed before it is destroyed.
class EventManager : public Singleton<EventManager> {
 public:
  void AddListener(IEventNotifiable* listener);
  void RemoveListener(IEventNotifiable* listener);
  // For one type, which the listeners above then no longer hear! It also hears all types that have no listeners of
  // their own, until it is removed above as well.
  void AddListener(IEventNotifiable* listener, EventType eventType);
  void RemoveListener(IEventNotifiable* listener, EventType eventType);
  void PropagateEvent(EventType eventType);
  MEMBERS(EventManager, Component)

 private:
  struct Listener {
    IEventNotifiable* target;
    std::optional<Ref<Object>> object;  // the engine object that the listener is, if it is one
    bool Gone() const { return object && !*object; }
  };
  using Listeners = std::vector<Listener>;
  static Listeners::iterator Find(Listeners& in, const IEventNotifiable* listener);
  static void Append(Listeners& to, IEventNotifiable* listener);
  Listeners& Audience(EventType eventType);  // those who hear it
  void ForgetDestroyed();
  Listeners eventListeners;
  std::map<EventType, Listeners> eventTypeListeners;
};

// The first direct child with a tag.
SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag);

}  // namespace Tandrel
