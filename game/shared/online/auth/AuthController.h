#pragma once
#include <span>

#include "game/shared/core/OutcomeEvent.h"
#include "game/shared/core/Singleton.h"
#include "services/Accounts.h"

namespace StandardModules::AuthSystem {

namespace CredProviders {
class CredentialProvider;
}

enum class AuthState { NotInitialized, SignedIn, NotSignedIn, PendingSignIn };

// Manages the player's account: signs in, links further sign-in methods, and informs the rest of the game.
class AuthController : public Singleton<AuthController> {
 public:
  enum class SignInMethod { None, Google, Apple, GooglePlayGames, GameCenter, Anonymous };
  enum class AuthFailureReason { NONE, CRED_FAILED, LINK_FAILED, SIGN_IN_FAILED, CANCELLED, OTHER };
  enum class UnlinkFailureReason { NONE, CANCELLED, FAILED };
  using AuthCompleteEvent = Action<bool, AuthFailureReason>;
  using UnlinkCompleteEvent = Action<bool, UnlinkFailureReason>;
  static constexpr const char* KeyRemoteUserId = "auth-userIdRemote";
  // Flags on the device: whether the player has chosen how to begin, and with which service they signed in.
  static constexpr const char *chosenKey = "PreloadSignInShown", *appleKey = "PreloadSignInApple",
                              *googleKey = "PreloadSignInGoogle";
  // A service that players can sign in with.
  struct Service {
    const char *name, *key;  // `key`: its flag, which DeviceKeys.h has to list, too
    std::string_view provider;
    void (AuthController::*signIn)(AuthCompleteEvent);
    CredProviders::CredentialProvider* (*credentials)();  // prove who the player is before the account is deleted
  };
  static std::span<const Service> Services();

  static inline AuthState State = AuthState::NotInitialized;  // also set by the start-up and the sign-in screen
  static bool IsSignedIn();
  static void ForgetSignIn();   // the player begins as a guest at the next start
  static std::string UserId();  // "firebase_user_unavailable" if nobody is signed in

  // The bool tells whether it succeeded. A handler that is added while State is NotSignedIn is called immediately, and
  // not again later. For OnSignIn, this also applies while State is SignedIn.
  static OutcomeEvent<bool, SignInMethod> OnSignIn;  // after each attempt of a player who isn't signed in yet
  static OutcomeEvent<bool, SignInMethod> OnStateUpdateReceived;  // whenever the account service reports a user
  static OutcomeEvent<SignInMethod> OnCredentialLinked;
  static OutcomeEvent<bool> OnSignOut;

  // An anonymous sign-in only calls `completeCallback` if it fails. If it succeeds, it raises OnSignIn.
  void SignInAnonymously(AuthCompleteEvent completeCallback);
  void SignInWithPlayGamesOrGameCenterOrAnonymous(AuthCompleteEvent completeCallback);
  void SignInWithGoogle(AuthCompleteEvent completeCallback);
  void SignInWithApple(AuthCompleteEvent completeCallback);
  // After LINK_FAILED: signs in to the account that the credential belongs to, instead of the current one.
  void SignInToLinkedAccount(AuthCompleteEvent completeCallback);
  void UnlinkGoogleSignIn(UnlinkCompleteEvent completeCallback);
  void UnlinkAppleSignIn(UnlinkCompleteEvent completeCallback);
  std::string GetProviderIdForCurrentSignInMethod() const;

  virtual void OnCredentialReceived(std::optional<Credential> credential, AuthCompleteEvent completeCallback);
  virtual void OnGetCredentialFailed(AuthCompleteEvent completeCallback);
  void OnCreate() override;
  MEMBERS(AuthController, Component)

 private:
  void AskForCredential(CredProviders::CredentialProvider& provider, AuthCompleteEvent completeCallback);
  void SignInWithCredential(std::optional<Credential> credential, AuthCompleteEvent completeCallback);
  void LinkCredential(Credential credential, AuthCompleteEvent completeCallback);
  void Unlink(std::string provider, const char* name, UnlinkCompleteEvent completeCallback);
  Routine AuthStateChanged();
  static Routine SignOutIfDeleted();
  static void SignInFailed();

  // If linking it fails with LINK_FAILED, SignInToLinkedAccount() uses it.
  std::optional<Credential> _credentialToLink;
  static inline SignInMethod _currentSignInMethod = SignInMethod::None;
};

}  // namespace StandardModules::AuthSystem

using StandardModules::AuthSystem::AuthController;
using StandardModules::AuthSystem::AuthState;
