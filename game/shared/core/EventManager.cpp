#include "game/shared/core/EventManager.h"

namespace Tandrel {

REGISTER(EventManager)

EventManager::Listeners::iterator EventManager::Find(Listeners& in, const IEventNotifiable* listener) {
  return std::find_if(in.begin(), in.end(), [&](const Listener& known) { return known.target == listener; });
}

void EventManager::Append(Listeners& to, IEventNotifiable* listener) {
  Object* object = dynamic_cast<Object*>(listener);
  to.push_back({listener, object ? std::optional(Ref(object)) : std::nullopt});
}

// Call this before comparing listeners: a new one may have the address of a destroyed one.
void EventManager::RemoveDestroyed() {
  const auto gone = [](const Listener& listener) { return listener.IsDestroyed(); };
  std::erase_if(eventListeners, gone);
  for (auto& [type, listeners] : eventTypeListeners) std::erase_if(listeners, gone);
}

void EventManager::Remove(Listeners& from, const IEventNotifiable* listener) {
  RemoveDestroyed();
  const auto found = Find(from, listener);
  if (found != from.end()) from.erase(found);
}

void EventManager::AddListener(IEventNotifiable* listener) {
  RemoveDestroyed();
  Append(eventListeners, listener);
}

void EventManager::RemoveListener(IEventNotifiable* listener) { Remove(eventListeners, listener); }

void EventManager::AddListener(IEventNotifiable* listener, EventType eventType) {
  RemoveDestroyed();
  for (Listeners* list : {&eventTypeListeners[eventType], &eventListeners})
    if (Find(*list, listener) == list->end()) Append(*list, listener);
}

void EventManager::RemoveListener(IEventNotifiable* listener, EventType eventType) {
  Remove(eventTypeListeners[eventType], listener);
}

EventManager::Listeners& EventManager::ListenersFor(EventType eventType) {
  Listeners& typed = eventTypeListeners[eventType];
  return typed.empty() ? eventListeners : typed;
}

void EventManager::PropagateEvent(EventType eventType) {
  RemoveDestroyed();
  for (const Listener& listener : Listeners(ListenersFor(eventType))) {
    // An earlier listener may have destroyed this one. If it isn't an engine object, it is no longer in the list then.
    Listeners& current = ListenersFor(eventType);
    const bool exists = listener.object ? !listener.IsDestroyed() : Find(current, listener.target) != current.end();
    if (exists) Guard(NameOf(eventType), [&] { listener.target->OnEventHappend(eventType); });
  }
}

SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag) {
  for (SceneObject* child : parent.Children())
    if (child->tag == tag) return child;
  return nullptr;
}

}  // namespace Tandrel
