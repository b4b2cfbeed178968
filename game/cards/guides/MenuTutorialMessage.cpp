#include "game/cards/guides/MenuTutorialMessage.h"

#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/StandardUIController.h"

REGISTER(MenuTutorialMessage)

namespace {

const StandardUI::HighlightOverlay* SpotlightOfMenu() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  return menu && menu->highlightOverlay ? menu->highlightOverlay->Get<StandardUI::HighlightOverlay>() : nullptr;
}

}  // namespace

MenuTutorialMessage* MenuTutorialMessage::OfMenu() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  return menu && menu->tutorialMessage ? menu->tutorialMessage->Get<MenuTutorialMessage>() : nullptr;
}

void MenuTutorialMessage::OnEnable() {
  if (!canvas) canvas = object->GetInParents<Canvas>(Inactive::Include);
  OpenAnimation();
  OnLateUpdate();
}

void MenuTutorialMessage::Show(const std::string& message, std::optional<vec2> overridePosition,
                               bool overrideCanvasSorting) {
  if (canvas && overrideCanvasSorting) canvas->ownOrder = true;
  requestedPosition = overridePosition;
  if (const StandardUIController* menu = StandardUIController::IfAvailable()) page = menu->CurrentPage();
  if (object->Active()) OpenAnimation();  // it may just be closing
  object->SetActive(true);
  if (!messageText) return;
  messageText->localization.additionalDBs = {XMLDatabase::Tutorial};
  messageText->ShowTag(message, message);
  OnLateUpdate();
}

bool MenuTutorialMessage::IsHidden() const {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  const auto* spotlight = SpotlightOfMenu();
  return menu && (!object->Active() || menu->CurrentPage() != page) && !(spotlight && spotlight->Lit());
}

// Moves the bubble above or below the spotlight if it would cover it, wherever there is more room. Hides the bubble
// while the spotlight waits for a window to close, and while the player is on another page.
void MenuTutorialMessage::OnLateUpdate() {
  constexpr float gap = GuideFinger::length + 20;  // units
  Rect& box = static_cast<Rect&>(*transform);
  vec2 position = requestedPosition.value_or(defaultLocalPosition);
  const auto* spotlight = SpotlightOfMenu();
  const bool spotlightWaits = spotlight && spotlight->Target().IsSet() && !spotlight->Lit();
  if (windowRect) windowRect->object->SetActive(!IsHidden() && !spotlightWaits);
  if (spotlight && spotlight->Lit() && canvas) {
    const Box hole = spotlight->Hole(), screen = GuideTarget::Screen(*canvas);
    const vec2 halfSize = box.Size() * 0.5f;
    const bool apart = position.x + halfSize.x < hole.low.x || position.x - halfSize.x > hole.high.x ||
                       position.y + halfSize.y + gap < hole.low.y || position.y - halfSize.y - gap > hole.high.y;
    const bool roomAbove = screen.high.y - hole.high.y > hole.low.y - screen.low.y;
    if (!apart) position.y = roomAbove ? hole.high.y + gap + halfSize.y : hole.low.y - gap - halfSize.y;
  }
  box.SetAt(position);
}
