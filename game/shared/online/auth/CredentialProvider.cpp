#include "game/shared/online/auth/CredentialProvider.h"

#include "engine/base/Crypto.h"
#include "services/Settings.h"

namespace StandardModules::AuthSystem::CredProviders {

REGISTER(GoogleNativeCredentialProvider)
REGISTER(GoogleOauthCredentialProvider)
REGISTER(AppleOauthCredentialProvider)
REGISTER(AppleNativeCredentialProvider)
REGISTER(GameCenterCredentialProvider)

void CredentialProvider::AskDevice(const std::string& clientId, const std::string& nonce, Success onSuccess,
                                   Action<> onFail, const char* errorPrefix) {
  Accounts::AskDevice(GetProviderId(), clientId, nonce.empty() ? "" : ToHex(Sha256(nonce)))
      .Then([=](const Task<Credential>& asked) {
        if (!asked.Succeeded()) {
          Error(errorPrefix + asked.Error());
          return onFail();
        }
        Credential credential = asked.Value();
        credential.rawNonce = nonce;
        onSuccess(credential);
      });
}

void GoogleNativeCredentialProvider::AcquireCredential(Success onSuccess, Action<> onFail) {
  AskDevice(Settings::Text("accounts.googleClientId"), "", std::move(onSuccess), std::move(onFail),
            "Google Native Sign-in failed: ");
}

void GoogleOauthCredentialProvider::AcquireCredential(Success onSuccess, Action<> onFail) {
  AskDevice(Settings::Text("accounts.googleClientId"), "", std::move(onSuccess), std::move(onFail),
            "Failed to get token response: ");
}

void AppleOauthCredentialProvider::AcquireCredential(Success onSuccess, Action<> onFail) {
  Accounts::SignInThroughWeb(GetProviderId()).Then([=](const Task<Account>& signedIn) {
    if (!signedIn.Succeeded()) {
      CredentialProvider::Error("The provider's sign-in was cancelled or met an error: " + signedIn.Error());
      return onFail();
    }
    onSuccess(std::nullopt);
    CredentialProvider::Log("Login success : " + signedIn.Value().displayName + " : " + signedIn.Value().id);
  });
}

void AppleNativeCredentialProvider::AcquireCredential(Success onSuccess, Action<> onFail) {
  AskDevice(Settings::Text("accounts.appleClientId"), NewGuid(),
            {this,
             [this, onSuccess](std::optional<Credential> credential) {
               Token = credential->idToken;
               onSuccess(std::move(credential));
             }},
            {this,
             [this, onFail] {
               Error = "Retrieving Apple Id Token failed.";
               onFail();
             }},
            "Sign-in with Apple error. Message: ");
}

void GameCenterCredentialProvider::AcquireCredential(Success onSuccess, Action<>) {
  Warning("GameCenter sign in not supported on this platform.");
  onSuccess(std::nullopt);
}

}  // namespace StandardModules::AuthSystem::CredProviders
