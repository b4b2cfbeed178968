#pragma once
#include "engine/base/ObjectGraph.h"
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// The two older forms of the per-feature files. Until early 2021 a record was plain JSON, and the card game's record of
// the player a plain object graph in a file of its own; until March 2022 each was an enciphered object graph.
class Legacy {
 public:
  static std::string GetEarly2021FilePath(Constants::FileType file, bool includePersistentDataPath = true);
  static std::string GetEarly2021GamePath();

  // None when the file has a later form. The record is stored in today's form before the old file is deleted.
  static std::optional<std::string> LoadThenDeleteEarly2021(Constants::FileType file, const std::string& saveFilePath,
                                                            const std::string& early2021FilePath);
  static std::optional<std::string> LoadMarch2022DataAsString(Constants::FileType file,
                                                              const std::string& saveFilePath);
  // Without `quietFail`, a file that cannot be read is locked: background writes leave it alone from then on.
  static std::optional<ObjectGraph> LoadEncryptedMarch2022(Constants::FileType fileType,
                                                           const std::string& saveFilePath, bool quietFail);
};

}  // namespace StandardModules::Utils::QvFiles
