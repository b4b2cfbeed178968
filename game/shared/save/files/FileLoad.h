#pragma once
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Reads the per-feature files (see Constants::FileType). Everything here returns nothing if there is no readable data.
// Don't load files that FileSave::SavePlain() writes: plain JSON counts as the format of early 2021, and is encrypted.
class FileLoad {
 public:
  // The latest saved data, even if it hasn't been written yet. Also reads the formats of older versions.
  static std::optional<std::string> LoadStringWithLegacyChecks(Constants::FileType file);

  // Reads these files in whatever format they are. Ignores data that hasn't been written yet.
  static std::optional<std::string> LoadString(Constants::FileType file, const std::string& saveFilePath,
                                               const std::string& early2021FilePath);
  // Replaces a damaged or missing file with its previous version, if there is one. A file that can't be opened now may
  // be intact: its type is locked (FileSerializer::FileLocks) until a later call can read it.
  static std::optional<std::string> LoadEncrypted(Constants::FileType fileType, const std::string& saveFilePath);
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::FileLoad;
