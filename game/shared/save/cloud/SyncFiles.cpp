#include "engine/platform/Device.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"

// Decides which game to continue, and transfers the files.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

using Names = std::vector<std::string>;
using Trouble = LocalBackend::Trouble;

constexpr int maxAttempts = 3;
constexpr double uploadInterval = 2;  // seconds
constexpr int64_t unknownTime = 1;    // ticks; used for files on this device whose last save is unknown

// The names of both lists, without duplicates
Names Joined(Names names, const Names& more) {
  for (const std::string& name : more)
    if (!Contains(names, name)) names.push_back(name);
  return names;
}

bool IsOnDevice(const std::string& name) {
  return SaveFileManager::HasSaveFile(name) && !SaveFileManager::GetSaveFile(name).Empty();
}

Times LastSaves(SaveFile& meta) {
  Times times;
  WithMeta([&] { times = meta.Get<Times>(SaveFileManager::KeyLastSave); });
  return times;
}

// Whether the cloud can replace what this device can't read. Any copy will do for a damaged file. One that just can't
// be opened now must not be replaced with an older copy.
bool CloudCanRepair(const LocalBackend::Troubles& troubles, SaveFile& cloudMeta) {
  const Times localTimes = LastSaves(LocalMeta()), remoteTimes = LastSaves(cloudMeta);
  return std::ranges::all_of(troubles, [&](const auto& entry) {
    const auto& [name, trouble] = entry;
    if (!LocalBackend::IsUnread(trouble)) return true;
    if (name == SaveFileManager::MetaFile) return false;  // without it, there are no times to compare
    const int64_t inCloud = LookupOr(remoteTimes, name, 0);
    return inCloud > 0 && (trouble == Trouble::Damaged || inCloud >= LookupOr(localTimes, name, 0));
  });
}

// The files to download: all of them if the cloud's game replaces the device's, or may do so because the player has to
// choose. Otherwise those that are missing or damaged here, and newer copies if it is the same game.
Names FilesToDownload(CloudGame game, const LocalBackend::Troubles& troubles, SaveFile& cloudMeta) {
  const Times localTimes = LastSaves(LocalMeta());
  const bool all = game == CloudGame::Ahead || game == CloudGame::Apart;
  Names names;
  for (const auto& [name, inCloud] : LastSaves(cloudMeta)) {
    if (name == remoteMetaFile) continue;
    if (!LocalBackend::IsFileName(name)) {  // names from the cloud can't be trusted
      LogError("[HybridSaveBackend] no name for a file: {}", name);
      continue;
    }
    const int64_t here = IsOnDevice(name) ? LookupOr(localTimes, name, unknownTime) : 0;
    const bool isNewer = here < inCloud && (game == CloudGame::Same || !here);
    const bool wasDamaged = here == inCloud && troubles.count(name);  // the file here was restored from an older save
    if (all || isNewer || wasDamaged) names.push_back(name);
  }
  return names;
}

// Takes over the cloud's "meta", but keeps what only this device knows: files, the play history, and purchases that
// haven't been delivered or uploaded. If you add a key of that kind, keep it here, too.
void OverwriteMeta(const std::string& text) {
  SaveFile& meta = LocalMeta();
  const Names files = meta.Get<Names>(SaveFileManager::KeyToc), pendingPurchases = meta.Get<Names>(keyPurchases),
              sinceUpload = meta.Get<Names>(keySinceUpload);
  const PlayHistory history(meta);
  meta.OverwriteWithJson(text);
  meta.Set(SaveFileManager::KeyToc, Joined(meta.Get<Names>(SaveFileManager::KeyToc), files));
  if (!pendingPurchases.empty()) meta.Set(keyPurchases, Joined(meta.Get<Names>(keyPurchases), pendingPurchases));
  meta.Set(keySinceUpload, sinceUpload);
  history.Store(meta);
}

// Whether the cloud's copy may replace the device's. If there is none here, any copy may.
bool CanReplace(const std::string& name, const std::string& text) {
  if (IsValidSave(name, text) || SaveFileManager::GetSaveFile(name).Empty()) return true;
  LogError("[HybridSaveBackend] the cloud's {} is no save: the one of this device stays", name);
  return false;
}

// If "meta" is missing, it is unknown what was played on this device. So all of it counts as progress that the cloud
// lacks.
void BeginHistory() {
  if (!IsOnDevice(PlayHistory::PlayersFile)) return;
  WithMeta([] {
    PlayHistory history(LocalMeta());
    history.Played(GameClock::UtcNowTicks());
    history.Store(LocalMeta());
  });
}

