#include "engine/platform/Device.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"

// Whose game goes on, and the transfers.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

namespace {

using Names = std::vector<std::string>;
using Trouble = LocalBackend::Trouble;

constexpr int tries = 3;
constexpr double collecting = 2;  // seconds from one upload to the next
constexpr int64_t longAgo = 1;    // ticks: when a file was saved that is here without a time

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

// Whether the cloud has what this device cannot read. Any copy will do for a damaged file; one that merely cannot be
// opened now must not be replaced by an older copy.
bool CloudCanReplace(const LocalBackend::Troubles& troubles, const Times& localTimes, const Times& remoteTimes) {
  return std::ranges::all_of(troubles, [&](const auto& entry) {
    const auto& [name, trouble] = entry;
    if (!LocalBackend::IsUnread(trouble)) return true;
    const int64_t there = name == SaveFileManager::MetaFile ? 0 : LookupOr(remoteTimes, name, 0);
    return there > 0 && (trouble == Trouble::Damaged || there >= LookupOr(localTimes, name, 0));
  });
}

// Which files come down. All of them, when the cloud's game takes the place of this one. Else what is missing here, and
// what was merely saved later there.
Names Wanted(CloudGame game, const LocalBackend::Troubles& troubles, const Times& localTimes,
             const Times& remoteTimes) {
  Names names;
  for (const auto& [name, there] : remoteTimes) {
    if (name == remoteMetaFile) continue;
    if (!LocalBackend::IsFileName(name)) {  // it comes from outside
      LogError("[HybridSaveBackend] no name for a file: {}", name);
      continue;
    }
    const int64_t here = IsHere(name) ? LookupOr(localTimes, name, longAgo) : 0;
    const bool isNewer = here < there && (game == CloudGame::Same || !here);
    const bool wasDamaged = here == there && troubles.count(name);  // the one here is a save older than that time
    if (game == CloudGame::Ahead || isNewer || wasDamaged) names.push_back(name);
  }
  return names;
}

// The cloud's "meta" knows nothing of what only this device has: files, and bought goods that are not handed out yet.
// Every other key is replaced by the cloud's: a new one that only this device has belongs here, too.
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
  if (IsSound(name, text) || SaveFileManager::GetSaveFile(name).Empty()) return true;
  LogError("[HybridSaveBackend] the cloud's {} is no save: the one of this device stays", name);
  return false;
}

// Without "meta" nobody knows what was played here since the cloud's copy. It counts as play of its own.
void BeginHistory() {
  if (!IsHere(PlayHistory::PlayersFile)) return;
  WithMeta([] {
    PlayHistory history(LocalMeta());
    history.Played(GameClock::UtcNowTicks());
    history.Store(LocalMeta());
  });
}

// Whether a game that belongs to no account yet meets another one in the cloud.
bool BegunWithoutAccount(SaveFile& theirs) {
  const auto saved = [](SaveFile& meta) {
    return LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  };
  const int64_t here = saved(LocalMeta()), there = saved(theirs);
  return LocalMeta().Get<std::string>(keyOwner).empty() && here && there && here != there;
}

// The game of this device was in the cloud, and nothing is there any more: the account may have been deleted on another
// device.
bool IsGone(SaveFile& theirs) {
  bool gone = false;
  WithMeta([&] { gone = theirs.Empty() && LocalMeta().Get<std::string>(keyOwner) == AuthController::UserId(); });
  return gone;
}

// Whether the player has begun a session on another device since the one whose "meta" goes up.
bool IsOutranked(const std::string& goesUp, const std::string& there) {
  const auto session = [](const std::string& text) {
    SaveFile meta(SaveFileManager::MetaFile, true);
    meta.Load(text);
    return SessionOf(meta);
  };
  return session(there) > session(goesUp);
}

// What was bought for money comes along, whatever account the game on this device belonged to. Each order begins with
// its player's id and a space, as OrdersSinceUpload.cpp writes it.
void TakeOrdersAlong() {
  const std::string owner = LocalMeta().Get<std::string>(keyOwner), user = AuthController::UserId();
  if (owner == user) return;
  Names orders = LocalMeta().Get<Names>(keySinceUpload);
  for (std::string& order : orders)
    if (owner.empty() || order.starts_with(owner + " ")) order.replace(0, order.find(' '), user);
  LocalMeta().Set(keySinceUpload, orders);
}

}  // namespace

