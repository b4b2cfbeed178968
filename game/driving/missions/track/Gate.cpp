#include "game/driving/missions/track/Gate.h"

#include "engine/physics/Collider.h"
#include "game/driving/player/ThisDrive.h"

REGISTER(Gate)

// For two gates side by side, of which there are none so far: touching one also activates the second child of their
// parent.
void Gate::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other) || Activated) return;
  if (gateEnterAnim) gateEnterAnim->Play("GateEnter");
  Activated = true;
  const SceneObject* parent = object->Parent();
  if (!parent || parent->Children().size() < 2) return;
  if (Gate* second = parent->Children()[1]->Get<Gate>()) second->Activated = true;
}
