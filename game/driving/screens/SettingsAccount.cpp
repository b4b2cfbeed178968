// Signing in, signing out and deleting the account
#include "engine/platform/Device.h"
#include "engine/platform/Notifications.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/online/auth/CredentialProvider.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/StashedSaves.h"
#include "game/shared/shop/Purchaser.h"
#include "services/Database.h"
#include "services/Settings.h"

namespace {

constexpr const char* tryLater = ToSay("Please try again later.");
constexpr const char* cloudLater = ToSay("Your cars will be saved to the cloud as soon as we can reach it.");
constexpr const char* chooseFirst = ToSay("Restart the game and choose one of your two saved games first.");

using StandardModules::AuthSystem::CredProviders::CredentialProvider;
using StandardModules::SaveSystem::Backends::HybridSaveBackend;
namespace cloud = StandardModules::SaveSystem::Backends::cloud;

void Ask(const char* title, const char* message, const char* yes, Action<> confirmed) {
  SystemDialog::Show(Say(title), Say(message), {Say("No"), {}}, {Say(yes), std::move(confirmed)});
}

// Like Ask(), but for things that can't be undone: the default answer is "No".
void AskCarefully(const std::string& title, const std::string& message, const std::string& yes, Action<> confirmed) {
  SystemDialog::Show(title, message, {Say("No"), {}, true}, {yes, std::move(confirmed)});
}

void RefuseSignOut(const char* reason) {
  SystemDialog::Show(Say("You're still signed in"), Say(reason), {Say("OK"), {}});
}

const char* WhySignInFailed(AuthController::AuthFailureReason reason) {
  using enum AuthController::AuthFailureReason;
  switch (reason) {
    case CRED_FAILED:
      return ToSay("Could not recieve credential from sign in method. Please try again later.");
    case SIGN_IN_FAILED:
      return ToSay("Sign-in didn't work. Please write to us with the \"Contact Us\" option.");
    case CANCELLED:
      return ToSay("Sign in cancelled.");
    case NONE:
    case LINK_FAILED:
    case OTHER:
      break;
  }
  return tryLater;
}

// Returns the sign-in service that can re-authenticate the player; null for a guest.
CredentialProvider* ProviderOf(const Account& account) {
  for (const std::string& provider : account.providers)
    for (const AuthController::Service& service : AuthController::Services())
      if (provider == service.provider) return service.credentials();
  return nullptr;
}

// Returns whether the player has bought something for the card game and not collected it yet. After signing out, the
// store would give it to the next player.
bool HasUncollectedPurchase() {
  const Purchaser* store = Purchaser::instance.Get();
  return store && std::ranges::any_of(store->iapItems, [&](const IAPItem& item) {
           return Purchaser::BelongsToCardGame(item.productID) &&
                  !store->GetTransactionId({.id = item.productID}).empty();
         });
}

}  // namespace

void SettingsMenu::ShowAccount() {
  const bool signedIn = std::ranges::any_of(
      AuthController::Services(), [](const AuthController::Service& service) { return QvPrefs::GetBool(service.key); });
  // This text says "Your cars are safe", which is only true once they are in the cloud.
  const char* status = "txtSignedInWords";
  if (cloud::CompareGames() == cloud::CloudGame::Apart)
    status = chooseFirst;
  else if (!Device::IsOnline())
    status = cloudLater;
  if (signedIn)
    if (auto* text = cloudSaveSignOutPanel->GetInChildren<LocalizedText>(Inactive::Include)) text->SetTxtTag(status);
  ShowPart(cloudSaveSignInPanel, !signedIn);
  ShowPart(cloudSaveSignOutPanel, signedIn);
}

void SettingsMenu::ShowLoadingScreen(bool shown) { ShowPart(loadingScreenObject, shown); }

void SettingsMenu::SignInWithApplePressed() {
  ShowLoadingScreen(true);
  wasSignedOut = !Accounts::Current();
  AuthController::Instance()->SignInWithApple({this, [this](bool success, AuthController::AuthFailureReason why) {
                                                 OnSignInFinished(success, int(why), AuthController::appleKey);
                                               }});
}
void SettingsMenu::SignInWithGooglePressed() {
  ShowLoadingScreen(true);
  wasSignedOut = !Accounts::Current();
  AuthController::Instance()->SignInWithGoogle({this, [this](bool success, AuthController::AuthFailureReason why) {
                                                  OnSignInFinished(success, int(why), AuthController::googleKey);
                                                }});
}

void SettingsMenu::RememberSignIn(const char* preferenceKey) {
  QvPrefs::SetInt(AuthController::chosenKey, 1);
  QvPrefs::SetBool(preferenceKey, true);
}

Routine SettingsMenu::ShowCloudStatus() {
  ShowLoadingScreen(true);
  bool uploaded = false;
  co_await HybridSaveBackend::UploadAll(&uploaded);
  ShowLoadingScreen(false);
  SystemDialog::Show(Say("You're signed in"), uploaded ? Say("Your cars are now saved in the cloud.") : Say(cloudLater),
                     {Say("OK"), {}});
}

