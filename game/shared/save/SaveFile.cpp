#include "game/shared/save/SaveFile.h"

#include "engine/base/Format.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/cloud/PlayHistory.h"

namespace StandardModules::SaveSystem {

bool SaveFile::IsSafeOp() const {
  const LoadStatus status = SaveFileManager::LoadedStatus();
  const std::string& owner = IsSubfile() ? _parentName : FileName;
  if (CacheOnly || status == LoadStatus::Loaded || (status == LoadStatus::Loading && SaveFileManager::AllowOps(owner)))
    return true;
  LogError("Early operation - {}", FileName);
  return false;
}

void SaveFile::LogRefused(const char* what, std::string_view key) const {
  LogError("Unsafe {} attempt - {}", what, key);
}

SaveFile* SaveFile::Parent() const { return IsSubfile() ? &SaveFileManager::GetSaveFile(_parentName) : nullptr; }

void SaveFile::MarkDirty(std::string_view key) {
  if (SaveFile* parent = Parent()) parent->IsDirty = parent->SubfilesDirty = true;
  IsDirty = true;
  IsPlayed |= !Contains(PlayHistory::NoProgress, key);
}

void SaveFile::Changed(std::string_view key, bool forceSave) {
  MarkDirty(key);
  if (SaveFile* parent = Parent()) parent->Set("mostRecentSubfileChanged", FileName);
  if (forceSave) SaveFileManager::SaveNow();
}

void SaveFile::Delete(std::string_view key) {
  entries.erase(key);
  MarkDirty();
}

SaveFile* SaveFile::Subfile(const std::string& name) {
  if (IsSubfile()) {
    LogError("Cannot create subfile of subfile!");
    return nullptr;
  }
  auto [subfile, added] = Subfiles.try_emplace(name);
  if (added) {
    subfile.value() = std::make_unique<SaveFile>(name, /*cacheOnly*/ false, FileName);
    subfile.value()->MarkDirty();
  }
  return subfile.value().get();
}

void SaveFile::PackSubfiles() {
  std::vector<std::string> names;
  for (const auto& [name, file] : Subfiles) {
    const std::string key = Format(SaveFileManager::KeySubfileFmt, name), text = file->Text();
    if (!text.empty()) names.push_back(name);
    if (!file->IsDirty) continue;
    file->IsDirty = false;
    if (text.empty())
      Delete(key);
    else
      Set(key, text);
  }
  Set(SaveFileManager::KeySubfileList, names);
}

void SaveFile::UnpackSubfiles() {
  using Texts = OrderedMap<std::string, std::string>;
  const auto key = [](const std::string& name) { return Format(SaveFileManager::KeySubfileFmt, name); };
  if (const Texts* legacy = Find<Texts>(SaveFileManager::KeySubfilesLegacyDict)) {
    std::vector<std::string> names;
    for (const auto& [name, text] : Texts(*legacy))  // a copy: Set() changes `entries`, which has the original
      if (!text.empty()) {
        names.push_back(name);
        Set(key(name), text);
      }
    Set(SaveFileManager::KeySubfileList, names);
    Delete(SaveFileManager::KeySubfilesLegacyDict);
  }
  for (const std::string& name : Get<std::vector<std::string>>(SaveFileManager::KeySubfileList))
    if (const std::string text = Get<std::string>(key(name)); !text.empty()) Subfile(name)->Load(text);
}

std::string SaveFile::Serialise(const Entries& entries) {
  if (entries.empty()) return "";
  Json document = Json::object();
  for (const auto& [key, entry] : entries) document[key] = entry.write ? entry.write(entry.value) : entry.text;
  for (const auto& [key, entry] : entries)  // last, to replace what an earlier run has kept
    if (entry.write && !entry.unread.is_null()) document[key + unreadSuffix] = entry.unread;
  return JsonText(document);
}

void SaveFile::Load(std::string_view json) {
  Entries read;
  const Json document = json.empty() ? Json::object() : ParseJson(json, FileName);
  for (const auto& [key, text] : document.items()) read[key] = Entry{.text = text};
  entries = std::move(read);
}

void SaveFile::OverwriteWithJson(std::string_view json) {
  Load(json);
  MarkDirty();
  IsPlayed = false;
}

}  // namespace StandardModules::SaveSystem