// The game writes each value with its type, and no purse holds less than nothing. The purses are the money
// and the keys of PlayerData.h: a new currency belongs here, too.
bool cloud::IsSound(const std::string& name, const std::string& text) {
  const Json document = Json::parse(text, nullptr, false);
  if (!document.is_object()) return false;
  for (const auto& [key, entry] : document.items())
    if (!key.ends_with(SaveFile::unreadEnding) &&
        !(entry.is_object() && entry.contains("__type") && entry.contains("value")))
      return false;
  if (name != PlayHistory::PlayersFile) return true;
  return std::ranges::all_of(std::array{"coin", "diamond", "bronzeKey", "silverKey", "goldKey"},
                             [&](const char* purse) {
                               if (!document.contains(purse)) return true;
                               const Json& amount = document[purse]["value"];
                               return amount.is_number() && amount >= 0;
                             });
}

bool cloud::IsOfAnother() {
  const std::string owner = LocalMeta().Get<std::string>(keyOwner);
  return !owner.empty() && owner != AuthController::UserId();
}

bool cloud::HasNewer(SaveFile& theirs) {
  const Times localTimes = LastSaves(LocalMeta());
  return std::ranges::any_of(LastSaves(theirs), [&](const auto& save) {
    return save.first != remoteMetaFile && LookupOr(localTimes, save.first, longAgo) < save.second;
  });
}

bool cloud::IsReplaced(SaveFile& theirs) {
  SaveFile& mine = LocalMeta();
  return mine.IsSet(keyOverride) && theirs.IsSet(keyOverride) &&
         mine.Get<int>(keyOverride) != theirs.Get<int>(keyOverride);
}

CloudGame cloud::CompareGames(SaveFile& theirs) {
  CloudGame game = CloudGame::Same;
  WithMeta([&] {
    SaveFile& mine = LocalMeta();
    if (theirs.Get<Times>(SaveFileManager::KeyLastSave).empty()) return;  // there is none
    if (IsOfAnother() || IsReplaced(theirs)) return void(game = CloudGame::Ahead);
    const PlayHistory here(mine), there(theirs);
    const bool known = here.Holds(there), isKnown = there.Holds(here);
    if (theirs.IsSet(PlayHistory::Key)) {
      if (!known) game = isKnown ? CloudGame::Ahead : CloudGame::Apart;
      if (known && !isKnown) game = CloudGame::Behind;
    }
    // His history tells nothing here: the same device may have begun anew, with a clock that was wrong before.
    if (BegunWithoutAccount(theirs)) game = CloudGame::Apart;
    if (mine.Get<bool>(keyPendingCheck) && game != CloudGame::Apart) game = CloudGame::Ahead;
  });
  return game;
}

