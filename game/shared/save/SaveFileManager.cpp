#include "game/shared/save/SaveFileManager.h"

#include "engine/base/File.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/QvNetworkUtils.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/StashedSaves.h"
#include "services/Attribution.h"

REGISTER(StandardModules::SaveSystem::SaveFileManager)

namespace StandardModules::SaveSystem {
namespace {

// Adds a save to the play history in "meta", if the player has played since the last save or there is no history yet.
void RecordPlay(SaveFile& meta, int64_t savedAt) {
  const auto game = SaveFileManager::TableOfContents.find(PlayHistory::PlayersFile);
  if (game == SaveFileManager::TableOfContents.end() || !game->second->IsDirty) return;
  const bool played = std::exchange(game->second->IsPlayed, false);
  if (!played && meta.IsSet(PlayHistory::Key)) return;
  PlayHistory history(meta);
  history.Played(savedAt);
  history.Store(meta);
  // A player without a connection may continue another account's game. Then it becomes theirs, and if they have one in
  // the cloud, too, they are asked which to keep.
  if (Backends::cloud::BelongsToOtherAccount()) meta.Delete(Backends::cloud::keyOwner);
}

}  // namespace

LoadStatus SaveFileManager::LoadedStatus() {
  return Available() ? Instance()->_loadStatus : LoadStatus::NotInitialized;
}

bool SaveFileManager::HasDirtyFiles() {
  return std::any_of(TableOfContents.begin(), TableOfContents.end(),
                     [](const auto& entry) { return entry.second->IsDirty && !entry.second->CacheOnly; });
}

bool SaveFileManager::IsMigrationRequired() { return !Get(KeyMigrated, false, MetaFile); }
void SaveFileManager::SetIsMigrationRequired(bool required) { Set(KeyMigrated, !required, MetaFile); }

bool SaveFileManager::CheckAvailable(const char* act, std::string_view key) {
  if (!Available()) LogError("Tried to {} before SaveManager initialized - {}", act, key);
  return Available();
}
bool SaveFileManager::IsSet(std::string_view key, const std::string& file) {
  return CheckAvailable("check if data is set", key) && GetSaveFile(file).IsSet(key);
}
void SaveFileManager::Delete(std::string_view key, const std::string& file) {
  if (CheckAvailable("delete data", key)) GetSaveFile(file).Delete(key);
}

SaveFile& SaveFileManager::GetSaveFile(const std::string& fileName, bool cacheOnly) {
  const auto known = TableOfContents.find(fileName);
  if (known != TableOfContents.end()) return *known->second;
  SaveFile& file = *(TableOfContents[fileName] = std::make_unique<SaveFile>(fileName, cacheOnly));
  if (!cacheOnly) {
    std::vector<std::string> names;
    for (const auto& [name, each] : TableOfContents)
      if (!each->CacheOnly) names.push_back(name);
    GetSaveFile(MetaFile).Set(KeyToc, names);
  }
  return file;
}

void SaveFileManager::SaveNow() {
  if (!Available()) return LogError("Tried to save data before SaveManager initialized");
  Instance()->_saveRequested = true;
}

void SaveFileManager::FinishSaving() {
  if (!_backend) return;
  _backend->Finish();
  if (!Available() || !Instance()->_saveRequested) return;
  Instance()->InternalSave();
  _backend->Finish();
}

bool SaveFileManager::SaveAll() {
  SaveNow();
  FinishSaving();
  return FileSave::SaveAll() && Available() && !Instance()->_saveRequested && Instance()->_lastSaveSucceeded;
}

SaveBackend::UploadState SaveFileManager::UploadNow() {
  return _backend ? _backend->UploadNow() : SaveBackend::UploadState::None;
}

void SaveFileManager::OnStart() {
  StrictSingleton::OnStart();
  if (!saveOnFrcSleep) return;
  FrameRateController::onSleepModeEntered.Add(this, [] { SaveNow(); });
  if (FrameRateController::Available()) return;
  Log("Creating FrameRateController instance with a soft sleep so the save system can hook it!");
  FrameRateController* controller = object->Add<FrameRateController>();
  controller->sleepFpsCap = 60;
  controller->allowSleepMode = true;
  controller->secondsUntilSleep = 2;
}

void SaveFileManager::UseBackend(std::unique_ptr<SaveBackend> backend) {
  SaveFileManager& manager = *Instance();
  FinishSaving();
  manager._backendHooked = manager._saving = false;
  manager._loadStatus = LoadStatus::NotLoaded;
  _backend = std::move(backend);
}

void SaveFileManager::HookBackend() {
  _backendHooked = true;
  _backend->OnLoadFail.Add(this, &SaveFileManager::LoadFailed);
  _backend->OnLoadSuccess.Add(this, &SaveFileManager::Loaded);
  _backend->OnSaveFail.Add(this, &SaveFileManager::SaveFailed);
  _backend->OnSaveSuccess.Add(this, [this] {
    _saving = false;
    _lastSaveSucceeded = true;
    OnDataSaved.Raise();
  });
}

void SaveFileManager::OnUpdate() {
  if (!_backend) return;
  if (!_backendHooked) HookBackend();
  if (_loadStatus == LoadStatus::NotLoaded && !_saving) {
    _loadStatus = LoadStatus::Loading;
    if (!Guard("[SaveFileManager] loading", [] { _backend->Load(); }))
      LoadFailed(LoadFailureReason::Other, "see the log");
  }
  // A request stays pending until saving is possible.
  if (_saveRequested && !_saving && _loadStatus == LoadStatus::Loaded) InternalSave();
}

void SaveFileManager::InternalSave() {
  if (_wiped || IsSuspended()) return;
  if (_saving) return LogWarning("Not saving because a save operation is already in progress!");
  if (_loadStatus != LoadStatus::Loaded) return LogWarning("Not saving because loadStatus is: {}", NameOf(_loadStatus));
  _saveRequested = false;
  if (!HasDirtyFiles()) {
    FileSave::WriteSaveQueue();  // repeats writes that have failed
    return Log("Not saving because no files are dirty.");
  }
  if (!_backend) return LogError("Not saving because the backend is currently unassigned!");
  if (!_backendHooked) return LogError("Not saving because the backend has not yet been hooked!");
  _saving = true;
  if (!Guard("[SaveFileManager]", [this] { SaveFiles(); })) _saving = false;
}

void SaveFileManager::SaveWithCardGame() {
  if (LoadedStatus() != LoadStatus::Loaded || !HasDirtyFiles()) return;
  Instance()->_saving = false;  // batches are written in order, so there is no need to wait for the previous one
  Instance()->InternalSave();
}

void SaveFileManager::SaveFiles() {
  const int64_t now = GameClock::UtcNowTicks();
  SaveFile& meta = GetSaveFile(MetaFile);
  auto lastSave = meta.Get<OrderedMap<std::string, int64_t>>(KeyLastSave);
  // The clock may have been set back, but a save has to be newer than the previous one.
  const auto stamp = [&](const std::string& name) { lastSave[name] = std::max(now, lastSave[name] + 1); };
  for (const auto& [name, file] : TableOfContents) {
    if (!file->IsDirty) continue;
    stamp(name);
    if (file->SubfilesDirty) file->PackSubfiles();
  }
  stamp(MetaFile);  // otherwise these times would never reach the player's other devices
  RecordPlay(meta, LookupOr(lastSave, PlayHistory::PlayersFile, 0));
  meta.Set(KeyLastSave, lastSave);
  meta.Set(KeyLastSaveVersion, Device::version);
  // The card game's files belong to the same batch: a price may be paid here for something that is stored there.
  const WriteQueue::OneBatch batch;
  _backend->Save();
  FileSave::WriteSaveQueue();
}

void SaveFileManager::Loaded() {
  _loadStatus = LoadStatus::Loaded;
  std::vector<SaveFile*> files;
  for (const auto& [name, file] : TableOfContents) files.push_back(file.get());
  for (SaveFile* file : files) file->UnpackSubfiles();
  OnDataLoadedInternal.Raise();
}

void SaveFileManager::LoadFailed(LoadFailureReason reason, const std::string& extraInfo) {
  if (reason == LoadFailureReason::NoSave) {
    _loadStatus = LoadStatus::Loaded;
    return;
  }
  _loadStatus = LoadStatus::LoadFailed;
  LogError("Load failed - {} - {}", NameOf(reason), extraInfo);
  Alert("LOAD", NameOf(reason), extraInfo);
}

void SaveFileManager::SaveFailed(SaveFailureReason reason, const std::string& extraInfo) {
  _saving = _lastSaveSucceeded = false;
  if (reason == SaveFailureReason::DiskFull) return LogWarning("Save failed because disk is full!");
  LogError("Save failed - {} - {}", NameOf(reason), extraInfo);
  Alert("SAVE", NameOf(reason), extraInfo);
}

void SaveFileManager::Alert(const char* what, std::string_view reason, const std::string& extraInfo) {
  const std::string text = fmt::format("User failed to {} just now, reason: {}\n{}", what, reason, extraInfo);
  services::Attribution::DeviceId().Then([text](const Task<std::string>& id) {
    const std::string device = id.Succeeded() ? id.Value() : "";
    QvNetworkUtils::YeetMessageToAlertsChannel(
        fmt::format("{}\nKCID:{}\nUID:{}", text, device, AuthController::UserId()));
  });
}

void SaveFileManager::AddOnDataLoaded(Action<> handler) {
  if (LoadedStatus() == LoadStatus::Loaded) return handler();
  OnDataLoadedInternal.Add(std::move(handler));
}

void SaveFileManager::SetConfig(const std::string& configJson, bool lockConfig) {
  if (_configLocked) return;
  SaveConfig read;
  if (!Guard("Error deserializing save config",
             [&] { read = FromJsonOrThrow<SaveConfig>(ParseJson(configJson), "save config"); }))
    return;
  constexpr std::string_view trimmed = " \t\r\n/";
  const size_t first = read.saveEndpoint.find_first_not_of(trimmed), last = read.saveEndpoint.find_last_not_of(trimmed);
  read.saveEndpoint = first == std::string::npos ? "" : read.saveEndpoint.substr(first, last - first + 1);
  Config = read;
  _configLocked = lockConfig;
  Log("Set save config from: {}", configJson);
}

void SaveFileManager::OverrideAllowOps(const std::string& key, const std::function<void()>& doAction) {
  const bool metaBefore = _forceAllowOps.count(MetaFile), keyBefore = _forceAllowOps.count(key);
  _forceAllowOps.insert({MetaFile, key});
  const Finally restore([&] {
    if (!keyBefore) _forceAllowOps.erase(key);
    if (!metaBefore) _forceAllowOps.erase(MetaFile);
  });
  doAction();
}

void SaveFileManager::SuspendSaving() {
  ++_suspensions;
  LogWarning("[SaveFileManager] Saving suspended until the app is restarted.");
}

void SaveFileManager::ResumeSaving() {
  if (!IsSuspended()) return;
  --_suspensions;
  if (IsSuspended()) return;
  for (const auto& [name, file] : TableOfContents) file->IsDirty = true;  // a stored copy may have been removed
  SaveNow();
}

void SaveFileManager::DeleteAllFiles() {
  if (_backend) {
    _backend->Finish();  // listeners to its events may still add a file
    for (const auto& [name, file] : TableOfContents) _backend->Delete(*file);
  }
  TableOfContents.clear();
}

void SaveFileManager::WipeLocalStorage() {
  Preferences::DeleteAll();
  Preferences::Flush();
  Files::WipeData(StashedSaves::Folder());
}

void SaveFileManager::WipeAllData() {
  FileSave::isReadOnlyMode = true;
  DeleteAllFiles();
  _wiped = true;
  WipeLocalStorage();
  LogWarning("[SaveFileManager] All save data wiped. Saving is disabled until the app is restarted.");
}

void SaveFileManager::SaveAndWait() {
  FinishSaving();  // InternalSave() does nothing while another save is running
  InternalSave();
  FinishSaving();
  FileSave::SaveAll();
  if (_wiped) WipeLocalStorage();  // again, to delete what has been written since
}

}  // namespace StandardModules::SaveSystem
