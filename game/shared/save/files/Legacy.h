#pragma once
#include "engine/base/ObjectGraph.h"
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Reads the older formats of the per-feature files. Until early 2021 they were plain JSON, and the card game's player
// data was an unencrypted ObjectGraph in a separate file. Until March 2022 all were encrypted object graphs.
class Legacy {
 public:
  static constexpr const char* cardGameType = "UserDataInfo";  // of the card game's player data in an object graph

  static std::string GetEarly2021FilePath(Constants::FileType file, bool includePersistentDataPath = true);
  static std::string GetEarly2021GamePath();

  // Both return nothing if the data has been saved in a newer format. LoadThenDeleteEarly2021 stores it in today's
  // format before it deletes the old file.
  static std::optional<std::string> LoadThenDeleteEarly2021(Constants::FileType file, const std::string& saveFilePath,
                                                            const std::string& early2021FilePath);
  static std::optional<std::string> LoadMarch2022DataAsString(Constants::FileType file,
                                                              const std::string& saveFilePath);
  // Without `quietFail`, a file that can't be read is locked, so that background writes don't change it.
  static std::optional<ObjectGraph> LoadEncryptedMarch2022(Constants::FileType fileType,
                                                           const std::string& saveFilePath, bool quietFail);
};

}  // namespace StandardModules::Utils::QvFiles
