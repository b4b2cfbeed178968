#include "game/save/files/FileLoad.h"

#include "engine/platform/Files.h"
#include "game/save/SaveGrabber.h"
#include "game/save/files/Crypto.h"
#include "game/save/files/FileSave.h"
#include "game/save/files/FileSerializer.h"
#include "game/save/files/Legacy.h"
#include "services/CrashLog.h"

namespace StandardModules::Utils::QvFiles {

std::optional<std::string> FileLoad::LoadStringWithLegacyChecks(Constants::FileType file) {
  if (const auto queued = FileSave::SaveQueue.find(file); queued != FileSave::SaveQueue.end())
    return queued->second.data;
  return LoadString(file, FileSerializer::GetFilePath(file), Legacy::GetEarly2021FilePath(file));
}

std::optional<std::string> FileLoad::LoadString(Constants::FileType file, const std::string& saveFilePath,
                                                const std::string& early2021FilePath) {
  if (auto text = Legacy::LoadThenDeleteEarly2021(file, saveFilePath, early2021FilePath)) return text;
  if (auto text = Legacy::LoadMarch2022DataAsString(file, saveFilePath)) return text;
  return LoadEncrypted(file, saveFilePath);
}

std::optional<std::string> FileLoad::LoadEncrypted(Constants::FileType fileType, const std::string& saveFilePath) {
  SaveGrabber::RegisterSavePath(saveFilePath);
  const std::string old = saveFilePath + ".old";
  const std::lock_guard hold(FileSerializer::CacheLock);
  std::error_code ignored;
  if (!std::filesystem::exists(saveFilePath, ignored)) {
    LogWarning("Save file does not exist : {}", saveFilePath);
    return std::nullopt;
  }
  const auto read = [&](const std::string& path) {
    const auto cipher = Files::Read(path);
    auto text = cipher ? Crypto::Decrypt(*cipher, fileType) : std::nullopt;
    if (text && Json::accept(*text)) return text;  // the cipher alone does not notice all damage
    CrashLog::Report(fmt::format("[CAUGHT] Load {} failed : {}", NameOf(fileType),
                                 text     ? "it holds no JSON"
                                 : cipher ? "it cannot be deciphered"
                                          : "it cannot be read"));
    return std::optional<std::string>();
  };
  if (auto text = read(saveFilePath)) return text;
  if (!std::filesystem::exists(old, ignored)) return std::nullopt;
  auto text = read(old);
  if (text) std::filesystem::rename(old, saveFilePath, ignored);  // else the next write would keep the damaged one
  return text;
}

}  // namespace StandardModules::Utils::QvFiles
