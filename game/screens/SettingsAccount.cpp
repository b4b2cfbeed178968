// Signing in and out, and leaving for good.
#include "engine/platform/SystemDialog.h"
#include "game/core/text/Say.h"
#include "game/online/auth/AuthController.h"
#include "game/online/auth/CredentialProvider.h"
#include "game/save/QvPrefs.h"
#include "game/save/SaveFileManager.h"
#include "game/screens/SettingsMenu.h"
#include "services/Database.h"

namespace {

constexpr const char *appleKey = "PreloadSignInApple", *googleKey = "PreloadSignInGoogle",
                     *shownKey = "PreloadSignInShown";

using StandardModules::AuthSystem::CredProviders::AppleOauthCredentialProvider;
using StandardModules::AuthSystem::CredProviders::CredentialProvider;
using StandardModules::AuthSystem::CredProviders::GoogleNativeCredentialProvider;

void Ask(const char* title, const char* message, const char* yes, Action<> confirmed) {
  SystemDialog::Show(Say(title), Say(message), {Say("No"), {}}, {Say(yes), std::move(confirmed)});
}

const char* WhySignInFailed(AuthController::AuthFailureReason reason) {
  using enum AuthController::AuthFailureReason;
  switch (reason) {
    case CRED_FAILED:
      return "Could not recieve credential from sign in method. Please try again later.";
    case SIGN_IN_FAILED:
      return "The sign-in service did not accept you. Please write to us with the \"Contact Us\" option.";
    case CANCELLED:
      return "Sign in cancelled.";
    default:
      return "Please try again later.";
  }
}

// The sign-in service that can confirm once more who the player is; none for a guest.
CredentialProvider* ProviderOf(const Account& account) {
  for (const std::string& provider : account.providers) {
    if (provider == Accounts::apple) return AppleOauthCredentialProvider::Instance();
    if (provider == Accounts::google) return GoogleNativeCredentialProvider::Instance();
  }
  return nullptr;
}

}  // namespace

void SettingsMenu::ShowAccount() {
  const bool signedIn = QvPrefs::GetBool(appleKey) || QvPrefs::GetBool(googleKey);
  ShowPart(cloudSaveSignInPanel, !signedIn);
  ShowPart(cloudSaveSignOutPanel, signedIn);
}

void SettingsMenu::ShowWaiting(bool shown) { ShowPart(loadingScreenObject, shown); }

void SettingsMenu::SignInWithApplePressed() {
  ShowWaiting(true);
  AuthController::Instance()->SignInWithApple(
      {this, [this](bool success, AuthController::AuthFailureReason why) { OnSignedIn(success, int(why), appleKey); }});
}
void SettingsMenu::SignInWithGooglePressed() {
  ShowWaiting(true);
  AuthController::Instance()->SignInWithGoogle({this, [this](bool success, AuthController::AuthFailureReason why) {
                                                  OnSignedIn(success, int(why), googleKey);
                                                }});
}

void SettingsMenu::OnSignedIn(bool success, int reason, const char* preference) {
  ShowWaiting(false);
  const auto why = AuthController::AuthFailureReason(reason);
  const SystemDialog::Button ok{Say("OK"), {}};
  if (success) {
    QvPrefs::SetInt(shownKey, 1);
    QvPrefs::SetBool(preference, true);
    ShowAccount();
    return SystemDialog::Show(Say("You are signed in"), Say("Your progress is now kept in the cloud."), ok);
  }
  if (why == AuthController::AuthFailureReason::LINK_FAILED)
    return SystemDialog::Show(Say("This account already has a saved game"),
                              Say("Sign out here first. Then sign in with that account to continue its game."), ok);
  SystemDialog::Show(Say("Sign in failed"), Say(WhySignInFailed(why)), ok);
}

void SettingsMenu::SignOutAndRestartPressed() {
  Ask("Set Up Cloud Save Backup?",
      "The app will close. Relaunch the app to sign in. \n\n Your current progress will be deleted!", "Yes",
      {this, [this] { Run(SignOut()); }});
}

