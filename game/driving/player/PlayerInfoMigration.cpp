#include "game/driving/player/DailyChallengeUserInfo.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/shared/startup/QvGameManager.h"

// Imports what older versions of the game have saved.
namespace {

void ImportPlayerData(LegacyPlayerData old) {
  old.freeRoamObjectives.clear();                                // older versions had other objectives
  old.selectedSkinsById.erase(std::numeric_limits<int>::min());  // this key meant "no car"
  EachField(
      [&](std::string_view name, auto field, auto) {
        SavedKey::File().Set(name == "scheduledNotifications" ? "ScheduledNotifications" : name, old.*field);
      },
      &old);
  SavedKey::NotifyChanged();
}

void MigrateDailyChallengeSave() {
  Guard("[DC] migration", [] {
    if (const auto record = DailyChallengeSaveInfoHandler::LoadPreSept2024Save(/*checkForLegacySave*/ false))
      DailyChallengeSaveInfoHandler::Save(*record);
  });
}

}  // namespace

void PlayerInfo::MigrateAllSaves() {
  MigrateDailyChallengeSave();
  QvGameManager::Instance()->migratedOldSaveDataSuccess = MigrateOldSaveData();
}

bool PlayerInfo::MigrateOldSaveData() {
  try {
    userData = std::make_unique<PlayerData>();
    if (Serializer::SaveFileExists()) {
      const std::optional<LegacyPlayerData> old = Serializer::Load();
      if (!old) return false;
      // Delete the old file last, and only after the new one has been written, so that nothing is lost if the game is
      // killed in between.
      ImportPlayerData(*old);
      SaveFileManager::SaveNow();
      SaveFileManager::FinishSaving();
      if (!SavedKey::File().IsDirty) Serializer::DeleteSaveFile();
    }
    if (!userData->ownedCars->empty())
      userData->ownedCars.Change([](std::vector<CarSaveData>& cars) {  // older versions didn't count copies
        bool changed = false;
        for (CarSaveData& car : cars)
          if (car.quantityOwned == 0) {
            car.quantityOwned = 1;
            changed = true;
          }
        return changed;
      });
    return true;
  } catch (const std::exception& error) {
    LogError("save data migration failed!\nException: {}", error.what());
    return false;
  }
}
