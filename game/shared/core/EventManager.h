#pragma once
#include "game/shared/core/Singleton.h"

namespace Tandrel {

// Events that concern the whole game. Listeners look up for themselves what has changed.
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

// Delivers events immediately, in the order of registration. Components that are added or removed during an event count
// from the next one on; any other listener is skipped as soon as it is removed. Errors in a listener are logged and
// don't stop the others. Destroyed components are removed automatically; any other listener must be removed before it
// is destroyed.
class EventManager : public Singleton<EventManager> {
 public:
  void AddListener(IEventNotifiable* listener);
  void RemoveListener(IEventNotifiable* listener);
  // For a single type, which the general listeners above then no longer receive! The listener also receives all types
  // without listeners of their own, until it is removed above, too.
  void AddListener(IEventNotifiable* listener, EventType eventType);
  void RemoveListener(IEventNotifiable* listener, EventType eventType);
  void PropagateEvent(EventType eventType);
  MEMBERS(EventManager, Component)

 private:
  struct Listener {
    IEventNotifiable* target;
    std::optional<Ref<Object>> object;  // only if the listener is an engine object
    bool Gone() const { return object && !*object; }
  };
  using Listeners = std::vector<Listener>;
  static Listeners::iterator Find(Listeners& in, const IEventNotifiable* listener);
  static void Append(Listeners& to, IEventNotifiable* listener);
  Listeners& ListenersFor(EventType eventType);
  void RemoveDestroyed();
  Listeners eventListeners;
  std::map<EventType, Listeners> eventTypeListeners;
};

// The first direct child with this tag.
SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag);

}  // namespace Tandrel
