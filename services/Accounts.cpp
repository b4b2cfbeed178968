#include "services/Accounts.h"

#include <map>

#include "engine/base/Crypto.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "services/Settings.h"

using engine::Json;
using engine::Task;

namespace services {
namespace {

constexpr const char* name = "accounts";

std::filesystem::path Remembered() { return engine::Files::DataFolder() / "account.json"; }

// Which credential belongs to which account: known to all copies of the game, as a server would know it.
std::filesystem::path Directory() { return engine::Files::SharedFolder() / "accounts.json"; }

std::string Identity(const Credential& credential) {
  return engine::ToHex(engine::Sha256(credential.provider + "|" + credential.idToken));
}

std::optional<Account>& Now() {
  static std::optional<Account> account = [] {
    std::optional<Account> kept;
    if (const auto text = engine::Files::Read(Remembered()))
      engine::Guard("[Accounts] reading", [&] { engine::FromJson(engine::ParseJson(*text, "account.json"), kept); });
    return kept;
  }();
  return account;
}

engine::Event<> changed;

Account Become(std::optional<Account> account) {
  Now() = std::move(account);
  if (Now())
    engine::Files::Write(Remembered(), engine::ToJson(*Now()).dump());
  else
    engine::Files::Delete(Remembered());
  engine::PostToMain([] { changed.Raise(); });
  return Now().value_or(Account());
}

std::map<std::string, Account> Known() {
  std::map<std::string, Account> known;
  if (const auto text = engine::Files::Read(Directory()))
    engine::Guard("[Accounts] reading", [&] { engine::FromJson(engine::ParseJson(*text, "accounts.json"), known); });
  return known;
}
void Keep(const std::map<std::string, Account>& known) {
  if (!engine::Files::Write(Directory(), engine::ToJson(known).dump()))
    throw std::runtime_error("the account cannot be stored");
}

Account NewAccount() { return {engine::ToHex(engine::RandomBytes(14)), "", {}}; }

Account SignInNow(const Credential& credential) {
  auto known = Known();
  Account& account = known[Identity(credential)];
  if (account.id.empty()) account = NewAccount();
  account.displayName = "Player", account.providers = {credential.provider};
  Keep(known);
  return Become(account);
}

Account& NeedAccount() {
  if (!Now()) throw std::runtime_error("nobody is signed in");
  return *Now();
}

}  // namespace

const std::optional<Account>& Accounts::Current() { return Now(); }

Task<Account> Accounts::SignInAnonymously() {
  return Answers::Give<Account>(name, [] { return Now() ? *Now() : Become(NewAccount()); });
}
Task<Account> Accounts::SignIn(Credential credential) {
  return Answers::Give<Account>(name, [credential] { return SignInNow(credential); });
}

Task<Account> Accounts::SignInThroughWeb(std::string provider) {
  const auto task = Task<Account>::Begin();
  AskDevice(std::move(provider), {}).Then([task](const Task<Credential>& asked) {
    if (asked.Status() == engine::TaskState::Cancelled) return void(task.Cancel());
    if (!asked.Succeeded()) return void(task.Fail(asked.Error()));
    engine::Guard("[Accounts]", [&] { task.Complete(SignInNow(asked.Value())); });
    task.Fail("the account cannot be stored");  // changes nothing once it has succeeded
  });
  return task;
}

Task<Account> Accounts::Link(Credential credential) {
  return Answers::Give<Account>(name, [credential] {
    Account account = NeedAccount();
    auto known = Known();
    Account& owner = known[Identity(credential)];
    if (!owner.id.empty() && owner.id != account.id)
      throw std::runtime_error("this credential belongs to another account");
    if (std::find(account.providers.begin(), account.providers.end(), credential.provider) == account.providers.end())
      account.providers.push_back(credential.provider);
    owner = account;
    Keep(known);
    return Become(account);
  });
}

Task<Account> Accounts::Unlink(std::string provider) {
  return Answers::Give<Account>(name, [provider] {
    Account account = NeedAccount();
    if (!std::erase(account.providers, provider)) throw std::runtime_error(provider + " is not linked");
    return Become(account);
  });
}

Task<> Accounts::Delete() {
  return Answers::Give<std::monostate>(name, [] {
    auto known = Known();
    std::erase_if(known, [id = NeedAccount().id](const auto& entry) { return entry.second.id == id; });
    Keep(known);
    Become({});
    return std::monostate();
  });
}

void Accounts::SignOut() {
  if (Now()) Become({});
}

void Accounts::Watch(engine::Action<> listener) {
  changed.Add(listener);
  engine::PostToMain([listener] { listener(); });
}

Task<Credential> Accounts::AskDevice(std::string provider, std::string, std::string) {
  const auto task = Task<Credential>::Begin();
  const std::string player = Settings::Text("accounts.player", "player@rovanta.test");
  engine::SystemDialog::Show("Sign in", "Continue as " + player + "?", {"Cancel", [task] { task.Cancel(); }},
                             {"Continue", [task, provider, player] { task.Complete({provider, player, "", "", ""}); }});
  return task;
}

}  // namespace services
