#include "game/missions/track/Gate.h"

REGISTER(Gate)
void Gate::OnTriggerEnter(Collider&) { NotBuilt("Gate::OnTriggerEnter"); }
