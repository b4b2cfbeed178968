#include "game/save/cloud/CloudFiles.h"
#include "game/save/cloud/HybridSaveBackend.h"

// Which files go up and down, and the transfers themselves.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

using Names = std::vector<std::string>;

constexpr const char* keyPurchases = "pendingPurchases";
constexpr int tries = 3;

Names Joined(Names names, const Names& more) {
  for (const std::string& name : more)
    if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
  return names;
}

SaveFile::TextLater TextOf(const std::string& name) {  // none when there is nothing to send
  SaveFile::TextLater text;
  SaveFileManager::OverrideAllowOps(name, [&] {
    const SaveFile& file = SaveFileManager::GetSaveFile(name);
    if (!file.CacheOnly && !file.Empty()) text = file.Copy();
  });
  return text;
}

void RememberMissed(const std::string& name, bool missed) {
  WithMeta([&] {
    Names names = LocalMeta().Get<Names>(keyMissed);
    if (std::erase(names, name) == size_t(missed)) return;
    if (missed) names.push_back(name);
    LocalMeta().Set(keyMissed, names);
  });
}

// Files that are about to be downloaded get the cloud's save times at once: this device's "meta" may be uploaded before
// they arrive, and other devices go by its times. Until they arrive they count as missed, also when the program is
// killed.
void Expect(const Names& files, const Times& remoteTimes) {
  WithMeta([&] {
    PlayHistory(LocalMeta()).Store(LocalMeta());  // one that is still to be told from the times of this device
    Times times = LocalMeta().Get<Times>(SaveFileManager::KeyLastSave);
    for (const std::string& name : files)
      if (const int64_t there = LookupOr(remoteTimes, name, 0)) times[name] = there;
    LocalMeta().Set(SaveFileManager::KeyLastSave, times);
  });
  for (const std::string& name : files) RememberMissed(name, true);
}

// The cloud's "meta" knows nothing of what only this device has: files, bought goods that are not handed out yet, and
// saves newer than the cloud's.
void OverwriteMeta(const std::string& text, bool forced) {
  SaveFile& meta = LocalMeta();
  const Names files = meta.Get<Names>(SaveFileManager::KeyToc), paid = meta.Get<Names>(keyPurchases),
              missed = meta.Get<Names>(keyMissed), bought = meta.Get<Names>(keySinceUpload);
  const Times times = meta.Get<Times>(SaveFileManager::KeyLastSave);
  const PlayHistory history(meta);
  meta.OverwriteWithJson(text);
  meta.Set(SaveFileManager::KeyToc, Joined(meta.Get<Names>(SaveFileManager::KeyToc), files));
  if (!paid.empty()) meta.Set(keyPurchases, Joined(meta.Get<Names>(keyPurchases), paid));
  meta.Set(keyMissed, missed);
  meta.Set(keySinceUpload, bought);
  meta.Set(keyOwner, AuthController::UserId());
  history.Store(meta);  // it is joined with the cloud's as soon as that game has come
  if (forced) return;
  Times newest = meta.Get<Times>(SaveFileManager::KeyLastSave);
  for (const auto& [name, time] : times) newest[name] = std::max(time, LookupOr(newest, name, 0));
  meta.Set(SaveFileManager::KeyLastSave, newest);
}

// Whether a game that belongs to no account yet meets another one in the cloud.
bool BegunWithoutAccount() {
  const auto saved = [](SaveFile& meta) {
    return LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  };
  const int64_t here = saved(LocalMeta()), there = saved(RemoteMeta());
  return here && there && here != there;
}

// The game of this device is now the cloud's, or goes on from it.
void JoinHistories() {
  PlayHistory history(LocalMeta());
  history.Add(PlayHistory(RemoteMeta()));
  history.Store(LocalMeta());
}

}  // namespace

// The game writes each value with its type, and no purse holds less than nothing.
bool cloud::IsSound(const std::string& name, const std::string& text) {
  constexpr std::string_view setAside = "_unread";  // see SaveFile
  const Json document = Json::parse(text, nullptr, false);
  if (!document.is_object()) return false;
  for (const auto& [key, entry] : document.items())
    if (!key.ends_with(setAside) && !(entry.is_object() && entry.contains("__type") && entry.contains("value")))
      return false;
  if (name != PlayHistory::PlayersFile) return true;
  return std::ranges::all_of(std::array{"coin", "diamond", "bronzeKey", "silverKey", "goldKey"},
                             [&](const char* purse) {
                               if (!document.contains(purse)) return true;
                               const Json& amount = document[purse]["value"];
                               return amount.is_number() && amount >= 0;
                             });
}

