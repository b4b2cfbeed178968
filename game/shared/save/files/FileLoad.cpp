#include "game/shared/save/files/FileLoad.h"

#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/Legacy.h"

namespace StandardModules::Utils::QvFiles {
namespace {

// Older versions stored "null" if there was no data yet.
bool IsObjectOrNull(const std::string& text) {
  const Json json = Json::parse(text, nullptr, false);
  return json.is_object() || json.is_null();
}

}  // namespace

std::optional<std::string> FileLoad::LoadStringWithLegacyChecks(Constants::FileType file) {
  WriteQueue::Finish();  // first, because what can't be written returns to the queue
  if (const auto queued = FileSave::SaveQueue.find(file); queued != FileSave::SaveQueue.end())
    return queued->second.data();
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
  const std::string previousPath = saveFilePath + ".old";
  const std::lock_guard hold(FileSerializer::CacheLock);
  std::optional<std::string> text;
  const auto read = [&](const std::string& path) {
    const Files::Found found = Files::Read(path, [&](const std::string& cipher) {
      text = Crypto::Decrypt(cipher, fileType);
      if (text && !IsObjectOrNull(*text)) text.reset();  // decryption alone doesn't detect all damage
      return text.has_value();
    });
    if (found == Files::Found::Damaged || found == Files::Found::Closed)
      FirebaseLog::Error(fmt::format("[CAUGHT] Load {} failed : {}", NameOf(fileType), NameOf(found)));
    return found;
  };
  using enum Files::Found;
  const Files::Found current = read(saveFilePath);
  const Files::Found previous = current == Damaged || current == Nothing ? read(previousPath) : Nothing;
  if (current == Nothing && previous == Nothing) LogWarning("Save file does not exist : {}", saveFilePath);
  if (current == Closed || previous == Closed) {
    FileSerializer::FileLocks.LockFile(fileType);
    return std::nullopt;
  }
  FileSerializer::FileLocks.UnlockFile(fileType);
  std::error_code ignored;
  if (previous == Whole && Files::PutAside(saveFilePath)) std::filesystem::rename(previousPath, saveFilePath, ignored);
  return text;
}

}  // namespace StandardModules::Utils::QvFiles
