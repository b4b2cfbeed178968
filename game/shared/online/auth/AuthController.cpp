#include "game/shared/online/auth/AuthController.h"

#include "engine/platform/Preferences.h"
#include "game/shared/core/SessionInfo.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/online/auth/CredentialProvider.h"
#include "game/shared/save/QvPrefs.h"
#include "services/CrashLog.h"

namespace StandardModules::AuthSystem {

REGISTER(AuthController)

using namespace CredProviders;

namespace {

using Method = AuthController::SignInMethod;
using Failure = AuthController::AuthFailureReason;

constexpr LateHandler once = LateHandler::CalledOnce;

template <class Provider>
CredentialProvider* InstanceOf() {
  return Provider::Instance();
}

// Logs why a task failed. Returns whether the player cancelled it.
template <class T>
bool WasCancelled(const Task<T>& task, const char* what) {
  const bool cancelled = task.Status() == TaskState::Cancelled;
  LogError("[Auth] {} {}", what, cancelled ? "was cancelled." : "met an error: " + task.Error());
  return cancelled;
}

}  // namespace

// Each function returns the outcome for a handler that is added late, or nothing if it has to wait for the event.
OutcomeEvent<bool, Method> AuthController::OnSignIn(once, []() -> OutcomeEvent<bool, Method>::Outcome {
  if (State != AuthState::SignedIn && State != AuthState::NotSignedIn) return {};
  return std::tuple(State == AuthState::SignedIn, _currentSignInMethod);
});
OutcomeEvent<bool, Method> AuthController::OnStateUpdateReceived(once, []() -> OutcomeEvent<bool, Method>::Outcome {
  if (State != AuthState::NotSignedIn) return {};
  return std::tuple(false, _currentSignInMethod);
});
OutcomeEvent<Method> AuthController::OnCredentialLinked(once, []() -> OutcomeEvent<Method>::Outcome {
  if (State != AuthState::NotSignedIn) return {};
  return std::tuple(_currentSignInMethod);
});
OutcomeEvent<bool> AuthController::OnSignOut(once, []() -> OutcomeEvent<bool>::Outcome {
  if (State != AuthState::NotSignedIn) return {};
  return std::tuple(true);
});

std::span<const AuthController::Service> AuthController::Services() {
  static constexpr Service all[] = {{"Apple", appleKey, Accounts::apple, &AuthController::SignInWithApple,
                                     &InstanceOf<AppleNativeCredentialProvider>},
                                    {"Google", googleKey, Accounts::google, &AuthController::SignInWithGoogle,
                                     &InstanceOf<GoogleNativeCredentialProvider>}};
  return all;
}

bool AuthController::IsSignedIn() { return State == AuthState::SignedIn && Accounts::Current(); }
std::string AuthController::UserId() {
  return Accounts::Current() ? Accounts::Current()->id : "firebase_user_unavailable";
}

void AuthController::OnCreate() {
  Singleton::OnCreate();
  Accounts::Watch({this, [this] { Run(AuthStateChanged()); }});
}

Routine AuthController::AuthStateChanged() {
  while (!ThisRun().servicesReady) co_await NextFrame();
  const std::optional<Account> user = Accounts::Current();
  if (!user) {
    if (State != AuthState::SignedIn) co_return;
    Log("Auth state changed: signed out");
    State = AuthState::NotSignedIn;
    OnSignOut.Raise(true);
    co_return;
  }
  OnStateUpdateReceived.Raise(true, _currentSignInMethod);
  if (State == AuthState::SignedIn) co_return;
  State = AuthState::SignedIn;
  SessionInfo::Set(KeyRemoteUserId, user->id);
  Log("User signed in successfully: {} ({})", user->displayName, user->id);
  if (Preferences::GetString(KeyRemoteUserId) != user->id) {
    Preferences::SetString(KeyRemoteUserId, user->id);
    CrashLog::SetKey("uid", user->id);
  }
  OnSignIn.Raise(true, _currentSignInMethod);
  co_await SignOutIfDeleted();
}

// The account may have been deleted on another device. Playing on here must not restore its cloud save.
Routine AuthController::SignOutIfDeleted() {
  const Task<bool> exists = Accounts::Exists();
  co_await Until([exists] { return exists.Done(); });
  if (!exists.Succeeded() || exists.Value()) co_return;
  LogWarning("[Auth] The account no longer exists.");
  ForgetSignIn();
  Accounts::SignOut();
}

void AuthController::ForgetSignIn() {
  QvPrefs::SetInt(chosenKey, 0);
  for (const Service& service : Services()) QvPrefs::SetInt(service.key, 0);
  Preferences::Flush();  // the program may be closed while the next message is shown
}

// If a signed-in player cancels linking another sign-in method, they stay signed in.
void AuthController::SignInFailed() {
  if (IsSignedIn()) return;
  State = AuthState::NotSignedIn;
  OnSignIn.Raise(false, Method::None);
}

void AuthController::SignInAnonymously(AuthCompleteEvent completeCallback) {
  _currentSignInMethod = Method::Anonymous;
  Accounts::SignInAnonymously().Then([completeCallback](const Task<Account>& signIn) {
    if (signIn.Succeeded()) return;  // AuthStateChanged() does the rest
    const bool cancelled = WasCancelled(signIn, "The anonymous sign-in");
    SignInFailed();
    completeCallback(false, cancelled ? Failure::CANCELLED : Failure::OTHER);
  });
}
void AuthController::SignInWithPlayGamesOrGameCenterOrAnonymous(AuthCompleteEvent completeCallback) {
  SignInAnonymously(std::move(completeCallback));
}

void AuthController::SignInWithGoogle(AuthCompleteEvent completeCallback) {
  _currentSignInMethod = Method::Google;
  AskForCredential(*GoogleNativeCredentialProvider::Instance(), std::move(completeCallback));
}

void AuthController::SignInWithApple(AuthCompleteEvent completeCallback) {
  _currentSignInMethod = Method::Apple;
  // If there is an account, only ask for a credential to link. The web page signs in by itself, which could move a
  // guest to another account without asking.
  if (Accounts::Current())
    return AskForCredential(*AppleNativeCredentialProvider::Instance(), std::move(completeCallback));
  AppleOauthCredentialProvider::Instance()->AcquireCredential(
      [completeCallback](std::optional<Credential>) { completeCallback(true, Failure::NONE); },
      {this, [this, completeCallback] { OnGetCredentialFailed(completeCallback); }});
}

void AuthController::AskForCredential(CredentialProvider& provider, AuthCompleteEvent completeCallback) {
  provider.AcquireCredential({this,
                              [this, completeCallback](std::optional<Credential> credential) {
                                OnCredentialReceived(std::move(credential), completeCallback);
                              }},
                             {this, [this, completeCallback] { OnGetCredentialFailed(completeCallback); }});
}

void AuthController::OnGetCredentialFailed(AuthCompleteEvent completeCallback) {
  SignInFailed();
  completeCallback(false, Failure::CRED_FAILED);
}

std::string AuthController::GetProviderIdForCurrentSignInMethod() const {
  switch (_currentSignInMethod) {
    case Method::Google:
      return GoogleNativeCredentialProvider::Instance()->GetProviderId();
    case Method::Apple:
      return AppleOauthCredentialProvider::Instance()->GetProviderId();
    case Method::GameCenter:
      return GameCenterCredentialProvider::Instance()->GetProviderId();
    case Method::None:
    case Method::GooglePlayGames:
    case Method::Anonymous:
      break;
  }
  return "";
}

void AuthController::OnCredentialReceived(std::optional<Credential> credential, AuthCompleteEvent completeCallback) {
  if (!Accounts::Current() || !credential)
    return SignInWithCredential(std::move(credential), std::move(completeCallback));
  const std::vector<std::string>& known = Accounts::Current()->providers;
  const std::string provider = GetProviderIdForCurrentSignInMethod();
  if (!provider.empty() && Contains(known, provider)) {
    Log("[Auth] {} is already linked to the current user: that counts as a successful sign-in.", provider);
    return completeCallback(true, Failure::NONE);
  }
  LinkCredential(*std::move(credential), std::move(completeCallback));
}

void AuthController::SignInWithCredential(std::optional<Credential> credential, AuthCompleteEvent completeCallback) {
  if (!credential) return OnGetCredentialFailed(std::move(completeCallback));
  Accounts::SignIn(*std::move(credential)).Then([completeCallback](const Task<Account>& signIn) {
    if (signIn.Succeeded()) return completeCallback(true, Failure::NONE);
    const bool cancelled = WasCancelled(signIn, "The sign-in with a credential");
    SignInFailed();
    completeCallback(false, cancelled ? Failure::CANCELLED : Failure::SIGN_IN_FAILED);
  });
}

void AuthController::LinkCredential(Credential credential, AuthCompleteEvent completeCallback) {
  _credentialToLink = credential;
  Accounts::Link(std::move(credential)).Then([completeCallback](const Task<Account>& link) {
    if (link.Succeeded()) {
      OnCredentialLinked.Raise(_currentSignInMethod);
      return completeCallback(true, Failure::NONE);
    }
    if (WasCancelled(link, "Linking a credential")) return completeCallback(false, Failure::CANCELLED);
    completeCallback(false, link.Error() == Accounts::credentialInUse ? Failure::LINK_FAILED : Failure::OTHER);
  });
}

void AuthController::SignInToLinkedAccount(AuthCompleteEvent completeCallback) {
  SignInWithCredential(std::exchange(_credentialToLink, {}), std::move(completeCallback));
}

void AuthController::Unlink(std::string provider, const char* name, UnlinkCompleteEvent completeCallback) {
  Accounts::Unlink(std::move(provider)).Then([name, completeCallback](const Task<Account>& unlink) {
    if (unlink.Succeeded()) return completeCallback(true, UnlinkFailureReason::NONE);
    const bool cancelled = unlink.Status() == TaskState::Cancelled;
    if (cancelled)
      Log("{} was cancelled", name);
    else
      Log("{} encountered an error: {}", name, unlink.Error());
    completeCallback(false, cancelled ? UnlinkFailureReason::CANCELLED : UnlinkFailureReason::FAILED);
  });
}
void AuthController::UnlinkGoogleSignIn(UnlinkCompleteEvent completeCallback) {
  Unlink(std::string(Accounts::google), "UnlinkGoogleSignIn", std::move(completeCallback));
}
void AuthController::UnlinkAppleSignIn(UnlinkCompleteEvent completeCallback) {
  Unlink(std::string(Accounts::apple), "UnlinkAppleSignIn", std::move(completeCallback));
}

}  // namespace StandardModules::AuthSystem