CloudGame cloud::CompareGames() {
  CloudGame game = CloudGame::Known;
  WithMeta([&] {
    const std::string owner = LocalMeta().Get<std::string>(keyOwner);
    if (!owner.empty() && owner != AuthController::UserId()) return;
    const bool known = RemoteMeta().IsSet(PlayHistory::Key);  // else an earlier version has written it
    const PlayHistory mine(LocalMeta()), theirs(RemoteMeta());
    if (owner.empty() && BegunWithoutAccount()) {
      game = known && !mine.Holds(theirs) && theirs.Holds(mine) ? CloudGame::Ahead : CloudGame::Apart;
    } else if (known && !mine.Holds(theirs)) {
      game = theirs.Holds(mine) ? CloudGame::Ahead : CloudGame::Apart;
    }
  });
  return game;
}

void cloud::PutAboveCloud() {
  WithMeta([] {
    if (!LocalMeta().Get<Names>(keyMissed).empty()) return;
    Times times = LocalMeta().Get<Times>(SaveFileManager::KeyLastSave);
    for (const auto& [name, there] : RemoteMeta().Get<Times>(SaveFileManager::KeyLastSave))
      if (int64_t* here = Lookup(times, name); here && *here < there) *here = there + 1;
    LocalMeta().Set(SaveFileManager::KeyLastSave, times);
    JoinHistories();
  });
}

void HybridSaveBackend::SyncFiles(const Times& localTimes, const Times& remoteTimes, const Names& names,
                                  bool isLoadSync, Action<> onSyncComplete) {
  if (_remoteMetaStatus == MetadataStatus::SignInConflict)
    return Log("Not syncing files as this session is not the most recently signed in.");
  if (_remoteMetaStatus != MetadataStatus::Loaded)
    return LogWarning("Not syncing files, Remote Metadata status is: {}.", NameOf(_remoteMetaStatus));
  if (!SaveFileManager::Available() || !SaveFileManager::Instance()->object->Active())
    return LogWarning("Not syncing files, app shutting down.");
  Db().GoOnline();

  const CloudGame game = CompareGames();
  if (game == CloudGame::Apart && !isLoadSync && !_sessionBegun)
    return Log("Not uploading: the player has to choose between two games on the next launch.");
  // All files belong to one game: what this device saved without playing does not go over what was played.
  bool forced = isLoadSync && game == CloudGame::Ahead, deferred = false;
  Names missed;
  WithMeta([&] {
    SaveFile &mine = LocalMeta(), &theirs = RemoteMeta();
    if (mine.IsSet(keyOverride) && theirs.IsSet(keyOverride))
      if (const int wanted = theirs.Get<int>(keyOverride); wanted != mine.Get<int>(keyOverride)) {
        mine.Set(keyOverride, wanted);
        forced = true;
      }
    // What another account left on this device must not replace this account's cloud save.
    if (const auto owner = mine.Get<std::string>(keyOwner); owner != AuthController::UserId()) {
      mine.Set(keyOwner, AuthController::UserId());
      if (!owner.empty()) mine.Set(keyPendingCheck, true);
      if (!owner.empty() && !remoteTimes.empty()) PlayHistory::Forget(mine);  // it was that of another game
    }
    if (mine.Get<bool>(keyPendingCheck)) {
      deferred = !remoteTimes.empty() && !isLoadSync;
      if (!deferred) {
        forced |= !remoteTimes.empty();
        mine.Delete(keyPendingCheck);
      }
    }
    missed = mine.Get<Names>(keyMissed);
  });
  if (deferred) return Log("Not uploading: a cloud save exists and will be restored on the next launch.");

  Names downloads, uploads;
  for (const std::string& name : names) {
    if (name == remoteMetaFile) continue;
    if (!LocalBackend::IsFileName(name)) {  // it may come from the cloud
      LogError("[HybridSaveBackend] no name for a file: {}", name);
      continue;
    }
    const bool isMissed = std::find(missed.begin(), missed.end(), name) != missed.end();
    const int64_t here = LookupOr(localTimes, name, 1), there = LookupOr(remoteTimes, name, 0);
    if (forced || here < there || (isMissed && isLoadSync))
      downloads.push_back(name);
    else if (there < here && !isMissed)
      uploads.push_back(name);
  }
  if (std::erase(downloads, SaveFileManager::MetaFile))
    Routines::Run(this, DownloadFile(SaveFileManager::MetaFile, forced));
  if (!downloads.empty()) Expect(downloads, remoteTimes);
  for (const std::string& name : downloads) Routines::Run(this, DownloadFile(name, forced));
  if (std::erase(uploads, SaveFileManager::MetaFile)) _metaText = TextOf(SaveFileManager::MetaFile);
  for (const std::string& name : uploads) Routines::Run(this, UploadFile(name, TextOf(name)));
  Routines::Run(this, WaitForSyncToComplete(std::move(onSyncComplete)));
}

