#include "game/missions/track/Gate.h"

#include "engine/physics/Collider.h"

REGISTER(Gate)

// Of a pair that stands side by side the second one counts with the first.
void Gate::OnTriggerEnter(Collider& other) {
  if (other.object->tag != "Player" || Activated) return;
  if (gateEnterAnim) gateEnterAnim->Play("GateEnter");
  Activated = true;
  const SceneObject* parent = object->Parent();
  if (!parent || parent->Children().size() < 2) return;
  if (Gate* second = parent->Children()[1]->Get<Gate>()) second->Activated = true;
}
