#include "game/ui/AndroidBackButtonHandler.h"

REGISTER(AndroidBackButtonHandler)
void AndroidBackButtonHandler::RegisterDialog(Action<>) { NotBuilt("AndroidBackButtonHandler::RegisterDialog"); }
void AndroidBackButtonHandler::UnregisterDialog(const Action<>&) {
  NotBuilt("AndroidBackButtonHandler::UnregisterDialog");
}
void AndroidBackButtonHandler::ClearAll() { NotBuilt("AndroidBackButtonHandler::ClearAll"); }
bool AndroidBackButtonHandler::HasActiveDialogs() const {
  NotBuilt("AndroidBackButtonHandler::HasActiveDialogs");
  return {};
}
bool AndroidBackButtonHandler::HandledThisFrame() const {
  NotBuilt("AndroidBackButtonHandler::HandledThisFrame");
  return {};
}
void AndroidBackButtonHandler::MinimizeGame() { NotBuilt("AndroidBackButtonHandler::MinimizeGame"); }
void AndroidBackButtonHandler::OnUpdate() { NotBuilt("AndroidBackButtonHandler::OnUpdate"); }