// Switches to the saved game of the account. The running game belongs to the previous account, so it must not be saved
// any more once the other one is signed in. The next start loads the game of that account.
void SettingsMenu::ContinueLinkedGame(const char* preferenceKey) {
  ShowLoadingScreen(true);
  SaveFileManager::FinishSaving();
  SaveFileManager::SuspendSaving();
  AuthController::Instance()->SignInToLinkedAccount(
      {this, [this, preferenceKey](bool success, AuthController::AuthFailureReason why) {
         ShowLoadingScreen(false);
         if (!success) {
           SaveFileManager::ResumeSaving();
           return OnSignInFinished(false, int(why), preferenceKey);
         }
         RememberSignIn(preferenceKey);
         QuitSoon(Say("You're signed in"), Say("The app will now close. Reopen it to continue that game."));
       }});
}

void SettingsMenu::OnSignInFinished(bool success, int reason, const char* preferenceKey) {
  ShowLoadingScreen(false);
  const auto why = AuthController::AuthFailureReason(reason);
  if (success) {
    RememberSignIn(preferenceKey);
    ShowAccount();
    // Quit now: the next start loads the account's saved game, so anything won or bought until then would be lost.
    if (wasSignedOut) return QuitSoon(ToSay("You're signed in"));
    Run(ShowCloudStatus());
    return;
  }
  if (why == AuthController::AuthFailureReason::LINK_FAILED && Device::IsOnline()) {
    const std::string here = cloud::Described(SaveFileManager::GetSaveFile("CarSave"), cloud::LocalMeta());
    const char* question = ToSay(
        "If you continue it, you'll lose the cars and coins on this device.\nYou'll keep your trucks.\n\nThis "
        "device – {0}");
    if (StashedSaves::Any())
      question = ToSay(
          "If you continue it, you'll lose the cars and coins on this device.\nIf you left trucks here when you "
          "signed out, they replace the present ones until you sign out again.\n\nThis device – {0}");
    return AskCarefully(Say("This account already has a saved game"), Say(question, here), Say("Continue that game"),
                        {this, [this, preferenceKey] { ContinueLinkedGame(preferenceKey); }});
  }
  SystemDialog::Show(Say("Sign in failed"), Say(WhySignInFailed(why)), {Say("OK"), {}});
}

// A guest account is deleted instead, because nobody could sign in to it again.
void SettingsMenu::SignOutAndRestartPressed() {
  if (Accounts::Current() && !Accounts::Current()->providers.empty())
    return Ask(ToSay("Sign out?"), ToSay("Your cars stay in the cloud. Your trucks stay on this device."), ToSay("Yes"),
               {this, [this] { Run(SignOut()); }});
  Ask(ToSay("Set Up Cloud Save Backup?"),
      ToSay("The app will close. Relaunch the app to sign in. \n\n Your current progress will be deleted!"),
      ToSay("Yes"), {this, [this] { Run(DeleteGuest()); }});
}

// Removes the player's data from this device, so that the next player doesn't get it. The cars stay in the cloud, and
// the data of the card game is put aside here until this player comes back.
Routine SettingsMenu::SignOut() {
  if (HasUncollectedPurchase()) {
    RefuseSignOut(ToSay("You have a purchase waiting in Feast Lane. Collect it there first."));
    co_return;
  }
  if (cloud::CompareGames() == cloud::CloudGame::Apart) {
    RefuseSignOut(chooseFirst);
    co_return;
  }
  ShowLoadingScreen(true);
  bool uploaded = false;
  co_await HybridSaveBackend::UploadAll(&uploaded);
  ShowLoadingScreen(false);
  FileSave::isReadOnlyMode = uploaded;  // no file may change while they are being put aside
  const bool stashed = uploaded && Guard("[SettingsMenu]", [] { StashedSaves::Put(AuthController::UserId()); });
  if (!stashed) {
    FileSave::isReadOnlyMode = false;
    RefuseSignOut(ToSay("Your cars couldn't be saved to the cloud. Please try again later."));
    co_return;
  }
  SaveFileManager::SuspendSaving();
  // The files go first: if the program is killed in between, the player is still signed in, and the next start loads
  // them from the cloud. While the state is SignedIn, they would be deleted there, too.
  AuthController::State = AuthState::NotSignedIn;
  AuthController::OnSignOut.Raise(true);
  SaveFileManager::DeleteAllFiles();
  Accounts::SignOut();
  if (Accounts::Current()) {  // signing out couldn't be saved, so the player will still be signed in at the next start
    QuitSoon(ToSay("You're still signed in"));
    co_return;
  }
  AuthController::ForgetSignIn();
  Notifications::CancelAll();  // they are about this player's chests
  QuitSoon(ToSay("You're signed out"));
}