// "meta" tells other devices how new the files are, so it goes up when all of them have arrived. It is the text of the
// moment in which the latest uploads began: a save since then may already have marked files that are still to come.
Routine HybridSaveBackend::WaitForSyncToComplete(Action<> onSyncComplete) {
  const auto over = [] { return !_filesUploading && !_filesDownloading; };
  while (!over()) co_await NextFrame();
  if (_notUploaded.empty()) co_await UploadFile(SaveFileManager::MetaFile, std::exchange(_metaText, nullptr));
  bool whole = _notUploaded.empty();
  WithMeta([&] { whole &= LocalMeta().Get<Names>(keyMissed).empty(); });
  if (whole) Log("All files synced successfully.");
  onSyncComplete();
}

Routine HybridSaveBackend::UploadFile(std::string name, SaveFile::TextLater text) {
  if (!text || SaveFileManager::Config.mode == SaveMode::ReadOnly) co_return;
  ++_filesUploading;
  const Finally uncount([] { --_filesUploading; });
  const int number = ++_uploads[name];
  if (name != SaveFileManager::MetaFile) _notUploaded.insert(name);
  const std::string node = GetReference(name);  // the player may sign out meanwhile
  using Sanitized = std::pair<std::vector<std::string>, std::string>;
  const Sanitized sanitized = co_await Task<Sanitized>::Run([text] { return RTDBUtils::SanitizeJson(text(), true); });
  for (const std::string& key : sanitized.first)
    LogWarning("Key {} was not suitable for RTDB! Replacing it with a sane, reversible value.", key);
  for (int i = 0; i < tries; ++i) {
    if (_uploads[name] != number) co_return;  // a newer copy is on its way
    const Task<> write = Db().WriteText(node, sanitized.second);
    co_await Until([write] { return write.Done(); });
    if (write.Succeeded()) {
      if (_uploads[name] == number) _notUploaded.erase(name);
      Log("Successfully uploaded {}", name);
      OnUploaded.Raise(name, sanitized.second);
      co_return;
    }
    LogError("Failed to upload {}: {}", name, write.Error());
    co_await RealSeconds(1);
  }
}

Routine HybridSaveBackend::DownloadFile(std::string name, bool forced) {
  ++_filesDownloading;
  const Finally uncount([] { --_filesDownloading; });
  const std::string node = GetReference(name);
  for (int i = 0; i < tries; ++i) {
    const Task<Json> read = Db().Read(node);
    co_await Until([read] { return read.Done(); });
    if (read.Succeeded()) {
      if (const std::string text = ExtractJson(read.Value()); !text.empty())
        SaveFileManager::OverrideAllowOps(name, [&] {
          SaveFile& file = SaveFileManager::GetSaveFile(name);
          if (!file.Empty() && !IsSound(name, text))
            return LogError("[HybridSaveBackend] the cloud's {} is no save: the one of this device stays", name);
          name == SaveFileManager::MetaFile ? OverwriteMeta(text, forced) : file.OverwriteWithJson(text);
          if (SaveFileManager::LoadedStatus() == LoadStatus::Loaded) file.UnpackSubfiles();
          if (name == PlayHistory::PlayersFile) JoinHistories();
        });
      RememberMissed(name, false);
      co_return;
    }
    LogError("Failed to download {}: {}", name, read.Error());
    co_await RealSeconds(1);
  }
  RememberMissed(name, true);
}

}  // namespace StandardModules::SaveSystem::Backends
