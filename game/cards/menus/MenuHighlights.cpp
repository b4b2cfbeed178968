// What guides do in the menu: highlight a part of it, point a finger at it, and lock the tabs.
#include "engine/base/Format.h"
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/arenas/road/ArenaRoadSection.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/MainMenuTopBar.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

namespace {

constexpr bool overrideSorting = false;  // of the canvas

StandardUI::HighlightOverlay* OverlayOf(const StandardUIController& menu) {
  return menu.highlightOverlay ? menu.highlightOverlay->Get<StandardUI::HighlightOverlay>() : nullptr;
}

// Highlights a part, and a small margin around it.
void HighlightPart(StandardUIController& menu, Rect* part, bool show, vec2 sizeFactors = vec2(1),
                   vec2 offset = vec2(0)) {
  constexpr vec2 margin(12);  // units, both sides together
  const bool lit = show && part;
  menu.HighlightUIElement(lit, part, offset, lit ? sizeFactors * part->Extent() + margin : vec2(0), overrideSorting);
}

// Several parts may share a finger, so it is only hidden if it points at this one.
void MoveFinger(const Ref<SceneObject>& fingerObject, Rect* part, bool show) {
  GuideFinger* finger = fingerObject ? fingerObject->Get<GuideFinger>() : nullptr;
  if (!finger) return;
  if (show && part)
    finger->PointAt(part);
  else if (!show && finger->Target().Part() == part)
    finger->Hide();
}

// The last reward that can be claimed; −1 = none. It is in view, because the road opens at the player's progress.
int LastRewardOnRoad() {
  int last = -1;
  for (const TrophyRewardInfo& reward : ArenaRoad::ArenaRoadData().Rewards())
    if (ArenaRoadData::Claimable(reward)) last = reward.uniqueID;
  return last;
}

}  // namespace

// Highlights

void StandardUIController::HighlightUIElement(bool active, vec3 targetPosition, vec2 overlaySize,
                                              bool overrideCanvasSorting) {
  if (StandardUI::HighlightOverlay* overlay = OverlayOf(*this))
    overlay->HighlightUIElement(active, targetPosition, overlaySize, overrideCanvasSorting);
}

void StandardUIController::HighlightUIElement(bool active, Rect* targetRect, vec2 offsetPosition, vec2 overlaySize,
                                              bool overrideCanvasSorting) {
  if (StandardUI::HighlightOverlay* overlay = OverlayOf(*this))
    overlay->HighlightUIElement(active, targetRect, offsetPosition, overlaySize, overrideCanvasSorting);
}

void StandardUIController::HighlightPVPButton(bool show) { HighlightPart(*this, pvpButtonTransform.Get(), show); }
void StandardUIController::HighlightCoopButton(bool show) { HighlightPart(*this, coopButtonTransform.Get(), show); }
void StandardUIController::HighlightCoopChestButton(bool show) {
  HighlightPart(*this, coopChestButtonTransform.Get(), show);
}
void StandardUIController::HighlightTrophyRoad(bool show) { HighlightPart(*this, trophyRoadTransform.Get(), show); }
void StandardUIController::HighlightChestSlot(bool show) { HighlightPart(*this, chestSlotTransform.Get(), show); }
void StandardUIController::HighlightQuests(bool show) { HighlightPart(*this, questTransform.Get(), show); }
void StandardUIController::HighlightRect(Rect* rt, bool show) { HighlightPart(*this, rt, show); }

void StandardUIController::HighlightTransform(Transform* target, bool show) {
  Rect* rect = dynamic_cast<Rect*>(target);
  if (!rect) return LogError("Tried to highlight transform {} but it has no rect!", target ? target->object->name : "");
  HighlightPart(*this, rect, show);
}

void StandardUIController::HighlightArenaRoad(bool show, float size_x, float size_y, float offset_x, float offset_y) {
  HighlightPart(*this, arenaRoadTransform.Get(), show, {size_x, size_y}, {offset_x, offset_y});
}

// `ID` is the number of a reward, or "Last".
void StandardUIController::HighlightArenaRoadReward(const std::string& ID, float size_x, float size_y, float offset_x,
                                                    float offset_y) {
  const std::optional<int64_t> number = ParseInteger(ID);
  if (!number && ID != "Last") return LogError("A guide points at \"{}\", which is no reward of the road", ID);
  const int wanted = number ? int(*number) : LastRewardOnRoad();
  ArenaRoadSection* section = arenaRoad ? arenaRoad->FindReward(wanted) : nullptr;
  const auto* reward = section ? section->object->GetInChildren<ArenaRoadRewardVis>(Inactive::Include) : nullptr;
  if (reward) HighlightPart(*this, Rect::Of(reward->object), true, {size_x, size_y}, {offset_x, offset_y});
}

// Highlights the slot with the arenas, and hides all of them except the first until the menu is loaded again.
void StandardUIController::HighlightMainMenuSlot(bool show) {
  Rect* slot = mainMenuSlotTransform.Get();
  if (!slot) return;
  Rect* largest = slot;  // what it contains may be larger than the slot itself
  const auto area = [](const Rect* rect) { return rect->Size().x * rect->Size().y; };
  for (Rect* rect : slot->object->AllInChildren<Rect>(Inactive::Include))
    if (area(rect) > area(largest)) largest = rect;
  for (ArenaPrefab* arena : slot->object->AllInChildren<ArenaPrefab>(Inactive::Include)) {
    if (arena->Id() == 0) arena->SetActiveFingerPoint(true);
    arena->object->SetActive(arena->Id() == 0);
  }
  if (auto* pages = slot->object->GetInChildren<KxScrollSnapBehaviour>()) pages->LerpToPage(0);
  if (auto* list = slot->object->GetInChildren<KxScrollRect>()) list->SetEnabled(false);
  HighlightPart(*this, largest, show, {1.05f, 1.05f});
}

