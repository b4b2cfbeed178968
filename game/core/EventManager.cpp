#include "game/core/EventManager.h"

namespace Tandrel {

REGISTER(EventManager)

void EventManager::RemoveFirst(Listeners& from, const Ref<IEventNotifiable>& listener) {
  const auto at = std::find_if(from.begin(), from.end(), [&](const auto& known) { return known.SameHandle(listener); });
  if (at != from.end()) from.erase(at);
}

void EventManager::AddListener(IEventNotifiable* listener) { eventListeners.push_back(listener); }
void EventManager::RemoveListener(IEventNotifiable* listener) { RemoveFirst(eventListeners, listener); }

void EventManager::AddListener(IEventNotifiable* listener, EventType eventType) {
  for (Listeners* list : {&eventTypeListeners[eventType], &eventListeners})
    if (std::none_of(list->begin(), list->end(), [&](const auto& known) { return known == listener; }))
      list->push_back(listener);
}

void EventManager::RemoveListener(IEventNotifiable* listener, EventType eventType) {
  const auto found = eventTypeListeners.find(eventType);
  if (found == eventTypeListeners.end()) return;
  RemoveFirst(found->second, listener);
  if (found->second.empty()) eventTypeListeners.erase(found);
}

void EventManager::PropagateEvent(EventType eventType) {
  const auto typed = eventTypeListeners.find(eventType);
  const Listeners listeners = typed != eventTypeListeners.end() ? typed->second : eventListeners;
  for (const Ref<IEventNotifiable>& listener : listeners)
    if (listener) Guard(NameOf(eventType), [&] { listener->OnEventHappend(eventType); });
}

SceneObject* FindObjectWithTag(const SceneObject& parent, std::string_view tag) {
  for (SceneObject* child : parent.Children())
    if (child->tag == tag) return child;
  return nullptr;
}

}  // namespace Tandrel
