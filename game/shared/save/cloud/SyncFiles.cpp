#include "engine/platform/Device.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"

// Whose game goes on, and the transfers.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

using Names = std::vector<std::string>;
using Trouble = LocalBackend::Trouble;

constexpr const char* keyPurchases = "pendingPurchases";
constexpr int tries = 3;
constexpr double collecting = 2;  // seconds from one upload to the next

Names Joined(Names names, const Names& more) {
  for (const std::string& name : more)
    if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
  return names;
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

// Any copy will do for a damaged file. A file that merely cannot be opened now must not be replaced by an older copy.
bool CloudCanReplace(const std::string& name, Trouble trouble, const Times& localTimes, const Times& remoteTimes) {
  if (name == SaveFileManager::MetaFile) return false;
  const int64_t there = LookupOr(remoteTimes, name, 0);
  return there > 0 && (trouble == Trouble::Damaged || there >= LookupOr(localTimes, name, 0));
}

// The cloud's "meta" knows nothing of what only this device has: files, and bought goods that are not handed out yet.
void OverwriteMeta(const std::string& text) {
  SaveFile& meta = LocalMeta();
  const Names files = meta.Get<Names>(SaveFileManager::KeyToc), paid = meta.Get<Names>(keyPurchases),
              bought = meta.Get<Names>(keySinceUpload);
  const PlayHistory history(meta);
  meta.OverwriteWithJson(text);
  meta.Set(SaveFileManager::KeyToc, Joined(meta.Get<Names>(SaveFileManager::KeyToc), files));
  if (!paid.empty()) meta.Set(keyPurchases, Joined(meta.Get<Names>(keyPurchases), paid));
  meta.Set(keySinceUpload, bought);
  history.Store(meta);
}

// Where this device has nothing, anything is better.
bool Replaces(const std::string& name, const std::string& text) {
  if (text.empty()) return false;
  if (IsSound(name, text) || SaveFileManager::GetSaveFile(name).Empty()) return true;
  LogError("[HybridSaveBackend] the cloud's {} is no save: the one of this device stays", name);
  return false;
}

// Whether a game that belongs to no account yet meets another one in the cloud.
bool BegunWithoutAccount() {
  const auto saved = [](SaveFile& meta) {
    return LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  };
  const int64_t here = saved(LocalMeta()), there = saved(RemoteMeta());
  return LocalMeta().Get<std::string>(keyOwner).empty() && here && there && here != there;
}

// The game here was played by somebody else.
bool IsOfAnother() {
  const std::string owner = LocalMeta().Get<std::string>(keyOwner);
  return !owner.empty() && owner != AuthController::UserId();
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

bool cloud::IsReplaced() {
  SaveFile &mine = LocalMeta(), &theirs = RemoteMeta();
  return mine.IsSet(keyOverride) && theirs.IsSet(keyOverride) &&
         mine.Get<int>(keyOverride) != theirs.Get<int>(keyOverride);
}

CloudGame cloud::CompareGames() {
  CloudGame game = CloudGame::Same;
  WithMeta([&] {
    SaveFile &mine = LocalMeta(), &theirs = RemoteMeta();
    if (theirs.Get<Times>(SaveFileManager::KeyLastSave).empty()) return;  // there is none
    if (IsOfAnother() || IsReplaced()) return void(game = CloudGame::Ahead);
    const PlayHistory here(mine), there(theirs);
    const bool known = here.Holds(there), isKnown = there.Holds(here);
    if (theirs.IsSet(PlayHistory::Key)) {
      if (!known) game = isKnown ? CloudGame::Ahead : CloudGame::Apart;
      if (known && !isKnown) game = CloudGame::Behind;
    }
    if (BegunWithoutAccount() && game != CloudGame::Ahead) game = CloudGame::Apart;
    if (mine.Get<bool>(keyPendingCheck) && game != CloudGame::Apart) game = CloudGame::Ahead;
  });
  return game;
}

// All files become those of one game. What is needed from the cloud comes as a whole or not at all: then the run goes
// on as one without the cloud, and the next launch decides.
Routine HybridSaveBackend::SyncFiles(CloudGame game) {
  auto [localTimes, remoteTimes] = LastSaves();
  const auto& troubles = _localBackend.troubles;
  for (const auto& [name, trouble] : troubles) {
    if (trouble == Trouble::Restored) --localTimes[name];  // the cloud may have what was damaged
    if (trouble == Trouble::Missing) localTimes.erase(name);
    if (!LocalBackend::IsUnread(trouble)) continue;
    if (!CloudCanReplace(name, trouble, localTimes, remoteTimes)) co_return;
    localTimes.erase(name);
  }
  const auto texts = std::make_shared<Fetched>();
  size_t wanted = 0;
  for (const auto& [name, there] : remoteTimes) {
    if (name == remoteMetaFile) continue;
    if (!LocalBackend::IsFileName(name)) {  // it comes from outside
      LogError("[HybridSaveBackend] no name for a file: {}", name);
      continue;
    }
    const bool isNewer = LookupOr(localTimes, name, 1) < there;
    const bool isOurs = game == CloudGame::Behind && localTimes.count(name) && !troubles.count(name);
    if (game != CloudGame::Ahead && (isOurs || !isNewer)) continue;
    ++wanted;
    Routines::Run(this, DownloadFile(name, texts));
  }
  co_await WaitForSyncToComplete();
  if (texts->size() < wanted || _remoteMetaStatus != MetadataStatus::Loaded) co_return;
  TakeOver(*texts);
  WithMeta([&] {
    for (const auto& [name, trouble] : troubles)
      if (LocalBackend::IsUnread(trouble) && SaveFileManager::GetSaveFile(name).Empty()) _decided = false;
  });
}

// From here on the game of this device is the player's, and the cloud's copy follows it.
void HybridSaveBackend::TakeOver(Fetched texts) {
  const auto [localTimes, remoteTimes] = LastSaves();
  Times times = localTimes;
  WithMeta([&] {
    SaveFile &mine = LocalMeta(), &theirs = RemoteMeta();
    if (IsOfAnother() && !remoteTimes.empty()) PlayHistory::Forget(mine);
    PlayHistory history(mine);  // before the times change, from which an older save tells it
    history.Add(PlayHistory(theirs));
    const std::string players = LookupOr(texts, PlayHistory::PlayersFile, "");
    if (!players.empty() && !Replaces(PlayHistory::PlayersFile, players)) texts.clear();  // nothing of such a game
    for (const auto& [name, text] : texts)
      SaveFileManager::OverrideAllowOps(name, [&] {
        if (!Replaces(name, text)) return;
        name == SaveFileManager::MetaFile ? OverwriteMeta(text)
                                          : SaveFileManager::GetSaveFile(name).OverwriteWithJson(text);
        times[name] = LookupOr(remoteTimes, name, 0);
      });
    mine.Set(SaveFileManager::KeyLastSave, times);
    history.Store(mine);
    mine.Set(keyOwner, AuthController::UserId());
    mine.Delete(keyPendingCheck);
    if (theirs.IsSet(keyOverride)) mine.Set(keyOverride, theirs.Get<int>(keyOverride));
  });
  CollectChanged(remoteTimes);
  _decided = true;
}

void HybridSaveBackend::CollectChanged(const Times& remoteTimes) {
  const Times localTimes = LastSaves().first;
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (!file->CacheOnly && !file->Empty() && LookupOr(localTimes, name, 1) != LookupOr(remoteTimes, name, 0))
      _unsent[name] = file->Copy();
}

// Empty when all that is saved may go up. A run that began without the cloud is decided when the cloud is there, if
// this device knows its game and nobody else has begun a session.
std::string HybridSaveBackend::WhyNotSent() {
  if (SaveFileManager::Config.mode == SaveMode::ReadOnly) return "Not syncing files: the cloud may only be read.";
  if (_remoteMetaStatus == MetadataStatus::SignInConflict)
    return "Not syncing files as this session is not the most recently signed in.";
  if (_remoteMetaStatus != MetadataStatus::Loaded)
    return fmt::format("Not syncing files, Remote Metadata status is: {}.", NameOf(_remoteMetaStatus));
  if (_decided) return "";
  if (!SaveFileManager::Available()) return "Not syncing files, app shutting down.";

  const CloudGame game = CompareGames();
  if (game == CloudGame::Ahead) return "Not uploading: a cloud save exists and will be restored on the next launch.";
  if (game == CloudGame::Apart) return "Not uploading: the player has to choose between two games on the next launch.";
  const auto [localTimes, remoteTimes] = LastSaves();
  bool newer = false;
  WithMeta([&] { newer = SessionOf(RemoteMeta()) > SessionOf(LocalMeta()); });
  if (game == CloudGame::Same)
    for (const auto& [name, there] : remoteTimes) newer |= LookupOr(localTimes, name, 1) < there;
  if (newer) return "Not uploading: the player's game goes on in a newer session. The next launch compares both.";
  TakeOver({});
  return "";
}

SaveBackend::Copies HybridSaveBackend::SendNow() {
  if (!Device::Reachable() || !WhyNotSent().empty()) return Copies::None;
  if (_unsent.empty() && !_sending) return Copies::Complete;
  _sendAt = 0;
  if (!_sending) _sending = Routines::Run(this, SyncAfterSaves());
  return Copies::UnderWay;
}

// A chest that is opened, or a match that ends, is saved several times within a moment. What fails goes up with a later
// save, or when the program next loads.
Routine HybridSaveBackend::SyncAfterSaves() {
  for (bool whole = true; whole && !_unsent.empty();) {
    co_await Until([this] { return Time::RealNow() >= _sendAt; });
    if (const std::string why = WhyNotSent(); !why.empty()) {
      Log("{}", why);
      co_return;
    }
    Db().GoOnline();
    const auto files = std::make_shared<Texts>(std::exchange(_unsent, {}));
    const Finally keep([this, files] { _unsent.merge(*files); });  // what has not arrived, unless it was saved again
    for (const auto& [name, text] : *files)
      if (name != SaveFileManager::MetaFile) Routines::Run(this, UploadFile(name, files));
    co_await WaitForSyncToComplete();
    // "meta" tells other devices what the files are, so it goes up when all of them have arrived.
    const bool isLast = files->size() == 1 && files->count(SaveFileManager::MetaFile);
    if (isLast) co_await UploadFile(SaveFileManager::MetaFile, files);
    whole = files->empty();
    if (whole) Log("All files synced successfully.");
    _sendAt = Time::RealNow() + collecting;
  }
}

Routine HybridSaveBackend::WaitForSyncToComplete() {
  while (_filesUploading || _filesDownloading) co_await NextFrame();
}

Routine HybridSaveBackend::UploadFile(std::string name, std::shared_ptr<Texts> files) {
  ++_filesUploading;
  const Finally uncount([] { --_filesUploading; });
  const std::string node = GetReference(name);  // the player may sign out meanwhile
  using Sanitized = std::pair<std::vector<std::string>, std::string>;
  const Sanitized sanitized =
      co_await Task<Sanitized>::Run([text = files->at(name)] { return RTDBUtils::SanitizeJson(text(), true); });
  for (const std::string& key : sanitized.first)
    LogWarning("Key {} was not suitable for RTDB! Replacing it with a sane, reversible value.", key);
  for (int i = 0; i < tries; ++i) {
    const Task<> write = Db().WriteText(node, sanitized.second);
    co_await Until([write] { return write.Done(); });
    if (write.Succeeded()) {
      files->erase(name);
      Log("Successfully uploaded {}", name);
      OnUploaded.Raise(name, sanitized.second);
      co_return;
    }
    LogError("Failed to upload {}: {}", name, write.Error());
    co_await RealSeconds(1);
  }
}

Routine HybridSaveBackend::DownloadFile(std::string name, std::shared_ptr<Fetched> texts) {
  ++_filesDownloading;
  const Finally uncount([] { --_filesDownloading; });
  const std::string node = GetReference(name);
  for (int i = 0; i < tries; ++i) {
    const Task<Json> read = Db().Read(node);
    co_await Until([read] { return read.Done(); });
    if (read.Succeeded()) {
      (*texts)[name] = ExtractJson(read.Value());
      co_return;
    }
    LogError("Failed to download {}: {}", name, read.Error());
    co_await RealSeconds(1);
  }
}

}  // namespace StandardModules::SaveSystem::Backends
