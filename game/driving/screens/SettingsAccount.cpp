// Signing in and out, and leaving for good.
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
#include "game/shared/save/files/RecordsAside.h"
#include "game/shared/shop/Purchaser.h"
#include "services/Database.h"
#include "services/Settings.h"

namespace {

constexpr const char* tryLater = ToSay("Please try again later.");
constexpr const char* cloudLater = ToSay("Your cars go to the cloud as soon as it can be reached.");
constexpr const char* chooseFirst = ToSay("Start the game again and choose one of your two saved games first.");

using StandardModules::AuthSystem::CredProviders::AppleNativeCredentialProvider;
using StandardModules::AuthSystem::CredProviders::CredentialProvider;
using StandardModules::AuthSystem::CredProviders::GoogleNativeCredentialProvider;
using StandardModules::SaveSystem::Backends::HybridSaveBackend;
namespace cloud = StandardModules::SaveSystem::Backends::cloud;

void Ask(const char* title, const char* message, const char* yes, Action<> confirmed) {
  SystemDialog::Show(Say(title), Say(message), {Say("No"), {}}, {Say(yes), std::move(confirmed)});
}

// The same for what cannot be taken back: a key pressed by habit says no.
void AskCarefully(const std::string& title, const std::string& message, const std::string& yes, Action<> confirmed) {
  SystemDialog::Show(title, message, {Say("No"), {}, true}, {yes, std::move(confirmed)});
}

// Why he can't sign out now.
void TellWhyNot(const char* reason) {
  SystemDialog::Show(Say("You are still signed in"), Say(reason), {Say("OK"), {}});
}

const char* WhySignInFailed(AuthController::AuthFailureReason reason) {
  using enum AuthController::AuthFailureReason;
  switch (reason) {
    case CRED_FAILED:
      return ToSay("Could not recieve credential from sign in method. Please try again later.");
    case SIGN_IN_FAILED:
      return ToSay("The sign-in service did not accept you. Please write to us with the \"Contact Us\" option.");
    case CANCELLED:
      return ToSay("Sign in cancelled.");
    case NONE:
    case LINK_FAILED:
    case OTHER:
      break;
  }
  return tryLater;
}

// The sign-in service that can confirm once more who the player is; none for a guest.
CredentialProvider* ProviderOf(const Account& account) {
  for (const std::string& provider : account.providers) {
    if (provider == Accounts::apple) return AppleNativeCredentialProvider::Instance();
    if (provider == Accounts::google) return GoogleNativeCredentialProvider::Instance();
  }
  return nullptr;
}

// Bought for the card game, whose menu hands it out. The store would give it to the next player.
bool PurchaseWaitsInFeastLane() {
  const Purchaser* store = Purchaser::instance.Get();
  return store && std::ranges::any_of(store->iapItems, [&](const IAPItem& item) {
           return Purchaser::BelongsToCardGame(item.productID) &&
                  !store->GetTransactionId({.id = item.productID}).empty();
         });
}

}  // namespace

void SettingsMenu::ShowAccount() {
  const bool signedIn = QvPrefs::GetBool(AuthController::appleKey) || QvPrefs::GetBool(AuthController::googleKey);
  const char* safety = "txtSignedInWords";  // "Your cars are safe": only those in the cloud are
  if (cloud::CompareGames() == cloud::CloudGame::Apart)
    safety = chooseFirst;
  else if (!Device::Reachable())
    safety = cloudLater;
  if (auto* words = signedIn ? cloudSaveSignOutPanel->GetInChildren<LocalizedText>(Inactive::Include) : nullptr)
    words->SetTxtTag(safety);
  ShowPart(cloudSaveSignInPanel, !signedIn);
  ShowPart(cloudSaveSignOutPanel, signedIn);
}

void SettingsMenu::ShowWaiting(bool shown) { ShowPart(loadingScreenObject, shown); }

