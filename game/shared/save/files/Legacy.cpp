#include "game/shared/save/files/Legacy.h"

#include "engine/platform/Files.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

namespace StandardModules::Utils::QvFiles {

using enum Constants::FileType;

namespace {

// The data was stored as text, except for the card game's player data.
std::optional<std::string> TextOf(const ObjectGraph& graph, Constants::FileType file) {
  if (file == Save) return graph.type == Legacy::cardGameType ? std::optional(JsonText(graph.value)) : std::nullopt;
  return graph.value.is_string() ? std::optional(graph.value.get<std::string>()) : std::nullopt;
}

// Most files kept their names when the format changed, so only the content shows which format it is.
std::optional<std::string> Early2021Text(Constants::FileType file, const std::string& path) {
  auto content = Files::Read(path);
  if (!content) return std::nullopt;
  if (file != Save) return Json::accept(*content) ? content : std::nullopt;
  try {
    return TextOf(ObjectGraph::Read(*content), file);
  } catch (const std::exception& error) {
    FirebaseLog::Error(fmt::format("[CAUGHT] Load old user data failed : {}", error.what()));
    return std::nullopt;
  }
}

// Whether the file or its previous version has today's format.
bool IsUpToDate(Constants::FileType file, const std::string& path) {
  return std::ranges::any_of(std::array{path, path + ".old"}, [&](const std::string& version) {
    const auto cipher = Files::Read(version);
    const auto text = cipher ? Crypto::Decrypt(*cipher, file) : std::nullopt;
    return text && Json::accept(*text);
  });
}

}  // namespace

std::string Legacy::GetEarly2021FilePath(Constants::FileType file, bool includePersistentDataPath) {
  if (file == Save) return FileSerializer::PathPersistentData() + "gamedata.save";
  constexpr auto none = Constants::FileType(-1);  // its path is just the folder, which can't be read as a file
  const bool existedThen = file <= LimitedSales;
  return FileSerializer::GetFilePath(existedThen ? file : none, includePersistentDataPath);
}
std::string Legacy::GetEarly2021GamePath() { return FileSerializer::PathPersistentData() + "GameState.data"; }

std::optional<std::string> Legacy::LoadThenDeleteEarly2021(Constants::FileType file, const std::string& saveFilePath,
                                                           const std::string& early2021FilePath) {
  auto text = Early2021Text(file, early2021FilePath);
  if (!text) return std::nullopt;
  // If the disk is full, the old file stays. It must not replace what has been saved since.
  if (early2021FilePath != saveFilePath && IsUpToDate(file, saveFilePath)) return std::nullopt;
  LogWarning("Loading then deleting early 2021 file {}", early2021FilePath);
  SaveGrabber::RegisterSavePath(early2021FilePath);
  Guard("[Legacy]", [&] {
    // UserAction stores it even if little space is left.
    const bool stored = FileSave::SaveEncrypted(file, *text, saveFilePath, FileSave::WriteIntent::UserAction);
    if (stored && early2021FilePath != saveFilePath) Files::Delete(early2021FilePath);
  });
  return text;
}

std::optional<std::string> Legacy::LoadMarch2022DataAsString(Constants::FileType file,
                                                             const std::string& saveFilePath) {
  const auto graph = LoadEncryptedMarch2022(file, saveFilePath, /*quietFail*/ true);
  auto text = graph ? TextOf(*graph, file) : std::nullopt;
  if (!text) return std::nullopt;
  LogWarning("Legacy March 2022 {} found", NameOf(file));
  SaveGrabber::RegisterSavePath(saveFilePath);
  return text;
}

std::optional<ObjectGraph> Legacy::LoadEncryptedMarch2022(Constants::FileType fileType, const std::string& saveFilePath,
                                                          bool quietFail) {
  const std::lock_guard hold(FileSerializer::CacheLock);
  const auto cipher = Files::Read(saveFilePath);
  if (!cipher) return std::nullopt;
  try {
    ObjectGraph graph = ObjectGraph::Read(Crypto::Decrypt(*cipher, fileType).value());
    FileSerializer::FileLocks.UnlockFile(fileType);
    return graph;
  } catch (const std::exception& error) {
    if (quietFail) return std::nullopt;
    FirebaseLog::Error(fmt::format("[CAUGHT] LoadEncryptedMarch2022 {} failed : {}", NameOf(fileType), error.what()));
    FileSerializer::FileLocks.LockFile(fileType);
    return std::nullopt;
  }
}

}  // namespace StandardModules::Utils::QvFiles
