#pragma once
#include "game/shared/core/Singleton.h"

namespace Tandrel {

// Events that concern the whole game. They carry no data, so listeners have to look up what has changed.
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

// Delivers events immediately, in the order of registration. A listener that is added during an event only receives the
// next ones. A component that is removed during an event still receives it; any other listener doesn't. Errors in a
// listener are logged and don't stop the others. Destroyed components are removed automatically; any other listener
// must be removed before it is destroyed.
class EventManager : public Singleton<EventManager> {
 public:
  void AddListener(IEventNotifiable* listener);
  void RemoveListener(IEventNotifiable* listener);
  // Adds a listener for a single type. Listeners that were added without a type then no longer receive that type! The
  // new listener is added to those without a type, too, so it also receives every type that has no listeners of its
  // own. To remove it completely, call both versions of RemoveListener().
  void AddListener(IEventNotifiable* listener, EventType eventType);
  void RemoveListener(IEventNotifiable* listener, EventType eventType);
  void PropagateEvent(EventType eventType);
  MEMBERS(EventManager, Component)

 private:
  struct Listener {
    IEventNotifiable* target;
    std::optional<Ref<Object>> object;  // only if the listener is an engine object
    bool IsDestroyed() const { return object && !*object; }
  };
  using Listeners = std::vector<Listener>;
  static Listeners::iterator Find(Listeners& in, const IEventNotifiable* listener);
  static void Append(Listeners& to, IEventNotifiable* listener);
  void Remove(Listeners& from, const IEventNotifiable* listener);
  Listeners& ListenersFor(EventType eventType);
  void RemoveDestroyed();
  Listeners eventListeners;                           // for types without listeners of their own
  std::map<EventType, Listeners> eventTypeListeners;  // an empty list counts as none
};

// The first direct child with this tag.
SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag);

}  // namespace Tandrel
