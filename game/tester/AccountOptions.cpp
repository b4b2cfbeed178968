// Options for signing out and for starting again without save data. All of them end the program.
#include "engine/platform/Preferences.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/files/StashedSaves.h"
#include "game/tester/SROptions.h"
#include "services/Accounts.h"

namespace {

void SignOutAndQuit() {
  Accounts::SignOut();
  Accounts::Watch([] {
    if (!Accounts::Current()) App::Quit();
  });
}

}  // namespace

class AccountOptions : public OptionGroup {
 public:
  void LogOutOfFirebase() {
    AuthController::ForgetSignIn();
    SignOutAndQuit();
  }
  void WipeLocalAndCloudSaveAndQuit() {
    SaveFileManager::DeleteAllFiles();
    Preferences::DeleteAll();
    SignOutAndQuit();
  }
  void WipeSavedData() {
    std::filesystem::remove_all(StashedSaves::Folder());
    SaveFileManager::WipeAllData();
    App::Quit();
  }
  MEMBERS(AccountOptions, OptionGroup, LogOutOfFirebase, WipeLocalAndCloudSaveAndQuit, WipeSavedData)
};
REGISTER(AccountOptions)

namespace {

const OptionsOf<AccountOptions> account({
    {.name = "LogOutOfFirebase",
     .category = "Account & Save Data",
     .description = "Signs out and ends the program",
     .endsProgram = true},
    {.name = "WipeLocalAndCloudSaveAndQuit",
     .category = "Account & Save Data - DANGER",
     .description = "Deletes the driving game's saves on this device and in the cloud, signs out and ends the program; "
                    "Feast Lane stays",
     .endsProgram = true},
    {.name = "WipeSavedData",
     .category = "Saves",
     .description = "Deletes everything that the game keeps on this device, and ends the program",
     .endsProgram = true},
});

}  // namespace