void SettingsMenu::SignInWithApplePressed() {
  ShowWaiting(true);
  begunWithoutAccount = !Accounts::Current();
  AuthController::Instance()->SignInWithApple({this, [this](bool success, AuthController::AuthFailureReason why) {
                                                 OnSignedIn(success, int(why), AuthController::appleKey);
                                               }});
}
void SettingsMenu::SignInWithGooglePressed() {
  ShowWaiting(true);
  begunWithoutAccount = !Accounts::Current();
  AuthController::Instance()->SignInWithGoogle({this, [this](bool success, AuthController::AuthFailureReason why) {
                                                  OnSignedIn(success, int(why), AuthController::googleKey);
                                                }});
}

void SettingsMenu::RememberSignIn(const char* preference) {
  QvPrefs::SetInt(AuthController::chosenKey, 1);
  QvPrefs::SetBool(preference, true);
}

Routine SettingsMenu::TellWhereProgressIs() {
  ShowWaiting(true);
  bool arrived = false;
  co_await HybridSaveBackend::SendAll(&arrived);
  ShowWaiting(false);
  SystemDialog::Show(Say("You are signed in"), arrived ? Say("Your cars are now kept in the cloud.") : Say(cloudLater),
                     {Say("OK"), {}});
}

// The running game belongs to the former account, so nothing of it may be saved once the other one is signed in. The
// next start finds the game of that account.
void SettingsMenu::ContinueThatGame(const char* preference) {
  ShowWaiting(true);
  SaveFileManager::FinishSaving();
  SaveFileManager::SuspendSaving();
  AuthController::Instance()->SignInToLinkedAccount(
      {this, [this, preference](bool success, AuthController::AuthFailureReason why) {
         ShowWaiting(false);
         if (!success) {
           SaveFileManager::ResumeSaving();
           return OnSignedIn(false, int(why), preference);
         }
         RememberSignIn(preference);
         Quit(Say("You are signed in"), Say("The app will now close. Start it again to continue that game."));
       }});
}

void SettingsMenu::OnSignedIn(bool success, int reason, const char* preference) {
  ShowWaiting(false);
  const auto why = AuthController::AuthFailureReason(reason);
  if (success) {
    RememberSignIn(preference);
    ShowAccount();
    // The next start looks what the account has. What he won or bought until then would not be his any more.
    if (begunWithoutAccount) return QuitSoon(ToSay("You are signed in"));
    Run(TellWhereProgressIs());
    return;
  }
  if (why == AuthController::AuthFailureReason::LINK_FAILED && Device::Reachable()) {
    const std::string here = cloud::Described(SaveFileManager::GetSaveFile("CarSave"), cloud::LocalMeta());
    return AskCarefully(
        Say("This account already has a saved game"),
        Say("If you continue it, the cars and coins on this device are gone.\nYour trucks stay.\n\nThis device – {0}",
            here),
        Say("Continue that game"), {this, [this, preference] { ContinueThatGame(preference); }});
  }
  SystemDialog::Show(Say("Sign in failed"), Say(WhySignInFailed(why)), {Say("OK"), {}});
}

// A guest's account has no other way in, so it is deleted to make room for one that has.
void SettingsMenu::SignOutAndRestartPressed() {
  if (Accounts::Current() && !Accounts::Current()->providers.empty())
    return Ask(ToSay("Sign out?"), ToSay("Your cars stay in the cloud. Your trucks wait on this device."), ToSay("Yes"),
               {this, [this] { Run(SignOut()); }});
  Ask(ToSay("Set Up Cloud Save Backup?"),
      ToSay("The app will close. Relaunch the app to sign in. \n\n Your current progress will be deleted!"),
      ToSay("Yes"), {this, [this] { Run(DeleteGuest()); }});
}

