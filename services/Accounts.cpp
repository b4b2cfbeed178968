#include "services/Accounts.h"

#include <map>

#include "engine/base/Crypto.h"
#include "engine/base/File.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "services/Settings.h"

using engine::Json;
using engine::Task;

namespace services {
namespace {

constexpr const char* accountsService = "accounts";
constexpr size_t idLength = 14;  // random bytes, so an id has twice as many characters

std::filesystem::path AccountFile() { return engine::Files::DataFolder() / "account.json"; }

template <class T>
void SaveFile(const std::filesystem::path& file, const T& value) {
  if (!engine::Files::WriteJson(file, engine::ToJson(value).dump()))
    throw std::runtime_error("the account cannot be stored");
}

// The account that a credential belongs to. Shared by all copies of the game, as on a server. The names of these fields
// are stored: if one of them changes, players get new accounts.
struct Entry {
  std::string provider, account;
};
FIELDS(Entry, provider, account)

// The accounts of all credentials, in accounts.json. Locks the file while it is read, changed and stored. Throws if it
// can't be read, so that it is never overwritten.
class Directory {
 public:
  std::map<std::string, Entry> entries;  // by the credential's identity

  // Not initialised where `entries` is declared, because the lock isn't held yet there.
  Directory() { entries = engine::FromJsonOrThrow<decltype(entries)>(engine::Files::ReadJson(file), "accounts.json"); }
  void Save() const { SaveFile(file, entries); }
  Account AccountOf(const std::string& id) const {
    Account account{id, "Player", {}};
    for (const auto& [identity, entry] : entries)
      if (entry.account == id) account.providers.push_back(entry.provider);
    return account;
  }

 private:
  const std::filesystem::path file = engine::Files::SharedFolder() / "accounts.json";
  const engine::FileLock lock{file.string() + ".lock"};
};

// Accounts are stored under this key. If it were calculated differently, every player would get a new account.
std::string Identity(const Credential& credential) {
  return engine::ToHex(engine::Sha256(credential.provider + "|" + credential.idToken));
}

std::optional<Account>& CurrentAccount() {
  static std::optional<Account> account = [] {
    std::optional<Account> kept;
    engine::Guard("[Accounts] reading", [&] {
      if (const Json known = engine::Files::ReadJson(AccountFile()); !known.empty())
        engine::FromJson(known, "account.json", kept);
    });
    return kept;
  }();
  return account;
}

engine::Event<> changed;

Account SetCurrentAccount(std::optional<Account> account) {
  SaveFile(AccountFile(), account);
  CurrentAccount() = std::move(account);
  engine::PostToMain([] { changed.Raise(); });
  return CurrentAccount().value_or(Account());
}

Account NewAccount() { return {engine::ToHex(engine::RandomBytes(idLength)), "", {}}; }

Account SignInNow(const Credential& credential) {
  Directory directory;
  Entry& entry = directory.entries[Identity(credential)];
  if (entry.account.empty()) entry = {credential.provider, NewAccount().id};
  directory.Save();
  return SetCurrentAccount(directory.AccountOf(entry.account));
}

Account& AccountOrThrow() {
  if (!CurrentAccount()) throw std::runtime_error("nobody is signed in");
  return *CurrentAccount();
}

}  // namespace

const std::optional<Account>& Accounts::Current() { return CurrentAccount(); }

Task<Account> Accounts::SignInAnonymously() {
  return Answers::Give<Account>(accountsService,
                                [] { return CurrentAccount() ? *CurrentAccount() : SetCurrentAccount(NewAccount()); });
}
Task<Account> Accounts::SignIn(Credential credential) {
  return Answers::Give<Account>(accountsService, [credential] { return SignInNow(credential); });
}

Task<Account> Accounts::SignInThroughWeb(std::string provider) {
  const auto task = Task<Account>::Begin();
  AskDevice(std::move(provider), {}).Then([task](const Task<Credential>& asked) {
    if (!asked.Succeeded()) return void(task.Cancel());  // the player has cancelled
    SignIn(asked.Value()).Then([task](const Task<Account>& signedIn) {
      signedIn.Succeeded() ? task.Complete(signedIn.Value()) : task.Fail(signedIn.Error());
    });
  });
  return task;
}

Task<Account> Accounts::Link(Credential credential) {
  return Answers::Give<Account>(accountsService, [credential] {
    const std::string id = AccountOrThrow().id;
    Directory directory;
    Entry& entry = directory.entries[Identity(credential)];
    if (!entry.account.empty() && entry.account != id) throw std::runtime_error(credentialInUse);
    entry = {credential.provider, id};
    directory.Save();
    return SetCurrentAccount(directory.AccountOf(id));
  });
}

Task<Account> Accounts::Unlink(std::string provider) {
  return Answers::Give<Account>(accountsService, [provider] {
    const std::string id = AccountOrThrow().id;
    Directory directory;
    const auto linked = [&](const auto& entry) {
      return entry.second.account == id && entry.second.provider == provider;
    };
    if (!std::erase_if(directory.entries, linked)) throw std::runtime_error(provider + " is not linked");
    const Account account = SetCurrentAccount(directory.AccountOf(id));
    directory.Save();  // comes last, so that unlinking can be tried again if anything fails
    return account;
  });
}

Task<> Accounts::Confirm(Credential credential) {
  return Answers::Give<std::monostate>("accounts.confirm", [credential] {
    const Directory directory;
    const auto known = directory.entries.find(Identity(credential));
    if (known == directory.entries.end() || known->second.account != AccountOrThrow().id)
      throw std::runtime_error(credentialInUse);
    return std::monostate();
  });
}

Task<> Accounts::Delete() {
  return Answers::Give<std::monostate>("accounts.delete", [] {
    Directory directory;
    const std::string id = AccountOrThrow().id;
    std::erase_if(directory.entries, [&](const auto& entry) { return entry.second.account == id; });
    directory.Save();
    SetCurrentAccount({});
    return std::monostate();
  });
}

Task<bool> Accounts::Exists() {
  return Answers::Give<bool>(accountsService, [] {
    const Account& account = AccountOrThrow();
    const bool isGuest = account.providers.empty();  // guests only have one device
    return isGuest || !Directory().AccountOf(account.id).providers.empty();
  });
}

void Accounts::SignOut() {
  if (CurrentAccount()) engine::Guard("[Accounts] signing out", [] { SetCurrentAccount({}); });
}

void Accounts::Watch(engine::Action<> listener) {
  changed.Add(listener);
  engine::PostToMain([listener] { listener(); });
}

Task<Credential> Accounts::AskDevice(std::string provider, std::string, std::string) {
  const auto task = Task<Credential>::Begin();
  // Accounts are found by this name, see Identity(). With a different one, the player gets a new account.
  const std::string player = Settings::Text("accounts.player", "player@rovanta.test");
  engine::SystemDialog::Show("Sign in", "Continue as " + player + "?", {"Cancel", [task] { task.Cancel(); }},
                             {"Continue", [task, provider, player] { task.Complete({provider, player, "", "", ""}); }});
  return task;
}

}  // namespace services