// All files become those of one game. What is needed from the cloud comes as a whole or not at all: then the run goes
// on as one without the cloud, and the next launch decides.
Routine HybridSaveBackend::SyncFiles() {
  if (IsGone(RemoteMeta())) {
    const Task<bool> exists = Accounts::Exists();
    co_await Until([this, exists] { return exists.Done() || !CloudIsAwaited(); });
    if (!exists.Succeeded() || !exists.Value()) co_return;
  }
  const auto& troubles = _localBackend.troubles;
  if (_localBackend.MetaIsMissing()) BeginHistory();
  const Times localTimes = LastSaves(LocalMeta());
  SaveFile theirs(SaveFileManager::MetaFile, true);  // the listener goes on changing the other one
  theirs.Load(RemoteMeta().Text());
  CloudGame game = CompareGames(theirs);
  Fetched texts;
  if (game == CloudGame::Apart || !Wanted(game, troubles, localTimes, LastSaves(theirs)).empty()) {
    co_await DownloadFiles(&texts);
    if (!texts.count(SaveFileManager::MetaFile)) co_return;
    theirs.Load(texts[SaveFileManager::MetaFile]);
    game = CompareGames(theirs);
  }
  const Times remoteTimes = LastSaves(theirs);
  if (!CloudCanReplace(troubles, localTimes, remoteTimes)) co_return;
  // Without the player's own record nothing is left of the game here.
  const bool isLost = troubles.count(PlayHistory::PlayersFile) && !IsHere(PlayHistory::PlayersFile);
  if (isLost && remoteTimes.count(PlayHistory::PlayersFile)) game = CloudGame::Ahead;
  const bool asks = game == CloudGame::Apart;
  if (asks) co_await ChooseGame(&game, &theirs, texts[PlayHistory::PlayersFile]);
  // The player may have signed out meanwhile.
  if (game == CloudGame::Apart || _remoteMetaStatus != MetadataStatus::Loaded) co_return;
  // Or he has gone to his other device to see which game is which, and has played on there: he is asked once more.
  if (asks && !PlayHistory(theirs).Holds(PlayHistory(RemoteMeta()))) co_return co_await SyncFiles();
  // When the cloud's game can't be read, its history must not join that of this device: another one that still has that
  // game would take it for an earlier copy of this one.
  if (!texts.empty() && !IsSound(PlayHistory::PlayersFile, texts[PlayHistory::PlayersFile]))
    PlayHistory::Forget(theirs);

  Fetched wanted;
  for (const std::string& name : Wanted(game, troubles, localTimes, remoteTimes)) wanted[name] = texts[name];
  TakeOver(theirs, std::move(wanted));
  WithMeta([&] {
    for (const auto& [name, trouble] : troubles)
      if (LocalBackend::IsUnread(trouble) && SaveFileManager::GetSaveFile(name).Empty()) _decided = false;
  });
}

// From here on the game of this device is the player's, and the cloud's copy follows it.
void HybridSaveBackend::TakeOver(SaveFile& theirs, Fetched texts) {
  const Times remoteTimes = LastSaves(theirs);
  Times times = LastSaves(LocalMeta());
  WithMeta([&] {
    SaveFile& mine = LocalMeta();
    TakeOrdersAlong();
    if (IsOfAnother() && !remoteTimes.empty()) PlayHistory::Forget(mine);
    PlayHistory history(mine);  // before the times change: an older save has no other history
    history.Add(PlayHistory(theirs));
    const std::string* players = Lookup(texts, PlayHistory::PlayersFile);
    if (players && !Replaces(PlayHistory::PlayersFile, *players)) texts.clear();  // nothing of such a game
    for (const auto& [name, text] : texts)
      SaveFileManager::OverrideAllowOps(name, [&] {
        if (text.empty() || !Replaces(name, text)) return;
        name == SaveFileManager::MetaFile ? OverwriteMeta(text)
                                          : SaveFileManager::GetSaveFile(name).OverwriteWithJson(text);
        times[name] = LookupOr(remoteTimes, name, 0);
      });
    for (const auto& [name, file] : SaveFileManager::TableOfContents)  // one without a time would not count elsewhere
      if (!file->CacheOnly && !file->Empty()) times.try_emplace(name, GameClock::UtcNowTicks());
    mine.Set(SaveFileManager::KeyLastSave, times);
    history.Store(mine);
    mine.Set(keyOwner, AuthController::UserId());
    mine.Delete(keyPendingCheck);
    if (theirs.IsSet(keyOverride)) mine.Set(keyOverride, theirs.Get<int>(keyOverride));
  });
  CollectAll();
  _decided = true;
}

// Whatever another device still sends, or was sending when it ended, the cloud's files are then those of one game.
void HybridSaveBackend::CollectAll() {
  for (const auto& [name, file] : SaveFileManager::TableOfContents)
    if (!file->CacheOnly && !file->Empty()) _unsent[name] = file->Copy();
}

