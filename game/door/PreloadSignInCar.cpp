#include "game/door/PreloadSignInCar.h"

#include "game/shared/save/QvPrefs.h"

namespace SignIn {

REGISTER(PreloadSignInCar)

namespace {

// If you add a service, CloseForm() also has to store it when it is chosen. AuthController.h lists what else to extend.
constexpr const char *apple = "Apple", *google = "Google", *guest = "Guest";

}  // namespace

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
  if (Choose(apple, "Signing in with Apple", "with Apple")) AuthController::Instance()->SignInWithApple({});
}
void PreloadSignInCar::SignInGoogle() {
  if (Choose(google, "Signing in with Google", "with Google")) AuthController::Instance()->SignInWithGoogle({});
}
void PreloadSignInCar::PlayAsGuest() {
  if (Choose(guest, "Play as guest", "anonymously")) AuthController::Instance()->SignInAnonymously({});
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
  const auto remember = [](const char* serviceKey) {  // the next start reads both
    QvPrefs::SetInt(SignInKey, 1);
    QvPrefs::SetBool(serviceKey, true);
  };
  if (signInMethod == apple) remember(AppleSignInKey);
  if (signInMethod == google) remember(GoogleSignInKey);
  CloseWindow();
}

void PreloadSignInCar::OnDestroy() { CloseForm(); }

}  // namespace SignIn
