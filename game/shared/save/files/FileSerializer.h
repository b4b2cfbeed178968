#pragma once
#include <mutex>
#include <set>

#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// The file types that background writes must not change, because the file on the device couldn't be read.
class FileLocks {
 public:
  void LockFile(Constants::FileType file);
  void UnlockFile(Constants::FileType file);
  bool IsFileLocked(Constants::FileType file) const;

 private:
  mutable std::mutex guard;
  std::set<Constants::FileType> locked;
};

// The paths of the per-feature files, and their locks.
class FileSerializer {
 public:
  static std::string PathPersistentData();  // ends with "/"
  static std::string GetFilePath(Constants::FileType file, bool includePersistentDataPath = true);
  static const std::vector<Constants::FileType>& PlayersFiles();  // those with the player's data in the card game
  static void DeleteAllSavedPlayerFiles();

  static inline QvFiles::FileLocks FileLocks;
  // Held while a file is loaded or deleted, and by FileSave::SaveEncrypted(). Queued writes don't take it.
  static inline std::mutex CacheLock;
};

}  // namespace StandardModules::Utils::QvFiles
