#include "engine/scene/Component.h"

#include "engine/scene/Lifecycle.h"

namespace engine {

REGISTER(Component)

void Component::SetEnabled(bool on) {
  if (enabled == on) return;
  enabled = on;
  Lifecycle::Enabled(this);
}

bool Component::Active() const { return enabled && object && object->Active(); }

RoutineHandle Component::Run(Routine routine, std::string name) {
  if (!object->Active() || !Alive()) return {};
  return Routines::Run(this, std::move(routine), std::move(name));
}
RoutineHandle Component::Run(std::function<Routine()> function, std::string name) {
  if (!object->Active() || !Alive()) return {};
  return Routines::Run(this, std::move(function), std::move(name));
}
void Component::StopRoutines() { Routines::Stop(this); }
void Component::StopRoutine(std::string_view name) { Routines::Stop(this, name); }

}  // namespace engine
