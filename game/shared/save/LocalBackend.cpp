#include "game/shared/save/LocalBackend.h"

#include "engine/base/Crypto.h"
#include "engine/base/Gzip.h"
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/save/cloud/PlayHistory.h"
#include "services/Settings.h"

namespace StandardModules::SaveSystem::Backends {
namespace {

constexpr size_t saltLength = 16;  // bytes at the start of each file; must never change

// Never destroyed, because files may still be encrypted and written while the program ends.
const std::string& Password() {
  static const auto* const password = new std::string(services::Settings::RequiredText("save.password"));
  return *password;
}

// Must never change: all players have files that were encrypted with it.
std::string KeyFor(std::string_view salt) {
  constexpr int rounds = 100, length = 16;
  return Pbkdf2(Password(), salt, rounds, length);
}

std::filesystem::path PathOf(const std::string& name) { return Files::DataFolder() / name; }

// Finds the save files in the folder, by NAME or NAME.old. Always includes the player's game, even if it can't be read,
// so that no new game replaces it.
std::vector<std::string> NamesInFolder() {
  std::vector<std::string> names;
  for (const std::filesystem::path& file : Files::List(Files::DataFolder())) {
    const std::string name = file.stem().string();
    if (file.has_extension() && file.extension() != ".old") continue;
    const bool isSave = name == PlayHistory::PlayersFile || LocalBackend::Decode(Files::Read(file).value_or(""));
    if (LocalBackend::IsFileName(name) && isSave) names.push_back(name);
  }
  return names;
}

Files::Found LoadVersion(const std::string& name, const std::filesystem::path& from) {
  return Files::Read(from, [&](const std::string& bytes) {
    const auto text = LocalBackend::Decode(bytes);
    return text && Guard("[LocalBackend] " + from.string(), [&] { SaveFileManager::GetSaveFile(name).Load(*text); });
  });
}

bool IsExpendable(const std::string& name) {
  return name == LocalBackend::adCounters || name == LocalBackend::botScores || name == SaveFileManager::MetaFile;
}

}  // namespace

std::string LocalBackend::Encode(std::string_view text) {
  const std::string salt = RandomBytes(saltLength);
  return salt + AesEncrypt(Gzip(text), KeyFor(salt), salt);
}

std::optional<std::string> LocalBackend::Decode(std::string_view bytes) {
  if (bytes.size() <= saltLength) return std::nullopt;
  const std::string_view salt = bytes.substr(0, saltLength);
  const auto packed = AesDecrypt(bytes.substr(saltLength), KeyFor(salt), salt);
  return packed ? Gunzip(*packed) : std::nullopt;
}

bool LocalBackend::IsFileName(std::string_view name) {
  return !name.empty() &&
         std::all_of(name.begin(), name.end(), [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; });
}

// Restores the previous version of a damaged or missing file. A file that can't be opened now is left alone: it may be
// intact, and newer than the previous version.
void LocalBackend::LoadFile(const std::string& name) {
  const std::filesystem::path file = PathOf(name), old = PathOf(name + ".old");
  SaveGrabber::RegisterSavePath(file);
  std::error_code ignored;
  for (const auto& version : {file, old})
    if (std::filesystem::is_directory(version, ignored)) Files::PutAside(version);  // a folder would block every save

  using enum Files::Found;
  const Files::Found current = LoadVersion(name, file);
  if (current == Whole) return;
  const Files::Found previous = current == Closed ? Nothing : LoadVersion(name, old);
  const bool damaged = current == Damaged || previous == Damaged;
  if (current == Closed || previous == Closed) {
    troubles[name] = Trouble::Closed;
  } else if (previous == Whole) {
    LogWarning("Restored {} from .old backup ({}).", name,
               current == Damaged ? "the file was damaged" : "prior atomic write was interrupted");
    Files::PutAside(file);
    std::filesystem::rename(old, file, ignored);
    SaveFileManager::GetSaveFile(name).IsDirty = true;
    troubles[name] = Trouble::Restored;
  } else if (damaged && IsExpendable(name)) {
    LogError("Both versions of {} are damaged and put aside; it begins anew.", name);
    for (const auto& version : {file, old}) Files::PutAside(version);
    troubles[name] = Trouble::Missing;
  } else if (damaged) {
    troubles[name] = Trouble::Damaged;
  } else {
    troubles[name] = Trouble::Missing;
    if (!ThisRun().IsFirstSession) LogError("File {} does not exist", name);
  }
}

bool LocalBackend::MetaIsMissing() const {
  const Trouble* trouble = Lookup(troubles, SaveFileManager::MetaFile);
  return trouble && *trouble == Trouble::Missing;
}

void LocalBackend::Load() {
  troubles.clear();
  const auto load = [&](const std::string& name) { SaveFileManager::OverrideAllowOps(name, [&] { LoadFile(name); }); };
  load(SaveFileManager::MetaFile);
  std::vector<std::string> names;
  SaveFileManager::OverrideAllowOps(SaveFileManager::MetaFile, [&] {
    names = SaveFileManager::Get<std::vector<std::string>>(SaveFileManager::KeyToc, {}, SaveFileManager::MetaFile);
  });
  if (!troubles.empty())  // something is wrong with "meta", so it may not list all files
    for (const std::string& name : NamesInFolder())
      if (!Contains(names, name)) names.push_back(name);
  for (const std::string& name : names)
    if (!IsFileName(name))
      LogError("[LocalBackend] no name for a file: {}", name);
    else if (name != SaveFileManager::MetaFile)  // loaded above
      load(name);
  // Without "meta", the times of the last saves are unknown. Saving again makes the files newer than the cloud's.
  if (MetaIsMissing())
    for (const auto& [name, file] : SaveFileManager::TableOfContents)
      if (!file->Empty()) file->IsDirty = true;
  for (const auto& [name, trouble] : troubles)
    if (IsUnread(trouble)) {
      const char* what = trouble == Trouble::Closed ? "cannot be opened" : "cannot be read";
      return OnLoadFail.Raise(LoadFailureReason::ReadErr, fmt::format("({}) - {}", name, what));
    }
  OnLoadSuccess.Raise();
}

void LocalBackend::Save() {
  Password();  // throws if there is none, before any file is marked as saved
  // The cloud's copies have replaced the files that couldn't be read, so put those aside.
  for (const auto& [name, trouble] : std::exchange(troubles, {})) {
    if (IsUnread(trouble)) Files::PutAside(PathOf(name));
    if (trouble == Trouble::Damaged) Files::PutAside(PathOf(name + ".old"));
  }
  std::vector<std::string> names;
  std::vector<WriteQueue::Later> files;
  for (const auto& [name, file] : SaveFileManager::TableOfContents) {
    if (file->CacheOnly || !file->IsDirty) continue;
    file->IsDirty = false;
    SaveGrabber::RegisterSavePath(PathOf(name));  // LoadFile() hasn't registered files that are new in this run
    names.push_back(name);
    files.push_back({PathOf(name), [text = file->Copy()] { return Encode(text()); }});
  }
  WriteQueue::Add(std::move(files), {this, [this, names](bool stored) { WriteFinished(names, stored); }});
}

void LocalBackend::WriteFinished(const std::vector<std::string>& names, bool stored) {
  if (stored) return OnSaveSuccess.Raise();
  for (const std::string& name : names)
    if (SaveFileManager::HasSaveFile(name)) SaveFileManager::GetSaveFile(name).IsDirty = true;
  OnSaveFail.Raise(WriteQueue::DiskIsFull() ? SaveFailureReason::DiskFull : SaveFailureReason::WriteErr,
                   fmt::format("({}) - not written", fmt::join(names, ", ")));
}

void LocalBackend::Finish() { WriteQueue::Finish(); }

void LocalBackend::Delete(SaveFile& file) {
  Finish();
  if (!file.CacheOnly) {
    Files::Delete(PathOf(file.FileName));
    Files::Delete(PathOf(file.FileName + ".old"));
  }
}

}  // namespace StandardModules::SaveSystem::Backends
