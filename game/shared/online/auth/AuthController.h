#pragma once
#include "game/shared/core/OutcomeEvent.h"
#include "game/shared/core/Singleton.h"
#include "services/Accounts.h"

namespace StandardModules::AuthSystem {

namespace CredProviders {
class CredentialProvider;
}

enum class AuthState { NotInitialized, SignedIn, NotSignedIn, PendingSignIn };

// The player's account: signs in, links further ways to sign in, and tells the rest of the game.
class AuthController : public Singleton<AuthController> {
 public:
  enum class SignInMethod { None, Google, Apple, GooglePlayGames, GameCenter, Anonymous };
  enum class AuthFailureReason { NONE, CRED_FAILED, LINK_FAILED, SIGN_IN_FAILED, CANCELLED, OTHER };
  enum class UnlinkFailureReason { NONE, CANCELLED, FAILED };
  using AuthCompleteEvent = Action<bool, AuthFailureReason>;
  using UnlinkCompleteEvent = Action<bool, UnlinkFailureReason>;
  static constexpr const char* KeyRemoteUserId = "auth-userIdRemote";
  // Stored on the device: the player has chosen how he begins, and which service he signed in with. Name a new one in
  // ForgetSignIn, which clears them all, in QvGameManager::SignIntoFirebase, or its players begin as guests at the next
  // start, and in content/settings/device_keys.json, which keeps them on the device. ProviderOf in SettingsAccount.cpp
  // has to know the service, too, or accounts are deleted without asking whether it is the same player.
  static constexpr const char *chosenKey = "PreloadSignInShown", *appleKey = "PreloadSignInApple",
                              *googleKey = "PreloadSignInGoogle";

  static inline AuthState State = AuthState::NotInitialized;  // start-up and the sign-in screen write it too
  static bool IsSignedIn();
  static void ForgetSignIn();   // the next start begins as a guest
  static std::string UserId();  // "firebase_user_unavailable" without a user

  // Whoever joins one of these while State is NotSignedIn is called at once and never again. OnSignIn answers like that
  // when State is SignedIn, too.
  static OutcomeEvent<bool, SignInMethod> OnSignIn;               // after every attempt
  static OutcomeEvent<bool, SignInMethod> OnStateUpdateReceived;  // whenever the service names a user
  static OutcomeEvent<SignInMethod> OnCredentialLinked;
  static OutcomeEvent<bool> OnSignOut;

  // These two call back only after a failure: a success is told by OnSignIn.
  void SignInAnonymously(AuthCompleteEvent completeCallback);
  void SignInWithPlayGamesOrGameCenterOrAnonymous(AuthCompleteEvent completeCallback);
  void SignInWithGoogle(AuthCompleteEvent completeCallback);
  void SignInWithApple(AuthCompleteEvent completeCallback);
  // After LINK_FAILED: signs in to the account to which that credential belongs, in place of this one.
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
  static Routine LeaveDeletedAccount();
  static void SignInFailed();

  std::optional<Credential> _linkedElsewhere;
  static inline SignInMethod _currentSignInMethod = SignInMethod::None;
};

}  // namespace StandardModules::AuthSystem

using StandardModules::AuthSystem::AuthController;
using StandardModules::AuthSystem::AuthState;
