#include "game/shared/ui/AndroidBackButtonHandler.h"

#include "engine/platform/Input.h"
#include "game/shared/ui/QvModal.h"

REGISTER(AndroidBackButtonHandler)

void AndroidBackButtonHandler::OnCreate() {
  StrictSingleton::OnCreate();
  Input::back.Add(this, &AndroidBackButtonHandler::Press);
}

void AndroidBackButtonHandler::RegisterDialog(Action<> callback) {
  if (Contains(activeDialogs, callback))
    return LogWarning("Callback already registered, skipping duplicate registration");
  activeDialogs.push_back(std::move(callback));
  ++dialogsSoFar;
}

void AndroidBackButtonHandler::UnregisterDialog(const Action<>& callback) {
  if (!activeDialogs.empty() && activeDialogs.back() == callback) return activeDialogs.pop_back();
  Log("Attempting to unregister a callback that is not at the top of the stack");
  std::erase(activeDialogs, callback);  // otherwise it would use up a later press, and count as open until then
}

void AndroidBackButtonHandler::ClearAll() {
  if (activeDialogs.empty()) return Log("Back button stack is empty, nothing to clear.");
  activeDialogs.clear();
  Log("Back button stack cleared.");
}

// Removes dialogs that were destroyed with their scene.
void AndroidBackButtonHandler::ForgetDestroyed() {
  std::erase_if(activeDialogs, [](const Action<>& callback) { return !callback; });
}

bool AndroidBackButtonHandler::HasActiveDialogs() const {
  return std::any_of(activeDialogs.begin(), activeDialogs.end(),
                     [](const Action<>& callback) { return bool(callback); });
}

bool AndroidBackButtonHandler::HandledThisFrame() const { return lastHandledFrame == Time::frame; }

// An open QvModal handles the key itself.
void AndroidBackButtonHandler::Press() {
  if (!QvModal::ModalOpen()) OnBack();
}

// Handles one dialog at most, even if it is called twice in a frame.
void AndroidBackButtonHandler::OnBack() {
  if (HandledThisFrame()) return;
  ForgetDestroyed();
  if (activeDialogs.empty()) return MinimizeGame();
  const Action<> top = std::move(activeDialogs.back());
  activeDialogs.pop_back();
  lastHandledFrame = Time::frame;
  Input::ConsumeBack();
  top();
}

void AndroidBackButtonHandler::MinimizeGame() { Log("Nothing to go back to"); }
