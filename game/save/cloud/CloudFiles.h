#pragma once
#include "game/online/auth/AuthController.h"
#include "game/save/SaveFileManager.h"
#include "game/save/cloud/PlayHistory.h"
#include "game/save/cloud/RTDBUtils.h"
#include "services/Database.h"

// What the sources of HybridSaveBackend share: where things lie in the cloud, and the two "meta" files.
namespace StandardModules::SaveSystem::Backends::cloud {

// Keys of "meta"
inline constexpr const char *keySessionId = "sessionId", *keySessionStart = "sessionStartTime",
                            *keyOverride = "overrideLocalSave", *keyPendingCheck = "pendingCloudCheck",
                            *keyOwner = "ownerId";
inline constexpr const char* keyMissed = "pendingDownloads";        // newer in the cloud, but not fetched yet
inline constexpr const char* keySinceUpload = "boughtSinceUpload";  // of this device only, see OrdersSinceUpload
inline constexpr const char* remoteMetaFile = "meta_remote";        // the latest "meta" of the cloud, never stored

using Times = OrderedMap<std::string, int64_t>;  // of the last save, by file

inline SaveFile& LocalMeta() { return SaveFileManager::GetSaveFile(SaveFileManager::MetaFile); }
inline SaveFile& RemoteMeta() { return SaveFileManager::GetSaveFile(remoteMetaFile, true); }
inline void WithMeta(const std::function<void()>& f) {
  SaveFileManager::OverrideAllowOps(SaveFileManager::MetaFile, f);
}

// How the game in the cloud stands to the one on this device.
enum class CloudGame {
  Known,  // nothing was played on it that this device does not have
  Ahead,  // it goes on from the one on this device
  Apart   // each has play that the other lacks
};
CloudGame CompareGames();
// The saves of this device count as newer than those in the cloud, whatever the clocks say.
void PutAboveCloud();

// Whether the cloud's copy of a file may replace the one on this device.
bool IsSound(const std::string& name, const std::string& text);
// By what a player knows a game again: what he has in it, and when it was saved.
std::string Described(SaveFile& game, SaveFile& meta);

inline Database& Db() { return Database::At(SaveFileManager::Config.saveEndpoint); }
inline std::string GetReference(const std::string& key) {
  if (key.empty()) throw std::invalid_argument("Key cannot be an empty or null string!");
  return "saves/" + AuthController::UserId() + "/" + key;
}
inline std::string ExtractJson(const Json& node) { return node.is_object() ? RTDBUtils::DictionaryToJson(node) : ""; }

}  // namespace StandardModules::SaveSystem::Backends::cloud
