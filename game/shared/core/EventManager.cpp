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

// Call this first: a new listener may have the address of a destroyed one.
void EventManager::RemoveDestroyed() {
  const auto gone = [](const Listener& listener) { return listener.Gone(); };
  std::erase_if(eventListeners, gone);
  for (auto& [type, listeners] : eventTypeListeners) std::erase_if(listeners, gone);
  std::erase_if(eventTypeListeners, [](const auto& typed) { return typed.second.empty(); });
}

void EventManager::AddListener(IEventNotifiable* listener) {
  RemoveDestroyed();
  Append(eventListeners, listener);
}

void EventManager::RemoveListener(IEventNotifiable* listener) {
  RemoveDestroyed();
  const auto found = Find(eventListeners, listener);
  if (found != eventListeners.end()) eventListeners.erase(found);
}

void EventManager::AddListener(IEventNotifiable* listener, EventType eventType) {
  RemoveDestroyed();
  for (Listeners* list : {&eventTypeListeners[eventType], &eventListeners})
    if (Find(*list, listener) == list->end()) Append(*list, listener);
}

void EventManager::RemoveListener(IEventNotifiable* listener, EventType eventType) {
  RemoveDestroyed();
  const auto typed = eventTypeListeners.find(eventType);
  if (typed == eventTypeListeners.end()) return;
  const auto found = Find(typed->second, listener);
  if (found != typed->second.end()) typed->second.erase(found);
  if (typed->second.empty()) eventTypeListeners.erase(typed);
}

EventManager::Listeners& EventManager::ListenersFor(EventType eventType) {
  const auto typed = eventTypeListeners.find(eventType);
  return typed == eventTypeListeners.end() ? eventListeners : typed->second;
}

void EventManager::PropagateEvent(EventType eventType) {
  RemoveDestroyed();
  for (const Listener& listener : Listeners(ListenersFor(eventType))) {
    // An earlier listener may have removed and destroyed one that isn't an engine object.
    Listeners& now = ListenersFor(eventType);
    const bool removed = !listener.object && Find(now, listener.target) == now.end();
    if (!listener.Gone() && !removed) Guard(NameOf(eventType), [&] { listener.target->OnEventHappend(eventType); });
  }
}

SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag) {
  for (SceneObject* child : parent.Children())
    if (child->tag == tag) return child;
  return nullptr;
}

}  // namespace Tandrel
