#include "game/save/LocalBackend.h"

#include "engine/base/Crypto.h"
#include "engine/base/Gzip.h"
#include "engine/platform/Files.h"
#include "game/core/ThisRun.h"
#include "game/save/SaveFileManager.h"
#include "game/save/SaveGrabber.h"
#include "services/Settings.h"

namespace StandardModules::SaveSystem::Backends {
namespace {

constexpr size_t saltLength = 16;

const std::string& Password() {
  static const std::string password = services::Settings::Need("save.password");
  return password;
}

std::filesystem::path Place(const std::string& name) { return Files::DataFolder() / name; }

bool HoldsAnything(const std::filesystem::path& file) {
  std::error_code error;
  return std::filesystem::file_size(file, error) > 0 && !error;
}

}  // namespace

std::string LocalBackend::Encode(std::string_view text) {
  const std::string salt = RandomBytes(saltLength);
  return salt + AesEncrypt(Gzip(text), Pbkdf2(Password(), salt, 100, 16), salt);
}

std::optional<std::string> LocalBackend::Decode(std::string_view bytes) {
  if (bytes.size() <= saltLength) return std::nullopt;
  const std::string_view salt = bytes.substr(0, saltLength);
  const auto packed = AesDecrypt(bytes.substr(saltLength), Pbkdf2(Password(), salt, 100, 16), salt);
  return packed ? Gunzip(*packed) : std::nullopt;
}

bool LocalBackend::IsFileName(std::string_view name) {
  return !name.empty() &&
         std::all_of(name.begin(), name.end(), [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; });
}

void LocalBackend::LoadFile(const std::string& name) {
  const std::filesystem::path file = Place(name), old = Place(name + ".old");
  SaveGrabber::RegisterSavePath(file);
  const auto read = [&](const std::filesystem::path& from) {
    const auto bytes = Files::Read(from);
    const auto text = bytes ? Decode(*bytes) : std::nullopt;
    return text && Guard("[LocalBackend] " + from.string(), [&] { SaveFileManager::GetSaveFile(name).Load(*text); });
  };
  if (read(file)) return;
  const bool there = HoldsAnything(file);
  if (there && !Files::Read(file)) throw std::runtime_error("cannot be read");  // which does not mean damaged
  if (read(old)) {
    LogWarning("Restored {} from .old backup ({}).", name,
               there ? "the file was damaged" : "prior atomic write was interrupted");
    std::error_code ignored;
    std::filesystem::rename(file, Place(name + ".damaged"), ignored);
    std::filesystem::rename(old, file, ignored);  // else the next save would keep the damaged one as the backup
    SaveFileManager::GetSaveFile(name).IsDirty = true;
    return restored.push_back(name);
  }
  if (there || HoldsAnything(old)) throw std::runtime_error("cannot be read");
  missing.push_back(name);
  if (!ThisRun().IsFirstSession) LogError("File {} does not exist", name);
}

void LocalBackend::Load() {
  std::string failure;
  restored.clear();
  missing.clear();
  unreadable.clear();
  const auto load = [&](const std::string& name) {
    try {
      SaveFileManager::OverrideAllowOps(name, [&] { LoadFile(name); });
    } catch (const std::exception& fault) {
      if (unreadable.empty()) failure = fmt::format("({}) - {}", name, fault.what());
      unreadable.push_back(name);
    }
  };
  load(SaveFileManager::MetaFile);
  std::vector<std::string> names;
  SaveFileManager::OverrideAllowOps(SaveFileManager::MetaFile, [&] {
    names = SaveFileManager::Get(SaveFileManager::KeyToc, names, SaveFileManager::MetaFile);
  });
  if (!missing.empty()) {  // without "meta" the folder itself tells which saves there are
    for (const auto& file : Files::List(Files::DataFolder()))
      if (const std::string name = file.stem().string(); IsFileName(name) && Decode(Files::Read(file).value_or("")))
        names.push_back(name);
    names.erase(std::unique(names.begin(), names.end()), names.end());  // NAME and NAME.old lie side by side
  }
  for (const std::string& name : names) {
    if (name == SaveFileManager::MetaFile) continue;
    IsFileName(name) ? load(name) : LogError("[LocalBackend] no name for a file: {}", name);
  }
  unreadable.empty() ? OnLoadSuccess.Raise() : OnLoadFail.Raise(LoadFailureReason::ReadErr, failure);
}

void LocalBackend::Save() {
  Finish();
  Password();  // read here, and before anything counts as saved: without one nothing can be
  std::vector<std::pair<std::string, SaveFile::TextLater>> texts;
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (!file->CacheOnly && std::exchange(file->IsDirty, false)) texts.emplace_back(name, file->Copy());
  // "meta" tells how new the others are, so it is written after them.
  std::stable_partition(texts.begin(), texts.end(),
                        [](const auto& text) { return text.first != SaveFileManager::MetaFile; });
  _writing =
      std::async(std::launch::async, [texts = std::move(texts), number = ++_saves, self = Ref<LocalBackend>(this)] {
        std::vector<std::string> failed;
        for (const auto& [name, text] : texts)
          if (!Guard("[LocalBackend]", [&] {
                if (!Files::Write(Place(name), Encode(text()), true))
                  throw std::runtime_error(name + " cannot be written");
              }))
            failed.push_back(name);
        PostToMain([self, number] {
          if (self && self->_saves == number) self->Finish();  // else somebody has waited for it
        });
        return failed;
      });
}

void LocalBackend::Finish() {
  if (!_writing.valid()) return;
  const std::vector<std::string> failed = _writing.get();
  if (failed.empty()) return OnSaveSuccess.Raise();
  for (const std::string& name : failed)
    if (SaveFileManager::HasSaveFile(name)) SaveFileManager::GetSaveFile(name).IsDirty = true;
  const bool full = Files::FreeBytes() >= 0 && Files::FreeBytes() < (1 << 20);
  OnSaveFail.Raise(full ? SaveFailureReason::DiskFull : SaveFailureReason::WriteErr,
                   fmt::format("({}) - not written", fmt::join(failed, ", ")));
}

void LocalBackend::Delete(SaveFile& file) {
  Finish();
  if (!file.CacheOnly) {
    Files::Delete(Place(file.FileName));
    Files::Delete(Place(file.FileName + ".old"));
  }
}

}  // namespace StandardModules::SaveSystem::Backends
