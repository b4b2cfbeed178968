#include "game/shared/save/files/FileSerializer.h"

#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/files/Legacy.h"

namespace StandardModules::Utils::QvFiles {

void FileLocks::LockFile(Constants::FileType file) {
  const std::lock_guard hold(guard);
  locked.insert(file);
}
void FileLocks::UnlockFile(Constants::FileType file) {
  const std::lock_guard hold(guard);
  locked.erase(file);
}
bool FileLocks::IsFileLocked(Constants::FileType file) const {
  const std::lock_guard hold(guard);
  return locked.count(file);
}

std::string FileSerializer::PathPersistentData() { return Files::DataFolder().string() + "/"; }

std::string FileSerializer::GetFilePath(Constants::FileType file, bool includePersistentDataPath) {
  // In the order of FileType.
  constexpr const char* names[] = {
      "gde.save",         "players.json",      "user_chests.json",     "user_deals.json", "user_match_history.json",
      "user_quests.json", "user_sales.json",   "user_emotedeals.json", "user_sales.json", "testdata",
      "minigolf.save",    "qv_analytics.save", "events.save"};
  static_assert(std::size(names) == CountUpTo<Constants::FileType::Events>());
  const std::string folder = includePersistentDataPath ? PathPersistentData() : "";
  return size_t(file) < std::size(names) ? folder + names[size_t(file)] : folder;
}

const std::vector<Constants::FileType>& FileSerializer::PlayersFiles() {
  using enum Constants::FileType;
  static const std::vector files{Save, Inventory, Chests, Deals, History, Quests, Sales, EmoteDeals};
  static_assert(CountUpTo<Events>() > 0, "the next one who signs in finds all that is not listed here");
  return files;
}

void FileSerializer::DeleteAllSavedPlayerFiles() {
  WriteQueue::Finish();
  const std::lock_guard hold(CacheLock);
  Files::Delete(Legacy::GetEarly2021GamePath());
  Files::Delete(Legacy::GetEarly2021FilePath(Constants::FileType::Save));
  Files::Delete(PathPersistentData() + "user_data.json");
  for (const auto file : PlayersFiles()) {
    Files::Delete(GetFilePath(file));
    Files::Delete(GetFilePath(file) + ".old");  // otherwise it would be restored
  }
}

}  // namespace StandardModules::Utils::QvFiles
