#include "game/save/cloud/HybridSaveBackend.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "game/core/GameClock.h"
#include "game/core/ThisRun.h"
#include "game/online/auth/AuthController.h"
#include "game/save/cloud/CloudFiles.h"

namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

using Trouble = LocalBackend::Trouble;

constexpr float loadTimeout = 10;  // seconds
constexpr float collecting = 2;    // seconds in which saves are joined for one upload

// This device has never saved anything for the player.
bool NothingIsHere() {
  const auto& files = SaveFileManager::TableOfContents;
  return LocalMeta().Get<Times>(SaveFileManager::KeyLastSave).empty() &&
         std::all_of(files.begin(), files.end(), [](const auto& file) {
           return file.second->CacheOnly || file.second->Empty() || file.first == SaveFileManager::MetaFile;
         });
}

// Any copy will do for a damaged file. A file that merely cannot be opened now must not be replaced by an older copy.
bool CloudCanReplace(const std::string& name, Trouble trouble, const Times& localTimes, const Times& remoteTimes) {
  const bool damaged = trouble == Trouble::Damaged;
  if (name == SaveFileManager::MetaFile) return damaged && !remoteTimes.empty();
  const int64_t there = LookupOr(remoteTimes, name, 0);
  return there > 0 && (damaged || there >= LookupOr(localTimes, name, 0));
}

// Of two sessions the greater one began later.
std::pair<int64_t, std::string> SessionOf(SaveFile& meta) {
  return {meta.Get<int64_t>(keySessionStart), meta.Get<std::string>(keySessionId)};
}

// When each file was saved last: on this device, and in the cloud.
std::pair<Times, Times> LastSaves() {
  std::pair<Times, Times> times;
  WithMeta([&] {
    times = {LocalMeta().Get<Times>(SaveFileManager::KeyLastSave),
             RemoteMeta().Get<Times>(SaveFileManager::KeyLastSave)};
  });
  return times;
}

bool AllIsInCloud() {
  const auto [here, there] = LastSaves();
  bool sameSession = false;
  WithMeta([&] { sameSession = SessionOf(LocalMeta()) == SessionOf(RemoteMeta()); });
  return sameSession && std::all_of(here.begin(), here.end(), [&there](const auto& file) {
           return LookupOr(there, file.first, 0) >= file.second;
         });
}

}  // namespace

Routine HybridSaveBackend::SendAll(bool* arrived) {
  constexpr double patience = 15;  // seconds
  const double start = Time::RealNow();
  LocalMeta().MarkDirty();  // also sends what an earlier attempt has left
  *arrived = false;
  if (SaveFileManager::LocalOnly() || !SaveFileManager::Stored()) co_return;
  while (!(*arrived = AllIsInCloud()) && Time::RealNow() - start < patience) co_await NextFrame();
}

void HybridSaveBackend::Initialize() {
  if (std::exchange(_initialized, true)) return;
  _localBackend.OnLoadSuccess.Add(this, [this] { _localMetaStatus = MetadataStatus::Loaded; });
  _localBackend.OnLoadFail.Add(this, [this](LoadFailureReason, const std::string& info) {
    _damage = info;  // the cloud may have what cannot be read
    _localMetaStatus = MetadataStatus::Loaded;
  });
  _localBackend.OnSaveSuccess.Add(this, [this] {
    if (!_uploadsSoon) _uploadsSoon = Routines::Run(this, SyncAfterSaves());
    OnSaveSuccess.Raise();
  });
  _localBackend.OnSaveFail.Add(
      this, [this](SaveFailureReason reason, const std::string& info) { OnSaveFail.Raise(reason, info); });
  ListenToMeta();
  AuthController::OnStateUpdateReceived.Add({this, [this](bool success, auto) { UserNamed(success); }});
  AuthController::OnSignOut.Add(this, &HybridSaveBackend::SignedOut);
  Db().GoOnline();
}

void HybridSaveBackend::ListenToMeta() {
  if (_listener) Db().StopListening(_listener);
  _listenedUser = AuthController::UserId();
  _firstRemoteUpdate = true;
  _listener =
      Db().Listen(GetReference(SaveFileManager::MetaFile),
                  {this, [this](const Json& node, const std::string& error) { RemoteMetaChanged(node, error); }});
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
  if (node.is_null()) return;
  bool conflict = false, outdated = false;
  WithMeta([&] {
    RemoteMeta().Load(ExtractJson(node));
    if (std::exchange(_firstRemoteUpdate, false)) return;
    const auto mine = SessionOf(LocalMeta()), theirs = SessionOf(RemoteMeta());
    conflict = theirs > mine;
    outdated = theirs < mine;
  });
  if (outdated && _sessionBegun && !_uploadsSoon)  // the other device would not notice this session
    _uploadsSoon = Routines::Run(this, SyncAfterSaves());
  if (!conflict) return;
  _localMetaStatus = _remoteMetaStatus = MetadataStatus::SignInConflict;
  SaveFileManager::SuspendSaving();
  OnSignInConflict.Raise();
}

void HybridSaveBackend::SignedOut(bool success) {
  if (success) _localMetaStatus = _remoteMetaStatus = MetadataStatus::SignInConflict;
}

void HybridSaveBackend::UserNamed(bool success) {
  if (!success) return SignedOut(true);
  const bool resumes =
      _localMetaStatus == MetadataStatus::SignInConflict && _remoteMetaStatus == MetadataStatus::SignInConflict;
  if (!resumes && _listenedUser == AuthController::UserId()) return;
  _sessionBegun = false;
  if (resumes) _localMetaStatus = MetadataStatus::NotLoaded;
  _remoteMetaStatus = MetadataStatus::NotLoaded;
  RemoteMeta().Clear();
  ListenToMeta();
}