// Empty when all that is saved may go up. A run that began without the cloud is decided when the cloud is there, if
// this device knows its game and nobody else has begun a session.
std::string HybridSaveBackend::WhyNotSent() {
  if (SaveFileManager::Config.mode == SaveMode::ReadOnly) return "Not syncing files: the cloud may only be read.";
  if (_remoteMetaStatus == MetadataStatus::SignInConflict || _listenedUser != AuthController::UserId())
    return "Not syncing files as this session is not the most recently signed in.";
  if (_remoteMetaStatus != MetadataStatus::Loaded)
    return fmt::format("Not syncing files, Remote Metadata status is: {}.", NameOf(_remoteMetaStatus));
  if (SaveFileManager::IsSuspended()) return "Not syncing files while saving is suspended.";
  if (_decided) return "";
  if (!SaveFileManager::Available()) return "Not syncing files, app shutting down.";

  SaveFile& theirs = RemoteMeta();
  if (IsGone(theirs)) return "Not uploading: the cloud save is gone. The next launch finds out why.";
  const CloudGame game = CompareGames(theirs);
  if (game == CloudGame::Ahead) return "Not uploading: a cloud save exists and will be restored on the next launch.";
  if (game == CloudGame::Apart) return "Not uploading: the player has to choose between two games on the next launch.";
  bool newer = false;
  WithMeta([&] { newer = SessionOf(theirs) > SessionOf(LocalMeta()); });
  if (game == CloudGame::Same) newer |= HasNewer(theirs);
  if (newer) return "Not uploading: the player's game goes on in a newer session. The next launch compares both.";
  TakeOver(theirs, {});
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
    co_await UploadFiles(files);
    whole = files->empty();
    if (whole) Log("All files synced successfully.");
    _sendAt = Time::RealNow() + collecting;
  }
}

double HybridSaveBackend::CalendarAhead() { return DateTime::UtcNow().UnixSeconds() - Time::RealNow(); }

// Whether he may have played elsewhere since the last look: the game was minimised, or the machine has slept, while
// only the calendar goes on.
bool HybridSaveBackend::WasAway() {
  const double ahead = CalendarAhead();
  _wasAway |= std::abs(ahead - std::exchange(_calendarAhead, ahead)) > 1;
  return _wasAway;
}

// They arrive as one step: no other device finds a reward without the mark that it was claimed, or times of files that
// are still to come.
Routine HybridSaveBackend::UploadFiles(std::shared_ptr<Texts> files) {
  const std::string node = RootRef();
  using Sanitized = std::pair<std::vector<std::string>, Fetched>;  // marked keys, texts
  const Sanitized sanitized = co_await Task<Sanitized>::Run([files = *files] {
    Sanitized all;
    for (const auto& [name, text] : files) {
      auto [keys, marked] = RTDBUtils::SanitizeJson(text(), true);
      std::ranges::move(keys, std::back_inserter(all.first));
      all.second[name] = std::move(marked);
    }
    return all;
  });
  for (const std::string& key : sanitized.first)
    LogWarning("Key {} was not suitable for RTDB! Replacing it with a sane, reversible value.", key);
  for (int i = 0; i < tries && WhyNotSent().empty(); ++i) {
    if (WasAway()) {     // first asks the cloud whether he has played on elsewhere
      _wasAway = false;  // he may go once more before the answer is there
      const Task<Json> there = Db().Read(node + "/" + SaveFileManager::MetaFile);
      co_await Until([there] { return there.Done(); });
      const SaveFile::TextLater* meta = Lookup(*files, SaveFileManager::MetaFile);
      const bool outranked = meta && there.Succeeded() && IsOutranked((*meta)(), ExtractJson(there.Value()));
      _wasAway |= outranked || !there.Succeeded();
      if (outranked) Log("Not uploading: the player's game goes on in a newer session.");
      if (outranked || !WhyNotSent().empty()) co_return;
      if (WasAway()) {  // nobody knows who has played meanwhile
        co_await RealSeconds(1);
        continue;
      }
    }
    const Task<> write = Db().WriteTogether(node, sanitized.second);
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

// All that the player has there, read in one step, so that the files belong together. Nothing when that fails.
Routine HybridSaveBackend::DownloadFiles(Fetched* texts) {
  const std::string node = RootRef();
  _loadStartTime = Time::RealNow();
  for (int i = 0; i < tries && CloudIsAwaited(); ++i) {
    const Task<Json> read = Db().Read(node);
    co_await Until([this, read] { return read.Done() || !CloudIsAwaited(); });
    if (read.Succeeded()) {
      for (const auto& [name, file] : read.Value().items()) (*texts)[name] = ExtractJson(file);
      co_return;
    }
    LogError("Failed to download the saved game: {}", read.Done() ? read.Error() : "no answer");
    co_await RealSeconds(1);
  }
}

}  // namespace StandardModules::SaveSystem::Backends
