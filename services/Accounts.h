#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// The names of these fields are stored: if one of them changes, players are signed out.
struct Account {
  std::string id, displayName;
  std::vector<std::string> providers;  // "google.com", "apple.com"; none for a guest
};
FIELDS(Account, id, displayName, providers)

struct Credential {
  std::string provider, idToken, accessToken, rawNonce, authorizationCode;
};

// Signs the player in and out. The account is remembered on this device until the player signs out.
class Accounts {
 public:
  static constexpr std::string_view google = "google.com", apple = "apple.com";

  static const std::optional<Account>& Current();
  static engine::Task<Account> SignInAnonymously();
  static engine::Task<Account> SignIn(Credential credential);
  static engine::Task<Account> SignInThroughWeb(std::string provider);  // asks for a credential itself
  static engine::Task<Account> Link(Credential credential);             // links it to the current account
  static engine::Task<Account> Unlink(std::string provider);
  // Link() and Confirm() fail with this message.
  static constexpr const char* credentialInUse = "this credential belongs to another account";
  // Succeeds if the credential belongs to the current account. Call it before Delete(), with a new one.
  static engine::Task<> Confirm(Credential credential);
  static engine::Task<> Delete();
  static engine::Task<bool> Exists();  // false if the current account was deleted on another device
  static void SignOut();

  // Calls back on the main thread: once soon after this call, then whenever the account changes.
  static void Watch(engine::Action<> changed);

  // Asks the device's own sign-in for a credential.
  static engine::Task<Credential> AskDevice(std::string provider, std::string clientId, std::string hashedNonce = {});
};

}  // namespace services
