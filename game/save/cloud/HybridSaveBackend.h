#pragma once
#include <set>

#include "game/save/LocalBackend.h"
#include "game/save/SaveFileManager.h"

namespace StandardModules::SaveSystem::Backends {

// Keeps the save files on the device and a copy of each in the player's cloud node; of every file the newer copy wins.
// An account plays on one device at a time: a device that loads begins a session in "meta", and one that sees a newer
// session than its own stops saving. Where two devices were played on without knowing of each other, because one of
// them had no connection, nothing goes up until the player has chosen one of the two games.
class HybridSaveBackend : public SaveBackend, public Object {
 public:
  enum class MetadataStatus { NotLoaded, Loading, Loaded, SignInConflict };
  static inline Event<> OnSignInConflict;
  static inline Event<const std::string& /*file*/, const std::string& /*text*/> OnUploaded;

  // Saves, and waits until all of it is in the cloud; `arrived` tells whether it is.
  static Routine SendAll(bool* arrived);

  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override { _localBackend.Finish(); }

 private:
  using Times = OrderedMap<std::string, int64_t>;  // of the last save, by file

  void Initialize();
  void ListenToMeta();
  void RemoteMetaChanged(const Json& node, const std::string& error);
  void SignedOut(bool success);
  void UserNamed(bool success);

  Routine CheckMetaFiles();
  bool CloudIsAwaited() const;
  Routine ChooseGame(bool* chosen);
  void SyncAtLoad();
  void BeginSession();
  Routine SyncAfterSaves();

  void SyncFiles(const Times& localTimes, const Times& remoteTimes, const std::vector<std::string>& names,
                 bool isLoadSync, Action<> onSyncComplete);
  Routine UploadFile(std::string name, SaveFile::TextLater text);
  Routine DownloadFile(std::string name, bool forced);
  Routine WaitForSyncToComplete(Action<> onSyncComplete);

  LocalBackend _localBackend;
  MetadataStatus _localMetaStatus = MetadataStatus::NotLoaded, _remoteMetaStatus = MetadataStatus::NotLoaded;
  double _loadStartTime = 0;
  bool _initialized = false, _firstRemoteUpdate = true;
  bool _sessionBegun = false;  // with the cloud's saves, so this device knew of all other play
  RoutineHandle _uploadsSoon;
  int _listener = 0;
  std::string _listenedUser;
  std::string _damage;                  // why files of the device could not be read; empty: all could
  std::map<std::string, int> _uploads;  // how many have begun, by file
  std::set<std::string> _notUploaded;   // begun and not yet in the cloud
  SaveFile::TextLater _metaText;        // of "meta", uploaded after the other files
  static inline int _filesUploading = 0, _filesDownloading = 0;
};

}  // namespace StandardModules::SaveSystem::Backends