// The saved game stays on this device, although the question says otherwise. It is only replaced if the next account
// has one in the cloud.
Routine SettingsMenu::DeleteGuest() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed(tryLater);
    co_return;
  }
  SaveFileManager::SaveNow();
  ShowLoadingScreen(true);
  const Task<> deleted = Accounts::Delete();
  co_await Until([deleted] { return deleted.Done(); });
  AuthController::ForgetSignIn();
  ShowLoadingScreen(false);
  if (deleted.Succeeded()) co_return QuitSoon(ToSay("Sucess"));
  Accounts::SignOut();
  QuitSoon(Say("Failed to delete account"), Say("You're signed out, but the old account still exists."));
}

void SettingsMenu::DeleteAccountPressed() {
  AskCarefully(
      Say("Delete Account and Save?"),
      Say("This option will delete all of your save data, and your cloud save. \n\n All current progress will be "
          "deleted, and the game will close."),
      Say("Yes"), {this, [this] {
                     AskCarefully(Say("Are you sure?"),
                                  Say("ALL SAVE DATA WILL BE DELETED. \n\n Are you sure you want to continue?"),
                                  Say("Delete Save Data"), {this, [this] { Run(DeleteAccount()); }});
                   }});
}

// Each step only starts after the one before has succeeded. If one fails, the player can simply play on.
Routine SettingsMenu::DeleteAccount() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed(tryLater);
    co_return;
  }
  ShowLoadingScreen(true);
  const char* error = nullptr;
  co_await Reauthenticate(&error);
  if (error) co_return ShowDeleteAccountFailed(error);
  SaveFileManager::SuspendSaving();
  bool done = false;
  co_await DeleteCloudSave(&done);
  if (done) {
    const Task<> deleted = Accounts::Delete();
    co_await Until([deleted] { return deleted.Done(); });
    done = deleted.Succeeded();
    if (!done) LogError("[SettingsMenu] Deleting the account failed: {}", deleted.Error());
  }
  if (!done) {
    SaveFileManager::ResumeSaving();
    ShowDeleteAccountFailed(tryLater);
    co_return;
  }
  constexpr float timeout = 5;  // seconds; if the name can't be given up in time, everything else is deleted anyway
  const Task<> nameReleased = releaseName();
  SaveFileManager::WipeAllData();
  co_await Until([nameReleased] { return nameReleased.Done(); }, timeout);
  ShowLoadingScreen(false);
  QuitSoon(ToSay("Account deleted successfully"));
}

Routine SettingsMenu::Reauthenticate(const char** error) {
  CredentialProvider* provider = ProviderOf(*Accounts::Current());
  if (!provider) co_return;

  struct Answer {
    bool received = false;
    std::optional<Credential> credential;
  };
  const auto answer = std::make_shared<Answer>();
  provider->AcquireCredential(
      [answer](std::optional<Credential> credential) { *answer = {true, std::move(credential)}; },
      [answer] { answer->received = true; });
  co_await Until([answer] { return answer->received; });
  if (!answer->credential) {
    *error = tryLater;
    co_return;
  }
  const Task<> checked = Accounts::Confirm(*answer->credential);
  co_await Until([checked] { return checked.Done(); });
  if (checked.Succeeded()) co_return;
  LogError("[SettingsMenu] Re-authentication before account deletion failed: {}", checked.Error());
  *error = checked.Error() == Accounts::credentialInUse ? ToSay("That's a different account.") : tryLater;
}

Routine SettingsMenu::DeleteCloudSave(bool* deleted) {
  *deleted = true;
  // If the remote values arrived too late, this run has no address for the cloud saves and is in LocalOnly mode. The
  // saves are at the default address in that case.
  const std::string& configured = SaveFileManager::Config.saveEndpoint;
  const std::string address = configured.empty() ? services::Settings::Text("save.databaseAddress") : configured;
  const bool cloudSavesAreOff = SaveFileManager::LocalOnly() && !configured.empty();
  if (address.empty() || cloudSavesAreOff) co_return;
  const Task<> removed = Database::At(address).Delete(cloud::RootRef());
  co_await Until([removed] { return removed.Done(); });
  *deleted = removed.Succeeded();
  if (!*deleted) LogError("[SettingsMenu] Deleting the cloud save failed: {}", removed.Error());
}

void SettingsMenu::ShowDeleteAccountFailed(const char* why) {
  ShowLoadingScreen(false);
  SystemDialog::Show(Say("Failed to delete account"), Say(why), {Say("Ok"), {}});
}

void SettingsMenu::QuitSoon(const char* title) { QuitSoon(Say(title), Say("The app will now close.")); }

void SettingsMenu::QuitSoon(const std::string& title, const std::string& message) {
  constexpr float timeout = 5;  // seconds
  SystemDialog::Show(title, message, {Say("Ok"), [] { App::Quit(); }});
  App::Run([]() -> Routine {
    co_await RealSeconds(timeout);
    App::Quit();
  });
}
