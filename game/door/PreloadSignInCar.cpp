#include "game/door/PreloadSignInCar.h"

#include "game/shared/save/QvPrefs.h"

namespace SignIn {

REGISTER(PreloadSignInCar)

// The back key does not close this form.
void PreloadSignInCar::OnCreate() {
  Guard("[SignIn]", [this] { QvWindow::OnCreate(); });
  for (QvWindow* window : {static_cast<QvWindow*>(this), SignInSuccessObject.Get(), SignInFailedObject.Get()})
    if (window) window->OnFinishOpen.Add({this, [window] { window->OverrideCanNativeClose(false); }});
}

bool PreloadSignInCar::Choose(const char* method, const char* log, const char* how) {
  if (waitingForAuthResult) return false;
  signInMethod = method;
  Log("[SignIn] {}", log);
  if (!AuthController::Available()) {
    LogError("[SignIn] AuthController.Instance is null, cannot sign in {}", how);
    return false;
  }
  SetWaiting(true);
  return true;
}

void PreloadSignInCar::SignInApple() {
  if (Choose("Apple", "Signing in with Apple", "with Apple")) AuthController::Instance()->SignInWithApple({});
}
void PreloadSignInCar::SignInGoogle() {
  if (Choose("Google", "Signing in with Google", "with Google")) AuthController::Instance()->SignInWithGoogle({});
}
void PreloadSignInCar::PlayAsGuest() {
  if (Choose("Guest", "Play as guest", "anonymously")) AuthController::Instance()->SignInAnonymously({});
}

void PreloadSignInCar::SetWaiting(bool waiting) {
  waitingForAuthResult = waiting;
  if (!SigningInObj) return LogError("[SignIn] SigningInObj is null, cannot set active state");
  SigningInObj->SetActive(waiting);
}

void PreloadSignInCar::OnUpdate() {
  QvWindow::OnUpdate();
  const bool answered = AuthController::State == AuthState::SignedIn || AuthController::State == AuthState::NotSignedIn;
  if (waitingForAuthResult && answered) OnAuthFinished();
}

void PreloadSignInCar::OnAuthFinished() {
  Log("[SignIn] Received auth result");
  SetWaiting(false);
  const bool failed = AuthController::State == AuthState::NotSignedIn;
  if (failed) AuthController::State = AuthState::PendingSignIn;
  const Ref<QvWindow>& result = failed ? SignInFailedObject : SignInSuccessObject;
  if (result) return result->object->SetActive(true);
  LogError("[SignIn] SignIn{}Object is null in OnAuthFinished - cannot show {} UI", failed ? "Failed" : "Success",
           failed ? "failure" : "success");
  CloseForm();
}

// The next start tries the service that was chosen last, even if signing in with it has failed this time.
void PreloadSignInCar::CloseForm() {
  if (_closed) return;
  _closed = true;
  onSignInFlowFinishes();
  for (const AuthController::Service& service : AuthController::Services()) {
    if (signInMethod != service.name) continue;
    QvPrefs::SetInt(SignInKey, 1);  // the next start reads both
    QvPrefs::SetBool(service.key, true);
  }
  CloseWindow();
}

void PreloadSignInCar::OnDestroy() { CloseForm(); }

}  // namespace SignIn
