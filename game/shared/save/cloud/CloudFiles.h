#pragma once
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/cloud/PlayHistory.h"
#include "game/shared/save/cloud/RTDBUtils.h"
#include "services/Database.h"

// What the sources of HybridSaveBackend share: where things lie in the cloud, and the two "meta" files.
namespace StandardModules::SaveSystem::Backends::cloud {

// Keys of "meta". The cloud's copy replaces all but those that OverwriteMeta (SyncFiles.cpp) keeps.
inline constexpr const char *keySessionId = "sessionId", *keySessionStart = "sessionStartTime",
                            *keyOverride = "overrideLocalSave", *keyPendingCheck = "pendingCloudCheck",
                            *keyOwner = "ownerId";
inline constexpr const char* keyPurchases = "pendingPurchases";     // begun, and not handed out yet
inline constexpr const char* keySinceUpload = "boughtSinceUpload";  // of this device only, see OrdersSinceUpload
inline constexpr const char* remoteMetaFile = "meta_remote";        // the latest "meta" of the cloud, never stored

using Times = OrderedMap<std::string, int64_t>;  // of the last save, by file

inline SaveFile& LocalMeta() { return SaveFileManager::GetSaveFile(SaveFileManager::MetaFile); }
inline SaveFile& RemoteMeta() { return SaveFileManager::GetSaveFile(remoteMetaFile, true); }
inline void WithMeta(const std::function<void()>& f) {
  SaveFileManager::OverrideAllowOps(SaveFileManager::MetaFile, f);
}

// Of two sessions the greater one began later.
inline std::pair<int64_t, std::string> SessionOf(SaveFile& meta) {
  return {meta.Get<int64_t>(keySessionStart), meta.Get<std::string>(keySessionId)};
}

// How the game in the cloud stands to the one on this device.
enum class CloudGame {
  Same,    // or nobody can tell, as an earlier version of the game has saved it: of each file the newer copy counts
  Behind,  // this device has played on
  Ahead,   // it goes on from the one on this device, or takes its place
  Apart    // each has play that the other lacks
};
CloudGame CompareGames(SaveFile& theirs = RemoteMeta());
bool IsReplaced(SaveFile& theirs);  // support has put another game there
bool HasNewer(SaveFile& theirs);    // a file that was saved later than the one here
bool IsOfAnother();                 // the game on this device belongs to another account

// Whether the cloud's copy of a file may replace the one on this device.
bool IsSound(const std::string& name, const std::string& text);
// By what a player knows a game again: what he has in it, and when it was saved.
std::string Described(SaveFile& game, SaveFile& meta);

inline Database& Db() { return Database::At(SaveFileManager::Config.saveEndpoint); }
// The database keeps a file for each player below "saves", see Database.cpp.
inline std::string RootRef() { return "saves/" + AuthController::UserId(); }
inline std::string GetReference(const std::string& key) {
  if (key.empty()) throw std::invalid_argument("Key cannot be an empty or null string!");
  return RootRef() + "/" + key;
}
inline std::string ExtractJson(const Json& node) { return node.is_object() ? RTDBUtils::DictionaryToJson(node) : ""; }

}  // namespace StandardModules::SaveSystem::Backends::cloud
