#include "game/cards/friends/QuickMatchPopup.h"

#include "game/cards/friends/CustomMatchForm.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/matches/BoostedModes.h"
#include "game/cards/record/matches/MatchType.h"

REGISTER(QuickMatchPopup)

void QuickMatchPopup::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(MenuTutorialController::onHighlightQuickMatchE, &QuickMatchPopup::HighlightQuickMatch);
}

void QuickMatchPopup::Init(MatchType mode, const std::string& title, const Action<>& buttonCallback) {
  matchMode = mode;
  SetText(titleText, title);
  const bool duel = mode == MatchType::Multiplayer;
  ShowPart(boostedMatch, BoostedModes::GetGameModeBoosted(duel ? BoostMode::PVP : BoostMode::Coop));
  onButtonClicked = buttonCallback;
}

void QuickMatchPopup::StartGame() {
  const Action<> start = onButtonClicked;
  CloseWindow();
  start();
}

void QuickMatchPopup::CustomMatch() { CreateCustomMatch(matchMode); }

void QuickMatchPopup::CreateCustomMatch(MatchType matchType) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!customMatchPopupPrefab || !menus) return;
  customMatchPopup = CopyObject(customMatchPopupPrefab.Get(), menus->contentContainer.Get());
  if (auto* form = customMatchPopup->GetInChildren<CustomMatchForm>())
    form->Init(matchType, QvPhotonManager::CustomGameLobbyName);
  CloseWindow();
}

void QuickMatchPopup::HighlightQuickMatch() {
  constexpr vec2 highlightSize{1.1f, 1.3f};
  StandardUIController* menus = StandardUIController::IfAvailable();
  Rect* button = quickMatchButton ? Rect::Of(quickMatchButton->object) : nullptr;
  if (menus && button)
    menus->HighlightUIElement(/*active*/ true, button->WorldPosition(), highlightSize, /*overrideCanvasSorting*/ false);
  ShowPart(fingerPoint, true);
}