void StandardUIController::EndHighlights() {
  HighlightUIElement(false, vec3(0), vec2(0), overrideSorting);
  SetActivePlayFingerPoint(false);
}

// Fingers

void StandardUIController::SetActiveUpgradeFingerPoint(bool isActive) {
  MoveFinger(upgradeFingerPoint, TabOf(*this, StandardMenuPage::Inventory), isActive);
}
void StandardUIController::SetActiveHomeFingerPoint(bool isActive) {
  MoveFinger(homeFingerPoint, TabOf(*this, StandardMenuPage::MainMenu), isActive);
}
void StandardUIController::SetActiveEventsFingerPoint(bool isActive) {
  MoveFinger(eventsFingerPoint, TabOf(*this, StandardMenuPage::Events), isActive);
}
void StandardUIController::SetActiveShopFingerPoint(bool isActive) {
  MoveFinger(shopFingerPoint, TabOf(*this, StandardMenuPage::Shop), isActive);
}
void StandardUIController::SetActivePlayFingerPoint(bool isActive) {
  MoveFinger(playFingerPoint, pvpButtonTransform.Get(), isActive);
}
void StandardUIController::SetActiveCoopFingerPoint(bool isActive) {
  MoveFinger(coopFingerPoint, coopButtonTransform.Get(), isActive);
}
void StandardUIController::SetActiveCoopChestFingerPoint(bool isActive) {
  MoveFinger(coopChestFingerPoint, coopChestButtonTransform.Get(), isActive);
}
void StandardUIController::SetActiveTrophyFingerPoint(bool isActive) {
  MoveFinger(trophyFingerPoint, trophyRoadTransform.Get(), isActive);
}
void StandardUIController::SetActiveChestFingerPoint(bool isActive) {
  MoveFinger(chestFingerPoint, chestSlotTransform.Get(), isActive);
}
void StandardUIController::SetActiveQuestFingerPoint(bool isActive) {
  MoveFinger(questFingerPoint, questTransform.Get(), isActive);
}

// This finger has no fixed target, so it is hidden wherever it points.
void StandardUIController::SetActiveRosterFingerPoint(bool isActive, Rect* target) {
  GuideFinger* finger = rosterFingerPoint ? rosterFingerPoint->Get<GuideFinger>() : nullptr;
  if (!finger) return;
  if (isActive)
    finger->PointAt(target);
  else
    finger->Hide();
}

// Panels of the guides for new players (FTUE: first-time user experience)

void StandardUIController::SetActiveChestFtueAcceptRewardPanel(bool isActive) {
  ShowPart(chestFtueAcceptReward, isActive);
}
void StandardUIController::SetActiveUpgradeFtueAcceptPanel(bool isActive) { ShowPart(upgradeFtueAccept, isActive); }
void StandardUIController::SetActiveEquippedFtueAcceptPanel(bool isActive) { ShowPart(equippedFtueAccept, isActive); }

// Tabs

int StandardUIController::NavBarButtonOf(StandardMenuPage page) const {
  for (size_t i = 0; i < navBarButtons.size(); ++i) {
    const auto* toggle = dynamic_cast<StandardMenuPageToggle*>(navBarButtons[i].Get());
    if (toggle && toggle->toPage == page && toggle->object->ActiveSelf()) return int(i);
  }
  return -1;
}

void StandardUIController::LockNavBarButtons(int keepUnlocked) {
  if (pageInputBlocker && pageInputBlocker->ActiveSelf()) UnlockNavBarButtons();  // another guide had locked them
  constexpr float lockedAlpha = 0.35f;
  navBarButtonState.clear();
  ShowPart(pageInputBlocker, true);
  for (size_t i = 0; i < navBarButtons.size(); ++i) {
    StandardUI::QvToggle* button = navBarButtons[i].Get();
    navBarButtonState.push_back(button && button->interactable);
    if (!button || int(i) == keepUnlocked) continue;
    button->interactable = false;
    button->object->GetOrAdd<Group>()->alpha = lockedAlpha;
  }
}

void StandardUIController::UnlockNavBarButtons() {
  for (size_t i = 0; i < navBarButtons.size(); ++i) {
    if (!navBarButtons[i]) continue;
    navBarButtons[i]->interactable = i >= navBarButtonState.size() || navBarButtonState[i];
    navBarButtons[i]->object->GetOrAdd<Group>()->alpha = 1;
  }
  ShowPart(pageInputBlocker, false);
}

// Parts that a guide hides

void StandardUIController::SetCoopBattleButtonActive(bool active) { ShowPart(coopBattleButton, active); }
void StandardUIController::SetFreeButtonsActive(bool active) { ShowPart(freeButtons, active); }
void StandardUIController::SetArenaDisplayActive(bool active) { ShowPart(arenaDisplay, active); }
void StandardUIController::SetQuestButtonActive(bool active) { ShowPart(questButton, active); }

void StandardUIController::ControlMainMenuTopBar(bool active) {
  if (menuTopBar) menuTopBar->ControlButtons(active);
}

void StandardUIController::SetTutorialBarProgress(float fillCurrent, float fillMax, const std::string& fillText,
                                                  const std::string& nextText) {
  ShowPart(tutorialProgress, true);
  if (tutorialBar) tutorialBar->amount = fillMax > 0 ? fillCurrent / fillMax : 1;
  SetText(tutorialText, fillText);
  SetText(nextTutorial, nextText);
}
