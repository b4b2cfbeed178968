#include "game/save/files/FileSave.h"

#include "engine/platform/Files.h"
#include "game/save/SaveGrabber.h"
#include "game/save/files/Crypto.h"
#include "game/save/files/FileSerializer.h"
#include "services/CrashLog.h"

namespace StandardModules::Utils::QvFiles {

void FileSave::Save(Constants::FileType file, std::string data, WriteIntent intent) {
  if (isReadOnlyMode) return;
  QueuedWrite& queued = SaveQueue[file];
  queued = {std::move(data), std::max(queued.intent, intent)};
}

void FileSave::FlushSaveQueue() {
  if (isReadOnlyMode) return;
  for (const auto& [file, write] : std::exchange(SaveQueue, {}))
    Guard("[FileSave]", [&] { SaveEncrypted(file, write.data, FileSerializer::GetFilePath(file), write.intent); });
}

bool FileSave::IsSpaceEnough(int64_t freeMiB, size_t bytes) {
  constexpr int64_t reserve = 36;  // MiB that stay free
  return freeMiB < 0 || (freeMiB - reserve) * (1 << 20) >= 2 * int64_t(bytes);
}

bool FileSave::Write(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath,
                     WriteIntent intent) {
  if (isReadOnlyMode) return false;
  const bool null = text == "null";
  if (null || text.empty() || text == "{}" || text == "[]")
    throw std::invalid_argument(fmt::format("Tried to save data, but data was {}! File Type: {}, Path: {}",
                                            null ? "null" : "empty", NameOf(fileType), saveFilePath));
  if (FileSerializer::FileLocks.IsFileLocked(fileType)) {
    if (intent == WriteIntent::BackgroundSync) return false;
    CrashLog::Report(fmt::format("[FileSave] {} file lock bypassed for user-initiated write.", NameOf(fileType)));
  }
  const std::string cipher = Crypto::Encrypt(text, fileType);
  const auto failed = [&] {
    onNotEnoughSpace(int64_t(cipher.size()));
    return false;
  };
  if (!IsSpaceEnough(Files::FreeMiB(), cipher.size())) {
    LogWarning("Save Failed: Not enough disk space!");
    return failed();
  }
  const std::lock_guard hold(FileSerializer::CacheLock);
  std::error_code ignored;
  if (!std::filesystem::exists(saveFilePath, ignored)) Files::Delete(saveFilePath + ".old");  // of a deleted file
  if (!Files::Write(saveFilePath, cipher, true)) {
    LogError("Save Write Failed : {}", saveFilePath);
    return failed();
  }
  SaveGrabber::RegisterSavePath(saveFilePath);
  return true;
}

}  // namespace StandardModules::Utils::QvFiles
