#pragma once
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::SaveSystem::Backends {

namespace cloud {
enum class CloudGame;
}

// Keeps the save files on the device, and a copy of each in the player's part of the cloud database.
//
// A load that reaches the cloud decides which game continues, the device's or the cloud's, for all files together: the
// one that includes the other's progress. If each has progress that the other lacks, the player chooses. From then on
// this device only uploads what it saves. Nothing is uploaded before that.
//
// An account can only be played on one device at a time. So such a load also starts a session, which is stored in the
// file "meta". A device that finds a newer session in the cloud, or a save that it hasn't uploaded itself, tells the
// player and stops saving.
class HybridSaveBackend : public SaveBackend, public Object {
 public:
  enum class MetadataStatus { NotLoaded, Loading, Loaded, SignInConflict };
  static inline Event<> OnSignInConflict;

  // Saves, and waits up to 15 seconds for the upload. `arrived` has to outlive the routine, and receives the result.
  static Routine UploadAll(bool* arrived);

  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override { _localBackend.Finish(); }
  UploadState UploadNow() override;

 private:
  using Uploads = std::map<std::string, SaveFile::TextLater>;  // by file name
  using Downloads = std::map<std::string, std::string>;        // by file name

  void Initialize();
  void ListenToMeta();
  void RemoteMetaChanged(const Json& node, const std::string& error);
  void SignedOut(bool success);
  void UserChanged(bool success);

  Routine CheckMetaFiles();  // completes Load()
  bool ShouldWaitForCloud() const;
  Routine SyncFiles();
  Routine ChooseGame(cloud::CloudGame* game, SaveFile* cloudMeta, std::string cloudSave);
  void TakeOver(SaveFile& cloudMeta, Downloads texts);
  void QueueAllFiles();
  void BeginSession();

  std::string ReasonNotToUpload() const;
  std::string PrepareUpload();
  bool WasAway();
  static double SystemTimeOffset();  // system time minus the program's clock, in seconds
  Routine UploadChanges();
  Routine CheckSession(std::string node, std::shared_ptr<Uploads> files, bool* outdated);
  Routine UploadFiles(std::shared_ptr<Uploads> files);
  Routine DownloadFiles(Downloads* texts);

  LocalBackend _localBackend;
  MetadataStatus _localMetaStatus = MetadataStatus::NotLoaded, _remoteMetaStatus = MetadataStatus::NotLoaded;
  double _loadStartTime = 0;
  bool _initialized = false, _firstRemoteUpdate = true;
  bool _decided = false;  // which game to continue; nothing is uploaded before that
  bool _wasAway = false;  // the player may have played on another device since the last check
  double _systemTimeOffset = SystemTimeOffset();
  int _listener = 0;
  std::string _listenedUser;
  std::string _readError;  // why files on the device couldn't be read; empty if all could
  Uploads _toUpload;       // the latest version of each file that still has to be uploaded
  RoutineHandle _uploading;
  double _nextUploadAt = 0;  // real seconds
};

}  // namespace StandardModules::SaveSystem::Backends
