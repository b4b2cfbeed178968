/*
 * Defines the tile of a card: filling it, redrawing its parts, finding its picture paths, and
 * reacting to buttons and upgrades. The bodies pass their names to NotBuilt and leave the fields
 * of the tile as they were. Results are value-initialised, so a path is empty, a pointer null and
 * a number 0.
 */
#include "game/cardgame/record/collection/PlayerPrefab.h"

#include "game/ui/scrolling/LayoutHelpers.h"

REGISTER(PlayerPrefab)

void PlayerPrefab::Initialize(const PlayerInfoStatic*, bool, bool, bool, bool, bool) {
  NotBuilt("PlayerPrefab::Initialize");
}
// Gives 0 without going through playerInfo, so the call does not dereference that pointer while it
// is still null.
int PlayerPrefab::Id() const {
  NotBuilt("PlayerPrefab::Id");
  return {};
}
// Null here, and the const in the return type keeps callers from changing the window through the
// pointer.
const StatsWindow* PlayerPrefab::statsWindowPrefab() {
  NotBuilt("PlayerPrefab::statsWindowPrefab");
  return {};
}
void PlayerPrefab::SetVisuals() { NotBuilt("PlayerPrefab::SetVisuals"); }
void PlayerPrefab::SetEventVisuals() { NotBuilt("PlayerPrefab::SetEventVisuals"); }
void PlayerPrefab::SetInfoText() { NotBuilt("PlayerPrefab::SetInfoText"); }
void PlayerPrefab::SetGraphics() { NotBuilt("PlayerPrefab::SetGraphics"); }
void PlayerPrefab::SetPlayerImageSize() { NotBuilt("PlayerPrefab::SetPlayerImageSize"); }
void PlayerPrefab::EnableNameText(const Ref<SceneObject>&, bool) { NotBuilt("PlayerPrefab::EnableNameText"); }
// Leaves playerStyle alone. The getters in the header take the entry at that index and fall back
// to the first: with style 3 and a list of two, 3 < 2 fails and entry 0 is used.
void PlayerPrefab::GetPlayerStyle() { NotBuilt("PlayerPrefab::GetPlayerStyle"); }
// An empty string stands for no path; the two functions for the rarity pictures answer alike. Test
// with empty() before loading anything.
std::string PlayerPrefab::GetPathToPlayerSprite() const {
  NotBuilt("PlayerPrefab::GetPathToPlayerSprite");
  return {};
}
std::string PlayerPrefab::GetPathToRaritySprite() const {
  NotBuilt("PlayerPrefab::GetPathToRaritySprite");
  return {};
}
std::string PlayerPrefab::GetPathToRarityBGSprite() const {
  NotBuilt("PlayerPrefab::GetPathToRarityBGSprite");
  return {};
}
void PlayerPrefab::CheckIsStarter() { NotBuilt("PlayerPrefab::CheckIsStarter"); }
void PlayerPrefab::CheckLocked() { NotBuilt("PlayerPrefab::CheckLocked"); }
void PlayerPrefab::CheckEventLocked() { NotBuilt("PlayerPrefab::CheckEventLocked"); }
void PlayerPrefab::SetUpgradeProgress() { NotBuilt("PlayerPrefab::SetUpgradeProgress"); }
void PlayerPrefab::SetEventUpgradeProgress() { NotBuilt("PlayerPrefab::SetEventUpgradeProgress"); }
void PlayerPrefab::SetNewCardBadge() { NotBuilt("PlayerPrefab::SetNewCardBadge"); }
void PlayerPrefab::SetActiveFingerPointer(bool) { NotBuilt("PlayerPrefab::SetActiveFingerPointer"); }
void PlayerPrefab::SetButtonInteractable(bool) { NotBuilt("PlayerPrefab::SetButtonInteractable"); }
void PlayerPrefab::OpenStatsWindow() { NotBuilt("PlayerPrefab::OpenStatsWindow"); }
void PlayerPrefab::OpenEventRosterSwapWindow() { NotBuilt("PlayerPrefab::OpenEventRosterSwapWindow"); }
// This does not start CountDown, although the two take the same three arguments in the same order.
// Keep both lists in step when one changes.
void PlayerPrefab::UpgradeAnimation(float, int, int) { NotBuilt("PlayerPrefab::UpgradeAnimation"); }
void PlayerPrefab::OnEnable() { NotBuilt("PlayerPrefab::OnEnable"); }
void PlayerPrefab::CardChanged(const PlayerInfoStatic*) { NotBuilt("PlayerPrefab::CardChanged"); }
// The co_return makes this function a coroutine, so the call yields a Routine and the body, with
// its NotBuilt call, runs when Routine lets it. Without a co_ keyword the function would be an
// ordinary one that has to return a Routine itself.
Routine PlayerPrefab::CountDown(float, int, int) {
  NotBuilt("PlayerPrefab::CountDown");
  co_return;
}
