#include "game/driving/player/DailyChallengeUserInfo.h"

#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/ObscuredDataUtils.h"

namespace Standardmodules::QvDailyChallenge {
namespace {

bool HasUserInfoFields(const Json& json) {
  bool any = false;
  EachField([&](const char* name, auto, auto) { any |= json.is_object() && json.contains(name); },
            static_cast<DailyChallengeUserInfo*>(nullptr));
  return any;
}

std::optional<DailyChallengeUserInfo> ReadRecord(const std::string& text) {
  LogWarning("Setting User data from JSON starting with {}", FirstCharacters(text, 100));
  const Json json = ParseJson(text, "daily challenges");
  if (!HasUserInfoFields(json)) {
    LogError("[DC] this is no record of daily challenges");
    return std::nullopt;
  }
  DailyChallengeUserInfo record;
  StandardModules::Scripts::ObscuredDataConverter reader(ReadContext::Nulls::Clear);
  ReadValue(json, record, reader);
  if (!reader.errors.empty()) FirebaseLog::Error("error while loading player data : " + reader.ErrorText());
  return record;
}

bool Store(const DailyChallengeUserInfo& record) {
  DailyChallengeSaveInfoHandler::Save(record);
  SaveFileManager::SaveNow();
  SaveFileManager::FinishSaving();
  const SaveFile& file = SaveFileManager::GetSaveFile(DailyChallengeSaveInfoHandler::File);
  return file.IsSet(DailyChallengeSaveInfoHandler::Key) && !file.IsDirty;
}

std::optional<DailyChallengeUserInfo> ImportFile(const std::string& path) {
  const std::optional<std::string> text = FileLoad::LoadEncrypted(Constants::FileType::Save, path);
  if (!text) return std::nullopt;
  std::optional<DailyChallengeUserInfo> record = ReadRecord(*text);
  if (record && Store(*record)) {
    Files::Delete(path);
    Files::Delete(path + ".old");
  }
  return record;
}

}  // namespace

const DailyChallengeUserInfo::Progress& DailyChallengeUserInfo::GetSavedDailyChallengesEnumerator() const {
  static const Progress none;
  if (savedDailyChallengesWithMeta) return *savedDailyChallengesWithMeta;
  Log("savedDailyChallenges is null");
  return none;
}

const DailyChallengeUserInfo::DCSavedProgress* DailyChallengeUserInfo::Lookup(const std::string& date) const {
  return savedDailyChallengesWithMeta ? engine::Lookup(*savedDailyChallengesWithMeta, date) : nullptr;
}
DailyChallengeUserInfo::DCSavedProgress DailyChallengeUserInfo::GetValue(const std::string& date) const {
  const DCSavedProgress* found = Lookup(date);
  return found ? *found : DCSavedProgress();
}

void DailyChallengeUserInfo::AddOrUpdate(const std::string& date, const std::string& mappingKey,
                                         const std::string& value, bool removeOldestProgress) {
  if (!savedDailyChallengesWithMeta || date.empty()) return;
  Progress& days = *savedDailyChallengesWithMeta;
  if (DCSavedProgress* known = engine::Lookup(days, date)) {
    known->progress = value;
    return;
  }
  if (removeOldestProgress && days.size() >= maxSavedDays) RemoveOldest();
  days[date] = {GameClock::UtcNowTicks(), mappingKey, value};
}

void DailyChallengeUserInfo::RemoveOldest() {
  int64_t oldestTicks = GameClock::UtcNowTicks();
  std::string oldest;
  for (const auto& [date, entry] : *savedDailyChallengesWithMeta)
    if (entry.lastPlayedUTCTicks < oldestTicks) {
      oldestTicks = entry.lastPlayedUTCTicks;
      oldest = date;
    }
  Remove(oldest);
}

void DailyChallengeUserInfo::UpdateTime(const std::string& date) {
  if (!Lookup(date)) return;
  int64_t& ticks = (*savedDailyChallengesWithMeta)[date].lastPlayedUTCTicks;
  ticks = GameClock::UtcNowTicks();
  Log("[DC] Updating time : {} : {}", date, ticks);
}

void DailyChallengeUserInfo::Remove(const std::string& date) {
  if (!Lookup(date)) return;
  savedDailyChallengesWithMeta->erase(date);
  Log("[DC]removing entry : {}", date);
}

void DailyChallengeUserInfo::CleanUpOldSavedFiles() {
  while (size_t(GetCount()) > maxSavedDays) {
    const std::string first = savedDailyChallengesWithMeta->begin()->first;
    Log("[DC] CleanUpOldSavedFiles removing key : {}", first);
    savedDailyChallengesWithMeta->erase(first);
  }
}

void DailyChallengeUserInfo::PortToNewDCSaveStructure() {
  InitSavedDailyChallengeDataStructure();
  if (savedDailyChallenges)
    for (const auto& [date, progress] : *savedDailyChallenges)
      (*savedDailyChallengesWithMeta)[date] = {GameClock::UtcNowTicks(), "", progress};
  savedDailyChallenges.reset();
}

void DailyChallengeSaveInfoHandler::Save(const DailyChallengeUserInfo& data) {
  if (SaveFileManager::LoadedStatus() != LoadStatus::Loaded)
    return LogError("Trying to save daily challenge data way too early!");
  SaveFileManager::Set(Key, data, File);
}

std::optional<DailyChallengeUserInfo> DailyChallengeSaveInfoHandler::LoadPreSept2024Save(bool checkForLegacySave) {
  const std::string path = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Save);
  if (checkForLegacySave) Guard("Daily challenge LegacySupportLoad : ", [&] { ImportFile(path + "new"); });
  std::optional<DailyChallengeUserInfo> record = ImportFile(path + "DailyChallengeUserInfo" + "new");
  if (!record) Log("DailyChallengeUserInfo saved data not found.");
  return record;
}

}  // namespace Standardmodules::QvDailyChallenge
