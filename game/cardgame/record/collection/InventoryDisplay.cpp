/*
 * Defines the display of the card inventory: access to the rosters and inventories, lookup of
 * tiles, selection, scrolling and the lifecycle hooks. The bodies pass their names to NotBuilt.
 * Functions that return a reference then give a static empty object, while lookups that return a
 * pointer give null, so the two kinds need different handling by a caller.
 */
#include "game/cardgame/record/collection/InventoryDisplay.h"

#include "game/cardgame/record/collection/CollectionWidgets.h"
#include "game/cardgame/record/collection/PlayerPrefab.h"
#include "game/ui/scrolling/KxScrollSnapBehaviour.h"

REGISTER(InventoryDisplay)

Roster& InventoryDisplay::roster() {
  NotBuilt("InventoryDisplay::roster");
  // A reference has to name an object that outlives the call, hence the static. It is built once,
  // on the first call, and shared by all callers: as the reference is not const, what one of them
  // writes into it is still there for the next.
  static Roster none;
  return none;
}
int InventoryDisplay::selectedRoster() {
  NotBuilt("InventoryDisplay::selectedRoster");
  return {};
}
const std::vector<InventoryInfo>& InventoryDisplay::inventories() {
  NotBuilt("InventoryDisplay::inventories");
  // Static for the same reason, but const, so it stays empty. A loop over the result runs zero
  // times, while inventories()[0] would be out of range.
  static const std::vector<InventoryInfo> none;
  return none;
}
void InventoryDisplay::ClearContent(SceneObject*) { NotBuilt("InventoryDisplay::ClearContent"); }
// For a pointer the braces mean null. Test the result before using it; this holds for both forms
// of GetPlayerPrefab too.
InventoryPrefab* InventoryDisplay::GetInventoryPrefab(SceneObject*) {
  NotBuilt("InventoryDisplay::GetInventoryPrefab");
  return {};
}
PlayerPrefab* InventoryDisplay::GetPlayerPrefab(SceneObject*) {
  NotBuilt("InventoryDisplay::GetPlayerPrefab");
  return {};
}
// The const overload, looked up by a number rather than by a scene object. It can be called on a
// const InventoryDisplay.
PlayerPrefab* InventoryDisplay::GetPlayerPrefab(int) const {
  NotBuilt("InventoryDisplay::GetPlayerPrefab");
  return {};
}
void InventoryDisplay::ChangeSortMode() { NotBuilt("InventoryDisplay::ChangeSortMode"); }
void InventoryDisplay::UpdateSelected(const PlayerInfoStatic*, int) { NotBuilt("InventoryDisplay::UpdateSelected"); }
void InventoryDisplay::SetSelectedRoster(int) { NotBuilt("InventoryDisplay::SetSelectedRoster"); }
void InventoryDisplay::SendLoadoutEditEvent() { NotBuilt("InventoryDisplay::SendLoadoutEditEvent"); }
void InventoryDisplay::ScrollToTopScreen() { NotBuilt("InventoryDisplay::ScrollToTopScreen"); }
void InventoryDisplay::ScrollToSpecificPlayer(int, bool, int) { NotBuilt("InventoryDisplay::ScrollToSpecificPlayer"); }
void InventoryDisplay::ShowFingerPointOnCards(bool) { NotBuilt("InventoryDisplay::ShowFingerPointOnCards"); }
void InventoryDisplay::DisablePlayerPrefabInteraction(int) {
  NotBuilt("InventoryDisplay::DisablePlayerPrefabInteraction");
}
void InventoryDisplay::EnablePlayerPrefabInteraction() { NotBuilt("InventoryDisplay::EnablePlayerPrefabInteraction"); }
void InventoryDisplay::OnStart() { NotBuilt("InventoryDisplay::OnStart"); }
void InventoryDisplay::OnLateUpdate() { NotBuilt("InventoryDisplay::OnLateUpdate"); }
void InventoryDisplay::OnFocus(bool) { NotBuilt("InventoryDisplay::OnFocus"); }
