#include "game/shared/save/files/FileSave.h"

#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/FileSerializer.h"

namespace StandardModules::Utils::QvFiles {

void FileSave::Save(Constants::FileType file, TextLater data, WriteIntent intent) {
  if (isReadOnlyMode) return;
  QueuedWrite& queued = SaveQueue[file];
  queued = {std::move(data), std::max(queued.intent, intent)};
  requested = true;
}

void FileSave::FlushSaveQueue() {
  OnCollect.Raise();
  if (isReadOnlyMode || !requested) return;
  const WriteQueue::OneBatch oneBatch;  // stores a reward together with the mark that it was collected
  SaveFileManager::SaveWithCardGame();  // also writes this queue, unless no save file has changed
  if (requested) WriteSaveQueue();
}

// Writes that fail are retried with the next request, or as soon as another write succeeds. Otherwise the files on disk
// would no longer match each other.
void FileSave::WriteSaveQueue() {
  OnCollect.Raise();
  requested |= !SaveQueue.empty();
  if (isReadOnlyMode || !requested) return;
  requested = false;
  const auto batch = std::exchange(SaveQueue, {});
  const int batchNumber = ++batchCount;
  std::vector<WriteQueue::Later> files;
  for (const auto& [file, write] : batch) {
    newestBatch[file] = batchNumber;
    if (!MayWrite(file, write.intent)) continue;
    const std::string path = FileSerializer::GetFilePath(file);
    files.push_back({path, [file, path, write] { return MakeContent(file, path, write); }});
  }
  WriteQueue::Add(std::move(files), [batch, batchNumber](bool stored) {
    if (stored) {
      requested |= !SaveQueue.empty();  // retries what has failed before
      return;
    }
    for (const auto& [file, write] : batch)
      if (newestBatch[file] == batchNumber) SaveQueue.insert({file, write});  // unless a newer version is queued
  });
}

// Runs on the writing thread. An error only affects this file, which is then left out.
std::optional<std::string> FileSave::MakeContent(Constants::FileType file, const std::string& path,
                                                 const QueuedWrite& write) {
  Prepare(path);
  std::optional<std::string> content;
  Guard("[FileSave]", [&] {
    const std::string text = write.data();
    CheckNotEmpty(file, text, path);
    content = write.plain ? text : Crypto::Encrypt(text, file);
  });
  return content;
}

bool FileSave::SaveAll() {
  requested = true;
  FlushSaveQueue();
  WriteQueue::Finish();
  return SaveQueue.empty();
}

bool FileSave::IsSpaceEnough(int64_t freeMiB, size_t bytes) {
  constexpr int64_t reserve = 36;  // MiB that stay free
  // The ".old" file may need as much space again.
  return freeMiB < 0 || (freeMiB - reserve) * (1 << 20) >= 2 * int64_t(bytes);
}

bool FileSave::HasRoom(const std::string& cipher) {
  if (IsSpaceEnough(Files::FreeMiB(), cipher.size())) return true;
  LogWarning("Save Failed: Not enough disk space!");
  PostToMain([size = int64_t(cipher.size())] { onNotEnoughSpace(size); });
  return false;
}

bool FileSave::MayWrite(Constants::FileType fileType, WriteIntent intent) {
  if (!FileSerializer::FileLocks.IsFileLocked(fileType)) return true;
  if (intent == WriteIntent::BackgroundSync) return false;
  FirebaseLog::Warn(fmt::format("[FileSave] {} file lock bypassed for user-initiated write.", NameOf(fileType)));
  return true;
}

void FileSave::CheckNotEmpty(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath) {
  const bool null = text == "null";
  if (null || text.empty() || text == "{}" || text == "[]")
    throw std::invalid_argument(fmt::format("Tried to save data, but data was {}! File Type: {}, Path: {}",
                                            null ? "null" : "empty", NameOf(fileType), saveFilePath));
}

bool FileSave::Write(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath,
                     WriteIntent intent) {
  if (isReadOnlyMode) return false;
  CheckNotEmpty(fileType, text, saveFilePath);
  const std::string cipher = Crypto::Encrypt(text, fileType);
  if (!MayWrite(fileType, intent) || (intent == WriteIntent::BackgroundSync && !HasRoom(cipher))) return false;
  const std::lock_guard hold(FileSerializer::CacheLock);
  Prepare(saveFilePath);
  if (Files::Write(saveFilePath, cipher, /*keepOld*/ true)) return true;
  LogError("Save Write Failed : {}", saveFilePath);
  return false;
}

// Call this before writing a file. The previous version of a deleted file must not come back.
void FileSave::Prepare(const std::string& saveFilePath) {
  std::error_code ignored;
  if (!std::filesystem::exists(saveFilePath, ignored)) Files::Delete(saveFilePath + ".old");
  SaveGrabber::RegisterSavePath(saveFilePath);
}

}  // namespace StandardModules::Utils::QvFiles
