/*
 * Registers DynamicTrackObjects; Reset, OnCreate and OnTriggerEnter hand their names to NotBuilt
 * and move no objects.
 */
#include "game/missions/track/DynamicTrackObjects.h"

REGISTER(DynamicTrackObjects)
void DynamicTrackObjects::Reset() { NotBuilt("DynamicTrackObjects::Reset"); }
void DynamicTrackObjects::OnCreate() { NotBuilt("DynamicTrackObjects::OnCreate"); }
void DynamicTrackObjects::OnTriggerEnter(Collider&) { NotBuilt("DynamicTrackObjects::OnTriggerEnter"); }
