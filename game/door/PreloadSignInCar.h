#pragma once
#include "game/cards/windows/QvWindow.h"
#include "game/shared/online/auth/AuthController.h"

namespace SignIn {

// Asks a new player how to sign in. The account then stays signed in on this device, so later starts don't ask. If
// signing in failed, the next start tries the chosen service again, but asks guests again.
class PreloadSignInCar : public QvWindow {
 public:
  static constexpr const char *SignInKey = AuthController::chosenKey, *AppleSignInKey = AuthController::appleKey,
                              *GoogleSignInKey = AuthController::googleKey;

  Ref<SceneObject> SigningInObj;
  Ref<QvWindow> SignInSuccessObject, SignInFailedObject;
  Action<> onSignInFlowFinishes;

  void SignInApple();
  void SignInGoogle();
  void PlayAsGuest();
  void CloseForm();

  void OnCreate() override;
  void OnUpdate() override;
  void OnDestroy() override;
  MEMBERS(PreloadSignInCar, QvWindow, SigningInObj, SignInSuccessObject, SignInFailedObject, SignInApple, SignInGoogle,
          PlayAsGuest, CloseForm)

 private:
  bool Choose(const char* method, const char* log, const char* how);  // prepares signing in; false if it can't start
  void SetWaiting(bool waiting);
  void OnAuthFinished();
  std::string signInMethod;  // a Service::name or "Guest"; empty until the player has chosen
  bool waitingForAuthResult = false, _closed = false;
};

}  // namespace SignIn
