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

Names Joined(Names names, const Names& more) {
  for (const std::string& name : more)
    if (!Contains(names, name)) names.push_back(name);
  return names;
}

bool IsHere(const std::string& name) {
  return SaveFileManager::HasSaveFile(name) && !SaveFileManager::GetSaveFile(name).Empty();
}

Times LastSaves(SaveFile& meta) {
  Times times;
  WithMeta([&] { times = meta.Get<Times>(SaveFileManager::KeyLastSave); });
  return times;
}

// Whether the cloud can replace what this device can't read. Any copy will do for a damaged file. One that just can't
// be opened now must not be replaced with an older copy.
bool CloudCanReplace(const LocalBackend::Troubles& troubles, const Times& localTimes, const Times& remoteTimes) {
  return std::ranges::all_of(troubles, [&](const auto& entry) {
    const auto& [name, trouble] = entry;
    if (!LocalBackend::IsUnread(trouble)) return true;
    const int64_t there = name == SaveFileManager::MetaFile ? 0 : LookupOr(remoteTimes, name, 0);
    return there > 0 && (trouble == Trouble::Damaged || there >= LookupOr(localTimes, name, 0));
  });
}

// The files to download: all of them if the cloud's game replaces the device's. Otherwise those that are missing or
// damaged here, and newer copies if it is the same game.
Names FilesToDownload(CloudGame game, const LocalBackend::Troubles& troubles, const Times& localTimes,
                      const Times& remoteTimes) {
  Names names;
  for (const auto& [name, there] : remoteTimes) {
    if (name == remoteMetaFile) continue;
    if (!LocalBackend::IsFileName(name)) {  // names from the cloud can't be trusted
      LogError("[HybridSaveBackend] no name for a file: {}", name);
      continue;
    }
    const int64_t here = IsHere(name) ? LookupOr(localTimes, name, unknownTime) : 0;
    const bool isNewer = here < there && (game == CloudGame::Same || !here);
    const bool wasDamaged = here == there && troubles.count(name);  // the file here was restored from an older save
    if (game == CloudGame::Ahead || isNewer || wasDamaged) names.push_back(name);
  }
  return names;
}

// Takes over the cloud's "meta", but keeps what only this device knows: files, the play history, and purchases that
// haven't been delivered or uploaded. If you add a key of that kind, keep it here, too.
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

// Whether the cloud's copy may replace the device's. If there is none here, any copy may.
bool CanReplace(const std::string& name, const std::string& text) {
  if (IsValidSave(name, text) || SaveFileManager::GetSaveFile(name).Empty()) return true;
  LogError("[HybridSaveBackend] the cloud's {} is no save: the one of this device stays", name);
  return false;
}

// Without "meta" it is unknown what was played here. Counts it as progress that the cloud lacks.
void BeginHistory() {
  if (!IsHere(PlayHistory::PlayersFile)) return;
  WithMeta([] {
    PlayHistory history(LocalMeta());
    history.Played(GameClock::UtcNowTicks());
    history.Store(LocalMeta());
  });
}

// Whether the device's game belongs to no account yet, and the cloud has another one.
bool StartedWithoutAccount(SaveFile& theirs) {
  const auto saved = [](SaveFile& meta) {
    return LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  };
  const int64_t here = saved(LocalMeta()), there = saved(theirs);
  return LocalMeta().Get<std::string>(keyOwner).empty() && here && there && here != there;
}

// Whether the device's game has disappeared from the cloud. Another device may have deleted the account.
bool IsGone(SaveFile& theirs) {
  bool gone = false;
  WithMeta([&] { gone = theirs.Empty() && LocalMeta().Get<std::string>(keyOwner) == AuthController::UserId(); });
  return gone;
}

