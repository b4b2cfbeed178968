#pragma once
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/cloud/PlayHistory.h"
#include "game/shared/save/cloud/RTDBUtils.h"
#include "services/Database.h"

// Shared by the source files of HybridSaveBackend: the layout of the cloud database, and the two "meta" files, which
// describe the game on this device and the one in the cloud.
namespace StandardModules::SaveSystem::Backends::cloud {

// Keys in "meta". The cloud's copy replaces all of them but those that OverwriteMeta (SyncFiles.cpp) keeps.
inline constexpr const char *keySessionId = "sessionId", *keySessionStart = "sessionStartTime";
inline constexpr const char* keyOverride = "overrideLocalSave";      // changes when support replaces the cloud's game
inline constexpr const char* keyPendingCheck = "pendingCloudCheck";  // set if the game began without the cloud
inline constexpr const char* keyOwner = "ownerId";                   // the account that the game belongs to
inline constexpr const char* keyPurchases = "pendingPurchases";      // started, but not delivered yet
inline constexpr const char* keySinceUpload = "boughtSinceUpload";   // purchases on this device, see OrdersSinceUpload
inline constexpr const char* remoteMetaFile = "meta_remote";         // the latest "meta" of the cloud, never stored

using Times = OrderedMap<std::string, int64_t>;  // the time of each file's last save, in UTC ticks

inline SaveFile& LocalMeta() { return SaveFileManager::GetSaveFile(SaveFileManager::MetaFile); }
inline SaveFile& RemoteMeta() { return SaveFileManager::GetSaveFile(remoteMetaFile, /*cacheOnly*/ true); }
// Runs `f`, which may use "meta" even while the save files are being loaded.
inline void WithMeta(const std::function<void()>& f) {
  SaveFileManager::OverrideAllowOps(SaveFileManager::MetaFile, f);
}

// Returns when the session began, and its id. Of two sessions, the greater one began later.
inline std::pair<int64_t, std::string> SessionOf(SaveFile& meta) {
  return {meta.Get<int64_t>(keySessionStart), meta.Get<std::string>(keySessionId)};
}

// How the game in the cloud relates to the one on this device.
enum class CloudGame {
  Same,    // the same, or unknown because an earlier version of the game saved it; the newer copy of each file counts
  Behind,  // this device has progress that the cloud lacks
  Ahead,   // the cloud's game continues the one on this device, or replaces it
  Apart    // each has progress that the other lacks
};
CloudGame CompareGames(SaveFile& cloudMeta = RemoteMeta());
bool IsReplacedBySupport(SaveFile& cloudMeta);  // whether support has replaced the game in the cloud
bool HasNewer(SaveFile& cloudMeta);             // whether any file in the cloud is newer than here
bool BelongsToOtherAccount();                   // whether the device's game belongs to another account

// Whether a text from the cloud is an intact save file.
bool IsValidSave(const std::string& name, const std::string& text);
// Describes a game for the player: what is in it, and when it was saved.
std::string Described(SaveFile& game, SaveFile& meta);

inline Database& Db() { return Database::At(SaveFileManager::Config.saveEndpoint); }
inline std::string RootRef() { return fmt::format("{}/{}", Database::saves, AuthController::UserId()); }
inline std::string GetReference(const std::string& key) {
  if (key.empty()) throw std::invalid_argument("Key cannot be an empty or null string!");
  return RootRef() + "/" + key;
}
inline std::string ExtractJson(const Json& node) { return node.is_object() ? RTDBUtils::DictionaryToJson(node) : ""; }

}  // namespace StandardModules::SaveSystem::Backends::cloud
