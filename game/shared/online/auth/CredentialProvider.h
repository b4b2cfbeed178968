#pragma once
#include "game/shared/core/Singleton.h"
#include "services/Accounts.h"

namespace StandardModules::AuthSystem::CredProviders {

// A way to prove who the player is. AcquireCredential calls exactly one of its two callbacks. Success without a
// credential means that the player is already signed in.
class CredentialProvider {
 public:
  using Success = Action<std::optional<Credential>>;
  virtual ~CredentialProvider() = default;
  virtual std::string GetProviderId() const = 0;
  virtual void AcquireCredential(Success onSuccess, Action<> onFail) = 0;

 protected:
  static void Log(const std::string& message) { engine::Log("[Auth] {}", message); }
  static void Warning(const std::string& message) { engine::LogWarning("[Auth] {}", message); }
  static void Error(const std::string& message) { engine::LogError("[Auth] {}", message); }
  // Asks the device for a credential; `nonce` ties the answer to this request. `errorPrefix` is for the log.
  void AskDevice(const std::string& clientId, const std::string& nonce, Success onSuccess, Action<> onFail,
                 const char* errorPrefix);
};

// Google, through the device's own sign-in.
class GoogleNativeCredentialProvider : public Singleton<GoogleNativeCredentialProvider>, public CredentialProvider {
 public:
  std::string GetProviderId() const override { return std::string(Accounts::google); }
  void AcquireCredential(Success onSuccess, Action<> onFail) override;
  MEMBERS(GoogleNativeCredentialProvider, Component)
};

// Google, through a web page. So far it asks the device, like the one above.
class GoogleOauthCredentialProvider : public Singleton<GoogleOauthCredentialProvider>, public CredentialProvider {
 public:
  std::string GetProviderId() const override { return std::string(Accounts::google); }
  void AcquireCredential(Success onSuccess, Action<> onFail) override;
  MEMBERS(GoogleOauthCredentialProvider, Component)
};

// Apple through the account service's web page, which signs the player in by itself.
class AppleOauthCredentialProvider : public Singleton<AppleOauthCredentialProvider>, public CredentialProvider {
 public:
  std::string GetProviderId() const override { return std::string(Accounts::apple); }
  void AcquireCredential(Success onSuccess, Action<> onFail) override;
  MEMBERS(AppleOauthCredentialProvider, Component)
};

// Apple, through the device's own sign-in.
class AppleNativeCredentialProvider : public Singleton<AppleNativeCredentialProvider>, public CredentialProvider {
 public:
  std::string Token;  // of the last success
  std::string Error;  // message for the player after a failure
  std::string GetProviderId() const override { return std::string(Accounts::apple); }
  void AcquireCredential(Success onSuccess, Action<> onFail) override;
  MEMBERS(AppleNativeCredentialProvider, Component)
};

// Not available on this platform: reports success without a credential, although nobody is signed in.
class GameCenterCredentialProvider : public Singleton<GameCenterCredentialProvider>, public CredentialProvider {
 public:
  std::string GetProviderId() const override { throw std::logic_error("Game Center has no provider id"); }
  void AcquireCredential(Success onSuccess, Action<> onFail) override;
  MEMBERS(GameCenterCredentialProvider, Component)
};

}  // namespace StandardModules::AuthSystem::CredProviders
