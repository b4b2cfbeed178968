#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// Stored by the names of its fields: under a new one, players would be signed out.
struct Account {
  std::string id, displayName;
  std::vector<std::string> providers;  // "google.com", "apple.com"; none for a guest
};
FIELDS(Account, id, displayName, providers)

struct Credential {
  std::string provider, idToken, accessToken, rawNonce, authorizationCode;
};

// The player's account. It is remembered on this device until it signs out.
class Accounts {
 public:
  static constexpr std::string_view google = "google.com", apple = "apple.com";

  static const std::optional<Account>& Current();
  static engine::Task<Account> SignInAnonymously();
  static engine::Task<Account> SignIn(Credential credential);
  static engine::Task<Account> SignInThroughWeb(std::string provider);  // the service asks the player itself
  static engine::Task<Account> Link(Credential credential);             // to the account signed in now
  static engine::Task<Account> Unlink(std::string provider);
  static constexpr const char* ofAnother = "this credential belongs to another account";  // why Link and Confirm fail
  static engine::Task<> Confirm(Credential credential);  // that the same player asks, before what cannot be undone
  static engine::Task<> Delete();
  static engine::Task<bool> Exists();  // whether the account signed in now was not deleted on another device
  static void SignOut();

  // Called on the main thread: soon for the first time, then whenever somebody signed in or out.
  static void Watch(engine::Action<> changed);

  // Asks the device's own sign-in for a credential.
  static engine::Task<Credential> AskDevice(std::string provider, std::string clientId, std::string hashedNonce = {});
};

}  // namespace services
