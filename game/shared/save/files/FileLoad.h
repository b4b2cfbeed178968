#pragma once
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Reads the records that have a file of their own. Each answers none when there is nothing that can be read.
class FileLoad {
 public:
  // What was last saved, also when it still waits to be written. Files of older versions are taken over.
  static std::optional<std::string> LoadStringWithLegacyChecks(Constants::FileType file);

  static std::optional<std::string> LoadString(Constants::FileType file, const std::string& saveFilePath,
                                               const std::string& early2021FilePath);
  // A damaged or missing file is replaced by its previous version; without one, a damaged file stays. A file that
  // cannot be opened now may be whole: its kind is locked (FileSerializer::FileLocks) until a later call can read it.
  static std::optional<std::string> LoadEncrypted(Constants::FileType fileType, const std::string& saveFilePath);
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::FileLoad;
