#include "game/cards/menus/MenuInputManager.h"

#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/text/Say.h"

REGISTER(MenuInputManager)

bool MenuInputManager::BackPress() {
  if (!QvModal::BackSeen()) return false;
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || QvModal::ModalOpen()) return true;            // a window can always be closed
  const Ref<SceneObject>& overlay = menus->highlightOverlay;  // always active, so check whether it is lit
  const auto* highlight = overlay ? overlay->Get<StandardUI::HighlightOverlay>() : nullptr;
  const bool lit = highlight ? highlight->Lit() : overlay && overlay->Active();
  const bool messageShown = menus->tutorialMessage && menus->tutorialMessage->Active();
  return !lit && !messageShown;
}

void MenuInputManager::OnUpdate() {
  constexpr float quitCooldown = 0.1f;  // seconds; the key press that has just closed a window must not ask to quit
  if (!BackPress() || QvModal::ModalOpen() || float(Time::now) - QvModal::LastClosedTime() < quitCooldown) return;
  const Control* focused = Control::Focused();
  if (focused && focused->TakesLetters())
    return Control::SetFocus(nullptr);  // the player wants to stop typing, not to quit
  QuitGamePopup();
}

void MenuInputManager::QuitGamePopup() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->ShowGenericPopup({.title = SayTagged("txtQuitting", "Quitting..."),
                           .message = SayTagged("txtDoYouWantToQuit", "Do you want to quit the game?"),
                           .messages = {GenericPopupMessage(Template::Load("ui/cards/garage_door"))},
                           .ok = SayTagged("txtYes", "Yes"),
                           .cancel = SayTagged("txtNo", "No"),
                           .onOk = {this, &MenuInputManager::QuitGame},
                           .titleColour = GenericPopup::Red,
                           .okColour = GenericPopup::Red,
                           .cancelColour = GenericPopup::Green,
                           .alreadyLocalized = LocalizationManager::IsActive()});
}

void MenuInputManager::QuitGame() { App::Quit(); }