// Whether the device's game doesn't belong to an account yet, while the account has a different game in the cloud.
bool StartedWithoutAccount(SaveFile& cloudMeta) {
  const auto saved = [](SaveFile& meta) {
    return LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  };
  const int64_t here = saved(LocalMeta()), inCloud = saved(cloudMeta);
  return LocalMeta().Get<std::string>(keyOwner).empty() && here && inCloud && here != inCloud;
}

// Whether the device's game has disappeared from the cloud. Another device may have deleted the account.
bool IsGone(SaveFile& cloudMeta) {
  bool gone = false;
  WithMeta([&] { gone = cloudMeta.Empty() && LocalMeta().Get<std::string>(keyOwner) == AuthController::UserId(); });
  return gone;
}

// Like CompareGames(), but the cloud's game also replaces one whose main file is lost.
CloudGame CompareOrRestore(SaveFile& cloudMeta, const LocalBackend::Troubles& troubles) {
  const bool isLost = troubles.count(PlayHistory::PlayersFile) && !IsOnDevice(PlayHistory::PlayersFile);
  return isLost && LastSaves(cloudMeta).count(PlayHistory::PlayersFile) ? CloudGame::Ahead : CompareGames(cloudMeta);
}

// Whether the player has started a session on another device after the one that is being uploaded.
bool IsSessionOutdated(const std::string& ownMeta, const std::string& inCloud) {
  const auto session = [](const std::string& text) {
    SaveFile meta(SaveFileManager::MetaFile, /*cacheOnly*/ true);
    meta.Load(text);
    return SessionOf(meta);
  };
  return session(inCloud) > session(ownMeta);
}

// Transfers purchases made with real money to the current account, whoever the device's game belonged to. Each order
// begins with the player's id and a space, see OrdersSinceUpload.cpp.
void TransferOrders() {
  const std::string owner = LocalMeta().Get<std::string>(keyOwner), user = AuthController::UserId();
  if (owner == user) return;
  Names orders = LocalMeta().Get<Names>(keySinceUpload);
  for (std::string& order : orders)
    if (owner.empty() || order.starts_with(owner + " ")) order.replace(0, order.find(' '), user);
  LocalMeta().Set(keySinceUpload, orders);
}

// For a run that started without the cloud, returns why it can't decide yet which game continues. Empty if the device's
// can, because it includes the cloud's and no other device has started a session.
std::string ReasonToDecideLater(SaveFile& cloudMeta) {
  if (IsGone(cloudMeta)) return "Not uploading: the cloud save is gone. The next launch finds out why.";
  const CloudGame game = CompareGames(cloudMeta);
  if (game == CloudGame::Ahead) return "Not uploading: a cloud save exists and will be restored on the next launch.";
  if (game == CloudGame::Apart) return "Not uploading: the player has to choose between two games on the next launch.";
  bool newer = false;
  WithMeta([&] { newer = SessionOf(cloudMeta) > SessionOf(LocalMeta()); });
  if (game == CloudGame::Same) newer |= HasNewer(cloudMeta);
  return newer ? "Not uploading: the player's game goes on in a newer session. The next launch compares both." : "";
}

// Files in the format of the cloud database.
struct CloudTexts {
  Names markedKeys;
  std::map<std::string, std::string> texts;
};
CloudTexts ToCloudFormat(const std::map<std::string, SaveFile::TextLater>& files) {
  CloudTexts all;
  for (const auto& [name, text] : files) {
    auto [keys, marked] = RTDBUtils::SanitizeJson(text(), /*replaceKeys*/ true);
    std::ranges::move(keys, std::back_inserter(all.markedKeys));
    all.texts[name] = std::move(marked);
  }
  return all;
}

}  // namespace

// Checks that each value has a type, as the game always writes it, and that no currency is negative. If you add a
// currency to PlayerData.h, add it here, too.
bool cloud::IsValidSave(const std::string& name, const std::string& text) {
  const Json document = Json::parse(text, nullptr, false);
  if (!document.is_object()) return false;
  for (const auto& [key, entry] : document.items())
    if (!key.ends_with(SaveFile::unreadSuffix) &&
        !(entry.is_object() && entry.contains("__type") && entry.contains("value")))
      return false;
  if (name != PlayHistory::PlayersFile) return true;
  return std::ranges::all_of(std::array{"coin", "diamond", "bronzeKey", "silverKey", "goldKey"},
                             [&](const char* currency) {
                               if (!document.contains(currency)) return true;
                               const Json& amount = document[currency]["value"];
                               return amount.is_number() && amount >= 0;
                             });
}

