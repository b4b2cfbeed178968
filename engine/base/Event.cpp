#include "engine/base/Event.h"

namespace engine::detail {

bool AnyAction::operator==(const AnyAction& other) const {
  if (body == other.body) return true;
  return body && other.body && !body->method.empty() && body->method == other.body->method &&
         body->owned == other.body->owned && body->owner.SameHandle(other.body->owner);
}

void AnyEvent::AddAny(AnyAction action) {
  List& list = WritableList();
  std::erase_if(list, [](const AnyAction& known) { return !known; });  // their owners are gone
  const auto known = std::find(list.begin(), list.end(), action);
  if (known != list.end())
    *known = std::move(action);
  else
    list.push_back(std::move(action));
}

void AnyEvent::RemoveAny(const AnyAction& action) {
  if (actions) std::erase(WritableList(), action);
}

bool AnyEvent::Empty() const {
  return !actions ||
         std::none_of(actions->begin(), actions->end(), [](const AnyAction& action) { return bool(action); });
}

// Copies the list if a Raise() is going through it.
AnyEvent::List& AnyEvent::WritableList() {
  if (!actions)
    actions = std::make_shared<List>();
  else if (actions.use_count() > 1)
    actions = std::make_shared<List>(*actions);
  return *actions;
}

}  // namespace engine::detail