void HybridSaveBackend::Load() {
  _localMetaStatus = _remoteMetaStatus = MetadataStatus::Loading;
  _loadStartTime = Time::RealNow();
  _damage.clear();
  Initialize();
  _localBackend.Load();
  Routines::Run(this, CheckMetaFiles());
}

void HybridSaveBackend::Save() {
  Initialize();
  _localBackend.Save();
}

void HybridSaveBackend::Delete(SaveFile& file) {
  ++_uploads[file.FileName];
  _metaText = nullptr;  // with the count above, cancels the uploads under way
  if (AuthController::IsSignedIn() && SaveFileManager::Config.mode != SaveMode::ReadOnly)
    Db().Delete(GetReference(file.FileName));
  _localBackend.Delete(file);
  _uploadsSoon.Stop();
}

bool HybridSaveBackend::CloudIsAwaited() const {
  const RunFacts& run = ThisRun();
  if (run.allowOfflineMode && (run.IsOfflineMode || !Device::Reachable())) return false;
  const float most = SaveFileManager::Config.remoteLoadTimeoutSeconds;
  return Time::RealNow() - _loadStartTime <= (most > 0 ? most : loadTimeout);
}

Routine HybridSaveBackend::CheckMetaFiles() {
  while (_localMetaStatus == MetadataStatus::Loading || _remoteMetaStatus == MetadataStatus::Loading) {
    if (_remoteMetaStatus == MetadataStatus::Loading && !CloudIsAwaited())
      _remoteMetaStatus = MetadataStatus::NotLoaded;
    co_await NextFrame();
  }
  bool known = _remoteMetaStatus == MetadataStatus::Loaded;
  if (known && _damage.empty() && CompareGames() == CloudGame::Apart) co_await ChooseGame(&known);
  if (known && _remoteMetaStatus == MetadataStatus::Loaded) {  // the player may have signed out meanwhile
    SyncAtLoad();
    co_return;
  }
  if (!_damage.empty()) {
    OnLoadFail.Raise(LoadFailureReason::ReadErr, _damage);
    co_return;
  }
  // Also when the player has signed out meanwhile: the files of the device are there.
  Log("Skipping remote save sync during load. Remote metadata status: {}. Offline mode: {}", NameOf(_remoteMetaStatus),
      ThisRun().IsOfflineMode);
  WithMeta([] {
    if (NothingIsHere()) LocalMeta().Set(keyPendingCheck, true);
  });
  OnLoadSuccess.Raise();
}

void HybridSaveBackend::SyncAtLoad() {
  auto [localTimes, remoteTimes] = LastSaves();
  for (const auto& [name, trouble] : _localBackend.troubles) {
    if (trouble == Trouble::Restored) --localTimes[name];  // the cloud may have what was damaged
    if (trouble == Trouble::Missing) localTimes.erase(name);
    if (!LocalBackend::IsUnread(trouble)) continue;
    if (!CloudCanReplace(name, trouble, localTimes, remoteTimes))
      return OnLoadFail.Raise(LoadFailureReason::ReadErr, _damage);
    localTimes[name] = 0;
  }
  std::vector<std::string> names;
  for (const auto& [name, time] : localTimes) names.push_back(name);
  for (const auto& [name, time] : remoteTimes)
    if (!localTimes.count(name)) names.push_back(name);
  SyncFiles(localTimes, remoteTimes, names, true, {this, [this] { BeginSession(); }});
}

void HybridSaveBackend::BeginSession() {
  bool whole = true;
  WithMeta([&] {
    for (const auto& [name, trouble] : _localBackend.troubles)
      if (LocalBackend::IsUnread(trouble)) whole &= !SaveFileManager::GetSaveFile(name).Empty();
  });
  if (!whole) return OnLoadFail.Raise(LoadFailureReason::ReadErr, _damage);
  _localBackend.Save();
  _sessionBegun = true;
  OnLoadSuccess.Raise();
  WithMeta([] {
    // The start must be later than that of the session before, whatever the clock says, or the device that plays that
    // one would not notice this one. The last session of this device may not have reached the cloud yet.
    const int64_t before =
        std::max(RemoteMeta().Get<int64_t>(keySessionStart), LocalMeta().Get<int64_t>(keySessionStart));
    LocalMeta().Set(keySessionId, NewGuid());
    LocalMeta().Set(keySessionStart, std::max(GameClock::UtcNowTicks(), before + 1), true);
  });
}

// A chest that is opened, or a match that ends, is saved several times within a moment. What is not up yet when the
// program ends goes up when it next loads.
Routine HybridSaveBackend::SyncAfterSaves() {
  co_await RealSeconds(collecting);
  if (_sessionBegun && _remoteMetaStatus == MetadataStatus::Loaded) {
    // What another device still saved until it noticed this session is older, also when its clock is ahead.
    bool theirs = false;
    WithMeta([&] { theirs = SessionOf(RemoteMeta()) < SessionOf(LocalMeta()); });
    if (theirs) PutAboveCloud();
  } else if (!_sessionBegun) {
    // This run began without the cloud, and another device plays there now. It would take these saves for old ones.
    bool newer = false;
    WithMeta([&] { newer = SessionOf(RemoteMeta()) > SessionOf(LocalMeta()); });
    if (newer) {
      Log("Not uploading: the player's game goes on in a newer session. The next launch compares both.");
      co_return;
    }
  }
  auto [localTimes, remoteTimes] = LastSaves();
  std::vector<std::string> names;
  for (const auto& [name, file] : SaveFileManager::TableOfContents) names.push_back(name);
  SyncFiles(localTimes, remoteTimes, names, false, {});
}

}  // namespace StandardModules::SaveSystem::Backends
