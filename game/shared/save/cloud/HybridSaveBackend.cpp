#include "game/shared/save/cloud/HybridSaveBackend.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/cloud/CloudFiles.h"

namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

constexpr float loadTimeout = 10;  // seconds

bool HasNeverSaved() {
  const auto& files = SaveFileManager::TableOfContents;
  return LocalMeta().Get<Times>(SaveFileManager::KeyLastSave).empty() &&
         std::all_of(files.begin(), files.end(), [](const auto& file) {
           return file.second->CacheOnly || file.second->Empty() || file.first == SaveFileManager::MetaFile;
         });
}

}  // namespace

Routine HybridSaveBackend::UploadAll(bool* arrived) {
  constexpr double timeout = 15;  // seconds
  const double start = Time::RealNow();
  *arrived = false;
  if (!SaveFileManager::SaveAll()) co_return;
  while (true) {
    *arrived = SaveFileManager::UploadNow() == UploadState::Complete;
    if (*arrived || Time::RealNow() - start >= timeout) co_return;
    co_await NextFrame();
  }
}

void HybridSaveBackend::Initialize() {
  if (_initialized) return;
  _initialized = true;
  _localBackend.OnLoadSuccess.Add(this, [this] { _localMetaStatus = MetadataStatus::Loaded; });
  _localBackend.OnLoadFail.Add(this, [this](LoadFailureReason, const std::string& info) {
    _readError = info;  // the cloud may have a readable copy
    _localMetaStatus = MetadataStatus::Loaded;
  });
  _localBackend.OnSaveSuccess.Add(this, [this] {
    if (!_uploading) _uploading = Routines::Run(this, UploadChanges());
    OnSaveSuccess.Raise();
  });
  _localBackend.OnSaveFail.Add(
      this, [this](SaveFailureReason reason, const std::string& info) { OnSaveFail.Raise(reason, info); });
  ListenToMeta();
  AuthController::OnStateUpdateReceived.Add({this, [this](bool success, auto) { UserChanged(success); }});
  AuthController::OnSignOut.Add(this, &HybridSaveBackend::SignedOut);
  App::pausing.Add({this, [this](bool paused) { _wasAway |= paused; }});
  Db().GoOnline();
}

void HybridSaveBackend::ListenToMeta() {
  if (_listener) Db().StopListening(_listener);
  _listenedUser = AuthController::UserId();
  _firstRemoteUpdate = true;
  _listener = Db().Listen(GetReference(SaveFileManager::MetaFile), {this, &HybridSaveBackend::RemoteMetaChanged});
}

void HybridSaveBackend::RemoteMetaChanged(const Json& node, const std::string& error) {
  if (!SaveFileManager::Available() || _localMetaStatus == MetadataStatus::SignInConflict ||
      _remoteMetaStatus == MetadataStatus::SignInConflict)
    return;
  if (!error.empty()) {
    LogWarning("Remote save metadata unavailable, continuing with local saves only: {}", error);
    _remoteMetaStatus = MetadataStatus::NotLoaded;
    return;
  }
  _remoteMetaStatus = MetadataStatus::Loaded;
  _wasAway |= node.is_null();  // CheckSession() finds out whether the account was deleted
  if (node.is_null()) return;
  bool conflict = false, cloudIsOlder = false;
  WithMeta([&] {
    SaveFile& cloudMeta = RemoteMeta();
    cloudMeta.Load(ExtractJson(node));
    const bool isFirst = std::exchange(_firstRemoteUpdate, false);
    if (SaveFileManager::LoadedStatus() == LoadStatus::Loading) return;  // the load compares the two games itself
    const auto here = SessionOf(LocalMeta()), inCloud = SessionOf(cloudMeta);
    conflict = !isFirst && inCloud > here;
    cloudIsOlder = !isFirst && inCloud < here;
    // If support has replaced the game or a file, the next start loads it, and progress until then would be lost.
    conflict |= IsReplacedBySupport(cloudMeta) || (_decided && inCloud == here && HasNewer(cloudMeta));
  });
  if (conflict) {
    _localMetaStatus = _remoteMetaStatus = MetadataStatus::SignInConflict;
    SaveFileManager::SaveWithCardGame();  // saves the progress so far, which the next start compares with the cloud's
    SaveFileManager::SuspendSaving();
    return OnSignInConflict.Raise();
  }
  // The device used before may have uploaded files until it noticed this session, so everything is uploaded again.
  if (!cloudIsOlder || !_decided) return;
  QueueAllFiles();
  if (!_uploading) _uploading = Routines::Run(this, UploadChanges());
}

