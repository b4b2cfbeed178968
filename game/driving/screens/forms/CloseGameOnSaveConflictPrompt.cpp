#include "game/driving/screens/forms/CloseGameOnSaveConflictPrompt.h"

#include "engine/platform/SystemDialog.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"

REGISTER(CloseGameOnSaveConflictPrompt)

void CloseGameOnSaveConflictPrompt::OnStart() {
  StandardModules::SaveSystem::Backends::HybridSaveBackend::OnSignInConflict.Add(
      {this, [] {
         SystemDialog::Show(Say("Duplicate Session Detected"),
                            Say("Annother device is logged in to this account. \n\n The game will now close."),
                            {Say("Ok"), [] { App::Quit(); }});
       }});
}