bool cloud::BelongsToOtherAccount() {
  const std::string owner = LocalMeta().Get<std::string>(keyOwner);
  return !owner.empty() && owner != AuthController::UserId();
}

bool cloud::HasNewer(SaveFile& cloudMeta) {
  const Times localTimes = LastSaves(LocalMeta());
  return std::ranges::any_of(LastSaves(cloudMeta), [&](const auto& save) {
    return save.first != remoteMetaFile && LookupOr(localTimes, save.first, unknownTime) < save.second;
  });
}

bool cloud::IsReplacedBySupport(SaveFile& cloudMeta) {
  SaveFile& localMeta = LocalMeta();
  return localMeta.IsSet(keyOverride) && cloudMeta.IsSet(keyOverride) &&
         localMeta.Get<int>(keyOverride) != cloudMeta.Get<int>(keyOverride);
}

CloudGame cloud::CompareGames(SaveFile& cloudMeta) {
  CloudGame game = CloudGame::Same;
  WithMeta([&] {
    SaveFile& localMeta = LocalMeta();
    if (cloudMeta.Get<Times>(SaveFileManager::KeyLastSave).empty()) return;  // there is none
    if (BelongsToOtherAccount() || IsReplacedBySupport(cloudMeta)) {
      game = CloudGame::Ahead;
      return;
    }
    const PlayHistory here(localMeta), inCloud(cloudMeta);
    const bool includesCloud = here.Includes(inCloud), includedInCloud = inCloud.Includes(here);
    if (cloudMeta.IsSet(PlayHistory::Key)) {
      if (!includesCloud)
        game = includedInCloud ? CloudGame::Ahead : CloudGame::Apart;
      else if (!includedInCloud)
        game = CloudGame::Behind;
    }
    // The histories don't help here: both games may come from this device, whose clock may have been wrong before.
    if (StartedWithoutAccount(cloudMeta)) game = CloudGame::Apart;
    if (localMeta.Get<bool>(keyPendingCheck) && game != CloudGame::Apart) game = CloudGame::Ahead;
  });
  return game;
}

// Makes all files belong to the same game. If a necessary download fails, nothing is taken from the cloud: this run
// continues without it, and the decision is made later.
Routine HybridSaveBackend::SyncFiles() {
  if (IsGone(RemoteMeta())) {
    const Task<bool> exists = Accounts::Exists();
    co_await Until([this, exists] { return exists.Done() || !ShouldWaitForCloud(); });
    if (!exists.Succeeded() || !exists.Value()) co_return;
  }
  if (_localBackend.MetaIsMissing()) BeginHistory();

  const auto& troubles = _localBackend.troubles;
  SaveFile cloudMeta(SaveFileManager::MetaFile, /*cacheOnly*/ true);  // the listener keeps changing RemoteMeta()
  cloudMeta.Load(RemoteMeta().Text());
  Downloads texts;
  if (!FilesToDownload(CompareOrRestore(cloudMeta, troubles), troubles, cloudMeta).empty()) {
    co_await DownloadFiles(&texts);
    if (!texts.count(SaveFileManager::MetaFile)) co_return;
    cloudMeta.Load(texts[SaveFileManager::MetaFile]);
  }
  if (!CloudCanRepair(troubles, cloudMeta)) co_return;

  CloudGame game = CompareOrRestore(cloudMeta, troubles);
  const bool playerAsked = game == CloudGame::Apart;
  if (playerAsked) co_await ChooseGame(&game, &cloudMeta, texts[PlayHistory::PlayersFile]);
  // The player may have signed out in the meantime.
  if (game == CloudGame::Apart || _remoteMetaStatus != MetadataStatus::Loaded) co_return;
  // They may also have played on with the other device. Then they are asked again.
  if (playerAsked && !PlayHistory(cloudMeta).Includes(PlayHistory(RemoteMeta()))) co_return co_await SyncFiles();
  // If the cloud's game can't be read, its history must not be merged. Otherwise another device that still has that
  // game would take it for an earlier copy of this one.
  if (!texts.empty() && !IsValidSave(PlayHistory::PlayersFile, texts[PlayHistory::PlayersFile]))
    PlayHistory::Forget(cloudMeta);

  Downloads wanted;
  for (const std::string& name : FilesToDownload(game, troubles, cloudMeta)) wanted[name] = texts[name];
  TakeOver(cloudMeta, std::move(wanted));
  WithMeta([&] {  // if a file can't be read and the cloud has no copy, CheckMetaFiles() lets the load fail
    for (const auto& [name, trouble] : troubles)
      if (LocalBackend::IsUnread(trouble) && SaveFileManager::GetSaveFile(name).Empty()) _decided = false;
  });
}