Routine SettingsMenu::SignOut() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed();
    co_return;
  }
  SaveFileManager::SaveNow();
  ShowWaiting(true);
  const Task<> deleted = Accounts::Delete();
  co_await Until([deleted] { return deleted.Done(); });
  QvPrefs::SetBool(appleKey, false);
  QvPrefs::SetBool(googleKey, false);
  QvPrefs::SetInt(shownKey, 0);
  ShowWaiting(false);
  if (!deleted.Succeeded()) {
    Accounts::SignOut();
    SystemDialog::Show(Say("Failed to delete account"), Say("You are signed out, but the old account remains."),
                       {Say("Ok"), {}});
  }
  QuitSoon("Sucess");
}

void SettingsMenu::DeleteAccountPressed() {
  Ask("Delete Account and Save?",
      "This option will delete all of your save data, and your cloud save. \n\n All current progress will be deleted, "
      "and the game will close.",
      "Yes", {this, [this] {
                Ask("Are you sure?", "ALL SAVE DATA WILL BE DELETED. \n\n Are you sure you want to continue?",
                    "Delete Save Data", {this, [this] { Run(DeleteAccount()); }});
              }});
}

// Each step begins only when the one before has succeeded: if one fails, the player can play on as before the deletion.
Routine SettingsMenu::DeleteAccount() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed();
    co_return;
  }
  ShowWaiting(true);
  bool done = false;
  co_await Confirm(&done);
  if (!done) {
    ShowDeleteAccountFailed();
    co_return;
  }
  SaveFileManager::SuspendSaving();
  co_await DeleteCloudSave(&done);
  if (done) {
    const Task<> deleted = Accounts::Delete();
    co_await Until([deleted] { return deleted.Done(); });
    done = deleted.Succeeded();
    if (!done) LogError("[SettingsMenu] Deleting the account failed: {}", deleted.Error());
  }
  if (!done) {
    SaveFileManager::ResumeSaving();
    ShowDeleteAccountFailed();
    co_return;
  }
  SaveFileManager::WipeAllData();
  ShowWaiting(false);
  QuitSoon("Account deleted successfully");
}

Routine SettingsMenu::Confirm(bool* confirmed) {
  CredentialProvider* provider = ProviderOf(*Accounts::Current());
  *confirmed = !provider;
  if (!provider) co_return;

  struct Answer {
    bool came = false;
    std::optional<Credential> credential;
  };
  const auto answer = std::make_shared<Answer>();
  provider->AcquireCredential(
      [answer](std::optional<Credential> credential) { *answer = {true, std::move(credential)}; },
      [answer] { answer->came = true; });
  co_await Until([answer] { return answer->came; });
  if (!answer->credential) co_return;
  const Task<> checked = Accounts::Confirm(*answer->credential);
  co_await Until([checked] { return checked.Done(); });
  *confirmed = checked.Succeeded();
  if (!*confirmed) LogError("[SettingsMenu] Re-authentication before account deletion failed: {}", checked.Error());
}

Routine SettingsMenu::DeleteCloudSave(bool* deleted) {
  *deleted = true;
  const std::string& address = SaveFileManager::Config.saveEndpoint;
  if (SaveFileManager::LocalOnly() || address.empty()) co_return;
  const Task<> removed = Database::At(address).Delete("saves/" + AuthController::UserId());
  co_await Until([removed] { return removed.Done(); });
  *deleted = removed.Succeeded();
  if (!*deleted) LogError("[SettingsMenu] Deleting the cloud save failed: {}", removed.Error());
}

void SettingsMenu::ShowDeleteAccountFailed() {
  ShowWaiting(false);
  SystemDialog::Show(Say("Failed to delete account"), Say("Please try again later."), {Say("Ok"), {}});
}

void SettingsMenu::QuitSoon(const char* title) {
  constexpr float patience = 5;  // seconds
  SystemDialog::Show(Say(title), Say("The app will now close."), {Say("Ok"), [] {
                                                                    Accounts::SignOut();
                                                                    App::Quit();
                                                                  }});
  App::Run([]() -> Routine {
    co_await RealSeconds(patience);
    App::Quit();
  });
}