// Whether the player has started a session on another device after the one whose "meta" is uploaded.
bool IsSessionOutdated(const std::string& ours, const std::string& there) {
  const auto session = [](const std::string& text) {
    SaveFile meta(SaveFileManager::MetaFile, true);
    meta.Load(text);
    return SessionOf(meta);
  };
  return session(there) > session(ours);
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

// Why a run that started without the cloud can't decide yet which game continues. Empty if the device's can: it
// includes the cloud's, and no other device has started a session.
std::string ReasonToDecideLater(SaveFile& theirs) {
  if (IsGone(theirs)) return "Not uploading: the cloud save is gone. The next launch finds out why.";
  const CloudGame game = CompareGames(theirs);
  if (game == CloudGame::Ahead) return "Not uploading: a cloud save exists and will be restored on the next launch.";
  if (game == CloudGame::Apart) return "Not uploading: the player has to choose between two games on the next launch.";
  bool newer = false;
  WithMeta([&] { newer = SessionOf(theirs) > SessionOf(LocalMeta()); });
  if (game == CloudGame::Same) newer |= HasNewer(theirs);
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
    auto [keys, marked] = RTDBUtils::SanitizeJson(text(), true);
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

bool cloud::HasNewer(SaveFile& theirs) {
  const Times localTimes = LastSaves(LocalMeta());
  return std::ranges::any_of(LastSaves(theirs), [&](const auto& save) {
    return save.first != remoteMetaFile && LookupOr(localTimes, save.first, unknownTime) < save.second;
  });
}

bool cloud::IsReplacedBySupport(SaveFile& theirs) {
  SaveFile& mine = LocalMeta();
  return mine.IsSet(keyOverride) && theirs.IsSet(keyOverride) &&
         mine.Get<int>(keyOverride) != theirs.Get<int>(keyOverride);
}

CloudGame cloud::CompareGames(SaveFile& theirs) {
  CloudGame game = CloudGame::Same;
  WithMeta([&] {
    SaveFile& mine = LocalMeta();
    if (theirs.Get<Times>(SaveFileManager::KeyLastSave).empty()) return;  // there is none
    if (BelongsToOtherAccount() || IsReplacedBySupport(theirs)) return void(game = CloudGame::Ahead);
    const PlayHistory here(mine), there(theirs);
    const bool includesTheirs = here.Includes(there), includedInTheirs = there.Includes(here);
    if (theirs.IsSet(PlayHistory::Key)) {
      if (!includesTheirs) game = includedInTheirs ? CloudGame::Ahead : CloudGame::Apart;
      if (includesTheirs && !includedInTheirs) game = CloudGame::Behind;
    }
    // The histories don't help here: both games may come from this device, whose clock may have been wrong before.
    if (StartedWithoutAccount(theirs)) game = CloudGame::Apart;
    if (mine.Get<bool>(keyPendingCheck) && game != CloudGame::Apart) game = CloudGame::Ahead;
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
  const auto& troubles = _localBackend.troubles;
  if (_localBackend.MetaIsMissing()) BeginHistory();
  const Times localTimes = LastSaves(LocalMeta());
  SaveFile theirs(SaveFileManager::MetaFile, true);  // the listener keeps changing RemoteMeta()
  theirs.Load(RemoteMeta().Text());
  CloudGame game = CompareGames(theirs);
  Fetched texts;
  if (game == CloudGame::Apart || !FilesToDownload(game, troubles, localTimes, LastSaves(theirs)).empty()) {
    co_await DownloadFiles(&texts);
    if (!texts.count(SaveFileManager::MetaFile)) co_return;
    theirs.Load(texts[SaveFileManager::MetaFile]);
    game = CompareGames(theirs);
  }
  const Times remoteTimes = LastSaves(theirs);
  if (!CloudCanReplace(troubles, localTimes, remoteTimes)) co_return;
  // Without the player's own file, the device's game is lost.
  const bool isLost = troubles.count(PlayHistory::PlayersFile) && !IsHere(PlayHistory::PlayersFile);
  if (isLost && remoteTimes.count(PlayHistory::PlayersFile)) game = CloudGame::Ahead;
  const bool playerAsked = game == CloudGame::Apart;
  if (playerAsked) co_await ChooseGame(&game, &theirs, texts[PlayHistory::PlayersFile]);
  // The player may have signed out in the meantime.
  if (game == CloudGame::Apart || _remoteMetaStatus != MetadataStatus::Loaded) co_return;
  // They may also have played on with the other device, perhaps to compare the games. Then they are asked again.
  if (playerAsked && !PlayHistory(theirs).Includes(PlayHistory(RemoteMeta()))) co_return co_await SyncFiles();
  // If the cloud's game can't be read, its history must not be merged. Otherwise another device that still has that
  // game would take it for an earlier copy of this one.
  if (!texts.empty() && !IsValidSave(PlayHistory::PlayersFile, texts[PlayHistory::PlayersFile]))
    PlayHistory::Forget(theirs);

  Fetched wanted;
  for (const std::string& name : FilesToDownload(game, troubles, localTimes, remoteTimes)) wanted[name] = texts[name];
  TakeOver(theirs, std::move(wanted));
  WithMeta([&] {  // if a file can't be read and the cloud has no copy, CheckMetaFiles() lets the load fail
    for (const auto& [name, trouble] : troubles)
      if (LocalBackend::IsUnread(trouble) && SaveFileManager::GetSaveFile(name).Empty()) _decided = false;
  });
}

// Applies the cloud's files. From then on the device's game continues, and the cloud's copy follows it.
void HybridSaveBackend::TakeOver(SaveFile& theirs, Fetched texts) {
  const Times remoteTimes = LastSaves(theirs);
  Times times = LastSaves(LocalMeta());
  WithMeta([&] {
    SaveFile& mine = LocalMeta();
    TransferOrders();
    if (BelongsToOtherAccount() && !remoteTimes.empty()) PlayHistory::Forget(mine);
    PlayHistory history(mine);  // read before the times change, because older saves have no other history
    history.Add(PlayHistory(theirs));
    const std::string* players = Lookup(texts, PlayHistory::PlayersFile);
    if (players && !CanReplace(PlayHistory::PlayersFile, *players)) texts.clear();  // ignores a damaged game
    for (const auto& [name, text] : texts)
      SaveFileManager::OverrideAllowOps(name, [&] {
        if (text.empty() || !CanReplace(name, text)) return;
        name == SaveFileManager::MetaFile ? OverwriteMeta(text)
                                          : SaveFileManager::GetSaveFile(name).OverwriteWithJson(text);
        times[name] = LookupOr(remoteTimes, name, 0);
      });
    for (const auto& [name, file] : SaveFileManager::TableOfContents)  // files without a time don't count elsewhere
      if (!file->CacheOnly && !file->Empty()) times.try_emplace(name, GameClock::UtcNowTicks());
    mine.Set(SaveFileManager::KeyLastSave, times);
    history.Store(mine);
    mine.Set(keyOwner, AuthController::UserId());
    mine.Delete(keyPendingCheck);
    if (theirs.IsSet(keyOverride)) mine.Set(keyOverride, theirs.Get<int>(keyOverride));
  });
  QueueAllFiles();
  _decided = true;
}

// Queues everything for upload, so that the cloud gets a single game, whatever another device was still uploading.
void HybridSaveBackend::QueueAllFiles() {
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (!file->CacheOnly && !file->Empty()) _unsent[name] = file->Copy();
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
  if (_unsent.empty() && !_sending) return UploadState::Complete;
  _sendAt = 0;
  if (!_sending) _sending = Routines::Run(this, SyncAfterSaves());
  return UploadState::UnderWay;
}

// Waits between uploads, because opening a chest or finishing a match saves several times in a row. Whatever fails is
// uploaded with a later save, or after the next start.
Routine HybridSaveBackend::SyncAfterSaves() {
  for (bool complete = true; complete && !_unsent.empty();) {
    co_await Until([this] { return Time::RealNow() >= _sendAt; });
    if (const std::string why = PrepareUpload(); !why.empty()) {
      Log("{}", why);
      co_return;
    }
    Db().GoOnline();
    const auto files = std::make_shared<Texts>(std::exchange(_unsent, {}));
    const Finally keep([this, files] { _unsent.merge(*files); });  // keeps what failed, unless there is a newer version
    co_await UploadFiles(files);
    complete = files->empty();
    if (complete) Log("All files synced successfully.");
    _sendAt = Time::RealNow() + uploadInterval;
  }
}

double HybridSaveBackend::SystemTimeOffset() { return DateTime::UtcNow().UnixSeconds() - Time::RealNow(); }

// Whether the player may have played elsewhere since the last check: the game was minimised, or the machine slept,
// which stops the program's clock but not the system time.
bool HybridSaveBackend::WasAway() {
  const double ahead = SystemTimeOffset();
  _wasAway |= std::abs(ahead - std::exchange(_systemTimeOffset, ahead)) > 1;
  return _wasAway;
}

// Checks whether the player has continued on another device. If that can't be found out, it has to be checked again.
Routine HybridSaveBackend::CheckSession(std::string node, std::shared_ptr<Texts> files, bool* outdated) {
  _wasAway = false;  // may be set again before the answer arrives
  const Task<Json> there = Db().Read(node + "/" + SaveFileManager::MetaFile);
  co_await Until([there] { return there.Done(); });
  const SaveFile::TextLater* meta = Lookup(*files, SaveFileManager::MetaFile);
  *outdated = meta && there.Succeeded() && IsSessionOutdated((*meta)(), ExtractJson(there.Value()));
  _wasAway |= *outdated || !there.Succeeded();
  if (*outdated) Log("Not uploading: the player's game goes on in a newer session.");
}

// Uploads all files atomically, so that no other device finds a reward without the mark that it was claimed, or the
// times of files that are still missing.
Routine HybridSaveBackend::UploadFiles(std::shared_ptr<Texts> files) {
  const std::string node = RootRef();
  const CloudTexts converted = co_await Task<CloudTexts>::Run([files = *files] { return ToCloudFormat(files); });
  for (const std::string& key : converted.markedKeys)
    LogWarning("Key {} was not suitable for RTDB! Replacing it with a sane, reversible value.", key);
  for (int i = 0; i < maxAttempts && PrepareUpload().empty(); ++i) {
    if (WasAway()) {
      bool outdated = false;
      co_await CheckSession(node, files, &outdated);
      if (outdated || !PrepareUpload().empty()) co_return;
      if (WasAway()) {  // the player may have played elsewhere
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
Routine HybridSaveBackend::DownloadFiles(Fetched* texts) {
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
