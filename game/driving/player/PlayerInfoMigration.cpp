#include "game/driving/player/DailyChallengeUserInfo.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/shared/startup/QvGameManager.h"

// What an older version of the game had stored becomes the record of this one.
namespace {

void TakeOver(LegacyPlayerData old) {
  old.freeRoamObjectives.clear();                                // older versions had other objectives
  old.selectedSkinsById.erase(std::numeric_limits<int>::min());  // stood for no car
  EachField(
      [&](std::string_view name, auto field, auto) {
        SavedKey::File().Set(name == "scheduledNotifications" ? "ScheduledNotifications" : name, old.*field);
      },
      &old);
  SavedKey::Tell();
}

void MigrateDailyChallengeSave() {
  Guard("[DC] migration", [] {
    if (const auto record = DailyChallengeSaveInfoHandler::LoadPreSept2024Save(false))
      DailyChallengeSaveInfoHandler::Save(*record);
  });
}

}  // namespace

void PlayerInfo::TakeOverOldSaves() {
  MigrateDailyChallengeSave();
  QvGameManager::Instance()->migratedOldSaveDataSuccess = MigrateOldSaveData();
}

bool PlayerInfo::MigrateOldSaveData() {
  try {
    userData = std::make_unique<PlayerData>();
    if (Serializer::SaveFileExists()) {
      const std::optional<LegacyPlayerData> old = Serializer::Load();
      if (!old) return false;
      // The old file goes last, and only once the new record is on the disk: a kill in between must lose nothing.
      TakeOver(*old);
      SaveFileManager::SaveNow();
      SaveFileManager::FinishSaving();
      if (!SavedKey::File().IsDirty) Serializer::DeleteSaveFile();
    }
    if (!userData->ownedCars->empty())
      userData->ownedCars.Change([](std::vector<CarSaveData>& cars) {  // older versions counted no copies
        bool changed = false;
        for (CarSaveData& car : cars)
          if (car.quantityOwned == 0) {
            car.quantityOwned = 1;
            changed = true;
          }
        return changed;
      });
    return true;
  } catch (const std::exception& fault) {
    LogError("save data migration failed!\nException: {}", fault.what());
    return false;
  }
}