// Everything of the player leaves the device, so that the next one begins anew. His cars are in the cloud; what he has
// in the card game waits here for him.
Routine SettingsMenu::SignOut() {
  if (PurchaseWaitsInFeastLane()) {
    TellWhyNot(ToSay("Something that you have bought waits in Feast Lane. Collect it there first."));
    co_return;
  }
  if (cloud::CompareGames() == cloud::CloudGame::Apart) {
    TellWhyNot(chooseFirst);
    co_return;
  }
  ShowWaiting(true);
  bool arrived = false;
  co_await HybridSaveBackend::SendAll(&arrived);
  ShowWaiting(false);
  FileSave::isReadOnlyMode = arrived;  // no file changes any more while they are put aside
  if (!arrived || !Guard("[SettingsMenu]", [] { RecordsAside::Put(AuthController::UserId()); })) {
    FileSave::isReadOnlyMode = false;
    TellWhyNot(ToSay("Your cars could not be sent to the cloud. Please try again later."));
    co_return;
  }
  SaveFileManager::SuspendSaving();
  Accounts::SignOut();
  if (Accounts::Current()) {  // it could not be stored: the next start finds everything as it was
    QuitSoon(ToSay("You are still signed in"));
    co_return;
  }
  AuthController::ForgetSignIn();
  Notifications::CancelAll();         // the next player has no chest that gets ready
  SaveFileManager::DeleteAllFiles();  // of this device: the cloud's belong to an account
  QuitSoon(ToSay("You are signed out"));
}

// The saved game stays on this device, whatever the question says. It gives way only to one that the next account has
// in the cloud.
Routine SettingsMenu::DeleteGuest() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed(tryLater);
    co_return;
  }
  SaveFileManager::SaveNow();
  ShowWaiting(true);
  const Task<> deleted = Accounts::Delete();
  co_await Until([deleted] { return deleted.Done(); });
  AuthController::ForgetSignIn();
  ShowWaiting(false);
  if (deleted.Succeeded()) co_return QuitSoon(ToSay("Sucess"));
  Accounts::SignOut();
  Quit(Say("Failed to delete account"), Say("You are signed out, but the old account remains."));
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

// Each step begins only when the one before has succeeded: if one fails, the player can play on as before the deletion.
Routine SettingsMenu::DeleteAccount() {
  if (!Accounts::Current()) {
    ShowDeleteAccountFailed(tryLater);
    co_return;
  }
  ShowWaiting(true);
  const char* fault = nullptr;
  co_await Confirm(&fault);
  if (fault) co_return ShowDeleteAccountFailed(fault);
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
  constexpr float patience = 5;  // seconds: without that service the rest is deleted all the same
  const Task<> name = giveNameBack();
  SaveFileManager::WipeAllData();
  co_await Until([name] { return name.Done(); }, patience);
  ShowWaiting(false);
  QuitSoon(ToSay("Account deleted successfully"));
}

Routine SettingsMenu::Confirm(const char** fault) {
  CredentialProvider* provider = ProviderOf(*Accounts::Current());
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
  *fault = tryLater;
  if (!answer->credential) co_return;
  const Task<> checked = Accounts::Confirm(*answer->credential);
  co_await Until([checked] { return checked.Done(); });
  if (checked.Succeeded()) {
    *fault = nullptr;
    co_return;
  }
  LogError("[SettingsMenu] Re-authentication before account deletion failed: {}", checked.Error());
  if (checked.Error() == Accounts::ofAnother) *fault = ToSay("That is another account.");
}

Routine SettingsMenu::DeleteCloudSave(bool* deleted) {
  *deleted = true;
  // After a slow start nobody has told this run where the saves are: they lie in the usual place, although the mode
  // still is LocalOnly.
  const std::string& told = SaveFileManager::Config.saveEndpoint;
  const std::string address = told.empty() ? services::Settings::Text("save.databaseAddress") : told;
  if (address.empty() || (SaveFileManager::LocalOnly() && !told.empty())) co_return;
  const Task<> removed = Database::At(address).Delete(cloud::RootRef());
  co_await Until([removed] { return removed.Done(); });
  *deleted = removed.Succeeded();
  if (!*deleted) LogError("[SettingsMenu] Deleting the cloud save failed: {}", removed.Error());
}

void SettingsMenu::ShowDeleteAccountFailed(const char* why) {
  ShowWaiting(false);
  SystemDialog::Show(Say("Failed to delete account"), Say(why), {Say("Ok"), {}});
}

void SettingsMenu::QuitSoon(const char* title) { Quit(Say(title), Say("The app will now close.")); }

void SettingsMenu::Quit(const std::string& title, const std::string& message) {
  constexpr float patience = 5;  // seconds
  SystemDialog::Show(title, message, {Say("Ok"), [] { App::Quit(); }});
  App::Run([]() -> Routine {
    co_await RealSeconds(patience);
    App::Quit();
  });
}
