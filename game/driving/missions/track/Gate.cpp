#include "game/driving/missions/track/Gate.h"

#include "engine/physics/Collider.h"
#include "game/driving/player/ThisDrive.h"

REGISTER(Gate)

// If two gates are side by side, touching one also activates the second child of their parent. No course has such gates
// so far.
void Gate::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other) || Activated) return;
  if (gateEnterAnim) gateEnterAnim->Play("GateEnter");
  Activated = true;
  const SceneObject* parent = object->Parent();
  if (!parent || parent->Children().size() < 2) return;
  if (Gate* second = parent->Children()[1]->Get<Gate>()) second->Activated = true;
}