void HybridSaveBackend::SignedOut(bool success) {
  if (success) _localMetaStatus = _remoteMetaStatus = MetadataStatus::SignInConflict;  // stops uploads
}

void HybridSaveBackend::UserChanged(bool success) {
  if (!success) return SignedOut(true);  // nobody is signed in
  const bool wasStopped =
      _localMetaStatus == MetadataStatus::SignInConflict && _remoteMetaStatus == MetadataStatus::SignInConflict;
  if (!wasStopped && _listenedUser == AuthController::UserId()) return;
  _decided = false;
  _uploading.Stop();  // it was uploading for the previous account
  if (wasStopped) _localMetaStatus = MetadataStatus::NotLoaded;
  _remoteMetaStatus = MetadataStatus::NotLoaded;
  RemoteMeta().Clear();
  ListenToMeta();
}

void HybridSaveBackend::Load() {
  _localMetaStatus = _remoteMetaStatus = MetadataStatus::Loading;
  _loadStartTime = Time::RealNow();
  _readError.clear();
  _decided = false;
  Initialize();
  _localBackend.Load();
  Routines::Run(this, CheckMetaFiles());
}

// Queues the current version of each changed file for upload. This has to happen before the local save clears the dirty
// flags.
void HybridSaveBackend::Save() {
  Initialize();
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (file->IsDirty && !file->CacheOnly && !file->Empty()) _toUpload[name] = file->Copy();
  _localBackend.Save();
}

void HybridSaveBackend::Delete(SaveFile& file) {
  Routines::Stop(this);  // including running uploads
  _toUpload.erase(file.FileName);
  if (AuthController::IsSignedIn() && SaveFileManager::Config.mode != SaveMode::ReadOnly)
    Db().Delete(GetReference(file.FileName));
  _localBackend.Delete(file);
}

bool HybridSaveBackend::ShouldWaitForCloud() const {
  const RunFacts& run = ThisRun();
  if (run.allowOfflineMode && (run.IsOfflineMode || !Device::IsOnline())) return false;
  const float limit = SaveFileManager::Config.remoteLoadTimeoutSeconds;
  return Time::RealNow() - _loadStartTime <= (limit > 0 ? limit : loadTimeout);
}

Routine HybridSaveBackend::CheckMetaFiles() {
  while (_localMetaStatus == MetadataStatus::Loading || _remoteMetaStatus == MetadataStatus::Loading) {
    if (_remoteMetaStatus == MetadataStatus::Loading && !ShouldWaitForCloud())
      _remoteMetaStatus = MetadataStatus::NotLoaded;
    co_await NextFrame();
  }
  if (_remoteMetaStatus == MetadataStatus::Loaded) co_await SyncFiles();
  if (_decided) co_return BeginSession();
  if (!_readError.empty()) {
    OnLoadFail.Raise(LoadFailureReason::ReadErr, _readError);
    co_return;
  }
  Log("Skipping remote save sync during load. Remote metadata status: {}. Offline mode: {}", NameOf(_remoteMetaStatus),
      ThisRun().IsOfflineMode);
  _firstRemoteUpdate = true;  // the cloud's current session began before this run, so it is no conflict
  WithMeta([this] {
    if (HasNeverSaved()) LocalMeta().Set(keyPendingCheck, true);
    // If the player's game is lost, they start a new one, which doesn't continue the cloud's.
    if (_localBackend.troubles.count(PlayHistory::PlayersFile) &&
        !SaveFileManager::HasSaveFile(PlayHistory::PlayersFile))
      LocalMeta().Delete(keyOwner);
  });
  OnLoadSuccess.Raise();
}

void HybridSaveBackend::BeginSession() {
  WithMeta([] {
    // This session has to start after the previous one, even if the clock is wrong. Otherwise the device with the
    // previous one wouldn't notice it. This device's own last session may not have reached the cloud.
    const int64_t previousStart =
        std::max(RemoteMeta().Get<int64_t>(keySessionStart), LocalMeta().Get<int64_t>(keySessionStart));
    LocalMeta().Set(keySessionId, NewGuid());
    LocalMeta().Set(keySessionStart, std::max(GameClock::UtcNowTicks(), previousStart + 1));
  });
  _toUpload[SaveFileManager::MetaFile] = LocalMeta().Copy();
  _localBackend.Save();
  OnLoadSuccess.Raise();
}

}  // namespace StandardModules::SaveSystem::Backends