// Applies the cloud's files. From then on the device's game is the current one, and the cloud only gets copies of it.
void HybridSaveBackend::TakeOver(SaveFile& cloudMeta, Downloads texts) {
  const Times remoteTimes = LastSaves(cloudMeta);
  Times times = LastSaves(LocalMeta());
  WithMeta([&] {
    SaveFile& localMeta = LocalMeta();
    TransferOrders();
    if (BelongsToOtherAccount() && !remoteTimes.empty()) PlayHistory::Forget(localMeta);
    PlayHistory history(localMeta);  // read before the times change, because older saves have no other history
    history.Add(PlayHistory(cloudMeta));
    const std::string* playerSave = Lookup(texts, PlayHistory::PlayersFile);
    if (playerSave && !CanReplace(PlayHistory::PlayersFile, *playerSave)) texts.clear();  // ignores a damaged game
    for (const auto& [name, text] : texts)
      SaveFileManager::OverrideAllowOps(name, [&] {
        if (text.empty() || !CanReplace(name, text)) return;
        if (name == SaveFileManager::MetaFile)
          OverwriteMeta(text);
        else
          SaveFileManager::GetSaveFile(name).OverwriteWithJson(text);
        times[name] = LookupOr(remoteTimes, name, 0);
      });
    // Other devices only download files that have a time.
    for (const auto& [name, file] : SaveFileManager::TableOfContents)
      if (!file->CacheOnly && !file->Empty()) times.try_emplace(name, GameClock::UtcNowTicks());
    localMeta.Set(SaveFileManager::KeyLastSave, times);
    history.Store(localMeta);
    localMeta.Set(keyOwner, AuthController::UserId());
    localMeta.Delete(keyPendingCheck);
    if (cloudMeta.IsSet(keyOverride)) localMeta.Set(keyOverride, cloudMeta.Get<int>(keyOverride));
  });
  QueueAllFiles();
  _decided = true;
}

// Queues everything for upload, so that the cloud gets a single game, whatever another device was still uploading.
void HybridSaveBackend::QueueAllFiles() {
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (!file->CacheOnly && !file->Empty()) _toUpload[name] = file->Copy();
}

// Empty if uploads are allowed.
std::string HybridSaveBackend::ReasonNotToUpload() const {
  if (SaveFileManager::Config.mode == SaveMode::ReadOnly) return "Not syncing files: the cloud may only be read.";
  if (_remoteMetaStatus == MetadataStatus::SignInConflict || _listenedUser != AuthController::UserId())
    return "Not syncing files as this session is not the most recently signed in.";
  if (_remoteMetaStatus != MetadataStatus::Loaded)
    return fmt::format("Not syncing files, Remote Metadata status is: {}.", NameOf(_remoteMetaStatus));
  if (SaveFileManager::IsSuspended()) return "Not syncing files while saving is suspended.";
  if (_decided) return "";
  if (!SaveFileManager::Available()) return "Not syncing files, app shutting down.";
  return ReasonToDecideLater(RemoteMeta());
}

// Call this before each upload. Returns ReasonNotToUpload(). If there is none, a run that started without the cloud
// decides to continue the device's game.
std::string HybridSaveBackend::PrepareUpload() {
  std::string reason = ReasonNotToUpload();
  if (reason.empty() && !_decided) TakeOver(RemoteMeta(), {});
  return reason;
}

SaveBackend::UploadState HybridSaveBackend::UploadNow() {
  if (!Device::IsOnline() || !PrepareUpload().empty()) return UploadState::None;
  if (_toUpload.empty() && !_uploading) return UploadState::Complete;
  _nextUploadAt = 0;
  if (!_uploading) _uploading = Routines::Run(this, UploadChanges());
  return UploadState::UnderWay;
}

