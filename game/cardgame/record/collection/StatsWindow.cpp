/*
 * Defines the bars of StatsGroup and the large card window that holds them. The bodies pass their
 * names to NotBuilt and neither read their arguments nor touch the fields, so the flags and
 * targets declared in the header keep the values they had. PlayerPrefab.h and QvImage.h are
 * included here because the header only declares those classes.
 */
#include "game/cardgame/record/collection/StatsWindow.h"

#include "game/cardgame/record/collection/PlayerPrefab.h"
#include "game/ui/windows/QvImage.h"

// One registration for each of the two component classes. They stand at file scope and are not
// tied to the order in which windows are opened.
REGISTER(StatsGroup)
REGISTER(StatsWindow)

void StatsGroup::Initialize(const std::vector<float>&, int, float, bool) { NotBuilt("StatsGroup::Initialize"); }
void StatsGroup::SetStat(bool) { NotBuilt("StatsGroup::SetStat"); }
// Does not move the bars towards their targets, so animateFill and the three fill speeds have no
// effect from here.
void StatsGroup::OnUpdate() { NotBuilt("StatsGroup::OnUpdate"); }

void StatsWindow::Initialize(const PlayerInfoStatic*) { NotBuilt("StatsWindow::Initialize"); }
void StatsWindow::InstantiateCard(const PlayerInfoStatic*, SceneObject*) { NotBuilt("StatsWindow::InstantiateCard"); }
void StatsWindow::IsSelected() { NotBuilt("StatsWindow::IsSelected"); }
// Always false, and playerInfo is not consulted, so the call is valid before a card has been set.
bool StatsWindow::IsLocked() {
  NotBuilt("StatsWindow::IsLocked");
  return {};
}
void StatsWindow::SetOverall() { NotBuilt("StatsWindow::SetOverall"); }
void StatsWindow::SetComparisonOverall(const PlayerInfoStatic*) { NotBuilt("StatsWindow::SetComparisonOverall"); }
void StatsWindow::SetUpgrade() { NotBuilt("StatsWindow::SetUpgrade"); }
// The action is taken by value and not called here. A caller must not leave work to it that has to
// happen in any case.
void StatsWindow::UpgradeAnimation(Action<>, int, int, int) { NotBuilt("StatsWindow::UpgradeAnimation"); }
void StatsWindow::PageChanged(int) { NotBuilt("StatsWindow::PageChanged"); }
void StatsWindow::CompareTo(const PlayerInfoStatic*) { NotBuilt("StatsWindow::CompareTo"); }
void StatsWindow::RemoveNewCardBadge() { NotBuilt("StatsWindow::RemoveNewCardBadge"); }
void StatsWindow::SetExperienceGains() { NotBuilt("StatsWindow::SetExperienceGains"); }
// Returns a value-initialised Action that carries no work from this window, rather than one bound
// to its state.
Action<> StatsWindow::AfterUpgradeAction() {
  NotBuilt("StatsWindow::AfterUpgradeAction");
  return {};
}
// Leaves isUpgrading, canUpgrade and canAffordUpgrade unchanged, so code that reads them after the
// call sees what was there before.
void StatsWindow::BuyUpgrade() { NotBuilt("StatsWindow::BuyUpgrade"); }
void StatsWindow::SelectCard() { NotBuilt("StatsWindow::SelectCard"); }
void StatsWindow::HighlightUpgradeButtonStep(const std::string&) {
  NotBuilt("StatsWindow::HighlightUpgradeButtonStep");
}
void StatsWindow::HighlightSelectButtonStep(const std::string&) { NotBuilt("StatsWindow::HighlightSelectButtonStep"); }
void StatsWindow::EnableMainButtons() { NotBuilt("StatsWindow::EnableMainButtons"); }
void StatsWindow::TutorialAdvanceEnableMainButtons() { NotBuilt("StatsWindow::TutorialAdvanceEnableMainButtons"); }
void StatsWindow::SetUpgradeButtonInteractable(bool) { NotBuilt("StatsWindow::SetUpgradeButtonInteractable"); }
void StatsWindow::SetSelectButtonInteractable(bool) { NotBuilt("StatsWindow::SetSelectButtonInteractable"); }
void StatsWindow::SetActiveFingerPoint(bool) { NotBuilt("StatsWindow::SetActiveFingerPoint"); }
void StatsWindow::OnEnable() { NotBuilt("StatsWindow::OnEnable"); }
// PlayerPrefab has a private method of the same name and signature. The two are separate
// functions, and a change to one does not reach the other.
void StatsWindow::CardChanged(const PlayerInfoStatic*) { NotBuilt("StatsWindow::CardChanged"); }
