#include "game/driving/missions/track/Gate.h"

#include "engine/physics/Collider.h"
#include "game/driving/player/ThisDrive.h"

REGISTER(Gate)

// When the first of two gates side by side is touched, the second counts as touched, too.
void Gate::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other) || Activated) return;
  if (gateEnterAnim) gateEnterAnim->Play("GateEnter");
  Activated = true;
  const SceneObject* parent = object->Parent();
  if (!parent || parent->Children().size() < 2) return;
  if (Gate* second = parent->Children()[1]->Get<Gate>()) second->Activated = true;
}
