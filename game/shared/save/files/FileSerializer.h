#pragma once
#include <mutex>
#include <set>

#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Kinds of content that background writes leave alone, because what lies on the device could not be read.
class FileLocks {
 public:
  void LockFile(Constants::FileType file);
  void UnlockFile(Constants::FileType file);
  bool IsFileLocked(Constants::FileType file) const;

 private:
  mutable std::mutex guard;
  std::set<Constants::FileType> locked;
};

// Where the per-feature files lie, and who may touch them.
class FileSerializer {
 public:
  static std::string PathPersistentData();  // ends with "/"
  static std::string GetFilePath(Constants::FileType file, bool includePersistentDataPath = true);
  static const std::vector<Constants::FileType>& PlayersFiles();  // that hold what a player has in the card game
  static void DeleteAllSavedPlayerFiles();

  static inline QvFiles::FileLocks FileLocks;
  static inline std::mutex CacheLock;  // held while a file is read or written
};

}  // namespace StandardModules::Utils::QvFiles
