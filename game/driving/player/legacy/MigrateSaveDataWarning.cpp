#include "game/driving/player/legacy/MigrateSaveDataWarning.h"

#include "engine/platform/SystemDialog.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Settings.h"

REGISTER(MigrateSaveDataWarning)

namespace {

constexpr const char* SEEN_MIGRATION_FAILED_WARNING = "seenMigrationFailedWarning";

void WriteEmail() {
  Serializer::AddToSupportMail();
  QvGameManager::Instance()->OpenContactEmail("Rovanta Support/Save Data Migration Failed",
                                              Settings::Text("support.address"));
}

}  // namespace

void MigrateSaveDataWarning::OnStart() {
  if (!QvGameManager::IsAvailable() || QvGameManager::Instance()->migratedOldSaveDataSuccess ||
      QvPrefs::GetBool(SEEN_MIGRATION_FAILED_WARNING))
    return;
  QvPrefs::SetBool(SEEN_MIGRATION_FAILED_WARNING, true);
  SystemDialog::Show("Error Migrating Save",
                     "We were unable to migrate your save to the most recent version. Please contact us via email to "
                     "get this resolved.",
                     {"Write Email", WriteEmail});
}