// Waits between uploads, because opening a chest or finishing a match saves several times in a row. Whatever fails is
// uploaded with a later save, or after the next start.
Routine HybridSaveBackend::UploadChanges() {
  bool complete = true;
  while (complete && !_toUpload.empty()) {
    co_await Until([this] { return Time::RealNow() >= _nextUploadAt; });
    if (const std::string why = PrepareUpload(); !why.empty()) {
      Log("{}", why);
      co_return;
    }
    Db().GoOnline();
    const auto files = std::make_shared<Uploads>(std::exchange(_toUpload, {}));
    // What fails stays in the queue, unless there is a newer version.
    const Finally keep([this, files] { _toUpload.merge(*files); });
    co_await UploadFiles(files);
    complete = files->empty();
    if (complete) Log("All files synced successfully.");
    _nextUploadAt = Time::RealNow() + uploadInterval;
  }
}

double HybridSaveBackend::SystemTimeOffset() { return DateTime::UtcNow().UnixSeconds() - Time::RealNow(); }

// Whether the player may have played elsewhere since the last check: the game was minimised, or the machine slept,
// which stops the program's clock but not the system time.
bool HybridSaveBackend::WasAway() {
  const double previousOffset = std::exchange(_systemTimeOffset, SystemTimeOffset());
  if (std::abs(_systemTimeOffset - previousOffset) > 1) _wasAway = true;
  return _wasAway;
}

// Checks whether the player has continued on another device. If that can't be found out, it has to be checked again.
Routine HybridSaveBackend::CheckSession(std::string node, std::shared_ptr<Uploads> files, bool* outdated) {
  _wasAway = false;  // may be set again before the answer arrives
  const Task<Json> inCloud = Db().Read(node + "/" + SaveFileManager::MetaFile);
  co_await Until([inCloud] { return inCloud.Done(); });
  const SaveFile::TextLater* meta = Lookup(*files, SaveFileManager::MetaFile);
  *outdated = meta && inCloud.Succeeded() && IsSessionOutdated((*meta)(), ExtractJson(inCloud.Value()));
  if (*outdated) Log("Not uploading: the player's game goes on in a newer session.");
  if (inCloud.Succeeded() && inCloud.Value().is_null()) {  // a new account, or one that another device has deleted
    const Task<bool> exists = Accounts::Exists();
    co_await Until([exists] { return exists.Done(); });
    _wasAway |= !exists.Succeeded();
    *outdated = exists.Succeeded() && !exists.Value();
    if (*outdated) Log("Not uploading: the account no longer exists.");
  }
  _wasAway |= *outdated || !inCloud.Succeeded();
}

// Uploads all files atomically, so that no other device finds a reward without the mark that it was claimed, or the
// times of files that are still missing.
Routine HybridSaveBackend::UploadFiles(std::shared_ptr<Uploads> files) {
  const std::string node = RootRef();
  const CloudTexts converted = co_await Task<CloudTexts>::Run([files = *files] { return ToCloudFormat(files); });
  for (const std::string& key : converted.markedKeys)
    LogWarning("Key {} was not suitable for RTDB! Replacing it with a sane, reversible value.", key);
  for (int i = 0; i < maxAttempts && PrepareUpload().empty(); ++i) {
    if (WasAway()) {
      bool outdated = false;
      co_await CheckSession(node, files, &outdated);
      if (outdated || !PrepareUpload().empty()) co_return;
      if (WasAway()) {  // the check has failed, or the player was away again
        co_await RealSeconds(1);
        continue;
      }
    }
    const Task<> write = Db().WriteTogether(node, converted.texts);
    co_await Until([write] { return write.Done(); });
    if (write.Succeeded()) {
      for (const auto& [name, text] : *files) Log("Successfully uploaded {}", name);
      files->clear();
      co_return;
    }
    for (const auto& [name, text] : *files) LogError("Failed to upload {}: {}", name, write.Error());
    co_await RealSeconds(1);
  }
}

// Downloads all that the player has in the cloud, in one read, so that the files match. After errors, `texts` is empty.
Routine HybridSaveBackend::DownloadFiles(Downloads* texts) {
  const std::string node = RootRef();
  _loadStartTime = Time::RealNow();
  for (int i = 0; i < maxAttempts && ShouldWaitForCloud(); ++i) {
    const Task<Json> read = Db().Read(node);
    co_await Until([this, read] { return read.Done() || !ShouldWaitForCloud(); });
    if (read.Succeeded()) {
      for (const auto& [name, file] : read.Value().items()) (*texts)[name] = ExtractJson(file);
      co_return;
    }
    LogError("Failed to download the saved game: {}", read.Done() ? read.Error() : "no answer");
    co_await RealSeconds(1);
  }
}

}  // namespace StandardModules::SaveSystem::Backends
