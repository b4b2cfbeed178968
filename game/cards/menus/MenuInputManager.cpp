#include "game/cards/menus/MenuInputManager.h"

#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/StandardUIController.h"

REGISTER(MenuInputManager)

bool MenuInputManager::BackPress() {
  if (!QvModal::BackSeen()) return false;
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || QvModal::ModalOpen()) return true;            // a window can always be closed
  const Ref<SceneObject>& overlay = menus->highlightOverlay;  // always active: it counts only while it is lit
  const auto* light = overlay ? overlay->Get<StandardUI::HighlightOverlay>() : nullptr;
  const bool lit = light ? light->Lit() : overlay && overlay->Active();
  return !lit && !(menus->tutorialMessage && menus->tutorialMessage->Active());
}

void MenuInputManager::OnUpdate() {
  constexpr float afterWindow = 0.1f;  // seconds after a window has closed in which its key press does not ask
  if (!BackPress() || QvModal::ModalOpen() || float(Time::now) - QvModal::LastClosedTime() < afterWindow) return;
  const Control* focused = Control::Focused();
  if (focused && focused->TakesLetters())
    return Control::SetFocus(nullptr);  // he has done with typing, not with the game
  QuitGamePopup();
}

void MenuInputManager::QuitGamePopup() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const auto say = [](const char* tag, const char* english) { return LocalizationManager::Translate(tag, english); };
  menus->ShowGenericPopup({.title = say("txtQuitting", "Quitting..."),
                           .message = say("txtDoYouWantToQuit", "Do you want to quit the game?"),
                           .messages = {GenericPopupMessage(Template::Load("ui/cards/garage_door"))},
                           .ok = say("txtYes", "Yes"),
                           .cancel = say("txtNo", "No"),
                           .onOk = {this, &MenuInputManager::QuitGame},
                           .titleColour = GenericPopup::Red,
                           .okColour = GenericPopup::Red,
                           .cancelColour = GenericPopup::Green,
                           .alreadyLocalized = LocalizationManager::IsActive()});
}

void MenuInputManager::QuitGame() { App::Quit(); }
