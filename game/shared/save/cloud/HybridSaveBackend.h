#pragma once
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::SaveSystem::Backends {

namespace cloud {
enum class CloudGame;
}

// Keeps the save files on the device and a copy of each in the player's cloud node. Each load decides once whose game
// goes on, for all files together: the one that knows all that was played on the other. Where each has play that the
// other lacks, the player chooses. From then on this device only sends what it saves; a run that could not decide sends
// nothing. An account plays on one device at a time: a device that loads begins a session in "meta", and one that sees
// a newer session than its own, or a save that it did not send, tells the player and stops saving.
class HybridSaveBackend : public SaveBackend, public Object {
 public:
  enum class MetadataStatus { NotLoaded, Loading, Loaded, SignInConflict };
  static inline Event<> OnSignInConflict;

  // Saves, and waits until all of it is in the cloud; `arrived` tells whether it is, and must last as long.
  static Routine SendAll(bool* arrived);

  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override { _localBackend.Finish(); }
  Copies SendNow() override;

 private:
  using Texts = std::map<std::string, SaveFile::TextLater>;
  using Fetched = std::map<std::string, std::string>;

  void Initialize();
  void ListenToMeta();
  void RemoteMetaChanged(const Json& node, const std::string& error);
  void SignedOut(bool success);
  void UserNamed(bool success);

  Routine CheckMetaFiles();
  bool CloudIsAwaited() const;
  Routine SyncFiles();
  Routine ChooseGame(cloud::CloudGame* game, SaveFile* theirs, std::string text);
  void TakeOver(SaveFile& theirs, Fetched texts);
  void CollectAll();
  void BeginSession();

  std::string WhyNotSent();
  bool WasAway();
  static double CalendarAhead();  // of the program's clock, in seconds
  Routine SyncAfterSaves();
  Routine UploadFiles(std::shared_ptr<Texts> files);
  Routine DownloadFiles(Fetched* texts);

  LocalBackend _localBackend;
  MetadataStatus _localMetaStatus = MetadataStatus::NotLoaded, _remoteMetaStatus = MetadataStatus::NotLoaded;
  double _loadStartTime = 0;
  bool _initialized = false, _firstRemoteUpdate = true;
  bool _decided = false;  // the game of this run is the player's, and goes up
  bool _wasAway = false;  // he may have played elsewhere since this device last looked
  double _calendarAhead = CalendarAhead();
  int _listener = 0;
  std::string _listenedUser;
  std::string _damage;  // why files of the device could not be read; empty: all could
  Texts _unsent;        // as they were saved last
  RoutineHandle _sending;
  double _sendAt = 0;  // real time
};

}  // namespace StandardModules::SaveSystem::Backends
