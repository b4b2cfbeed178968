#pragma once
#include <set>

#include "game/shared/core/Singleton.h"
#include "game/shared/save/SaveBackend.h"
#include "game/shared/save/SaveFile.h"

namespace StandardModules::SaveSystem {

// Stored as a number in the remote value SaveConfig, so add new modes at the end. Hybrid saves on the device and in the
// cloud; ReadOnly loads from the cloud, but never changes it.
enum class SaveMode { LocalOnly, Hybrid, ReadOnly };
enum class LoadStatus { Loaded, LoadFailed, Loading, NotLoaded, NotInitialized };

struct SaveConfig {
  std::string saveEndpoint;  // address of the cloud database
  SaveMode mode = SaveMode::LocalOnly;
  float remoteLoadTimeoutSeconds = 0;  // 0 = `loadTimeout` in HybridSaveBackend.cpp
};
FIELDS(SaveConfig, saveEndpoint, mode, remoteLoadTimeoutSeconds)

// Keeps all save files, loads them as soon as there is a backend, and saves changes: in the first OnUpdate after
// SaveNow() was called, and whenever the program is paused, loses the focus or ends. Its OnUpdate comes after those of
// all other components, so that a save includes what they have changed in this frame. The card game has further files,
// which FileSave writes.
class SaveFileManager : public StrictSingleton<SaveFileManager> {
 public:
  static constexpr int order = std::numeric_limits<int>::max();
  static constexpr const char* MetaFile = "meta";  // lists the other files, and when each was last saved
  static constexpr const char *KeyLastSave = "lastSave", *KeyLastSaveVersion = "lastSaveVersion",
                              *KeyToc = "tableOfContents", *KeyMigrated = "migrated", *KeySubfileList = "SubfileList",
                              *KeySubfileFmt = "Subfile_{0}", *KeySubfilesLegacyDict = "Subfiles";

  static inline SaveConfig Config;
  static inline OrderedMap<std::string, std::unique_ptr<SaveFile>> TableOfContents;

  static LoadStatus LoadedStatus();
  static bool LocalOnly() { return Config.mode == SaveMode::LocalOnly; }
  static bool IsWiped() { return _wiped; }
  static bool HasDirtyFiles();  // ignores files that are never stored
  static bool IsMigrationRequired();
  static void SetIsMigrationRequired(bool required);

  // Creates a new file if the name is unknown. It then belongs to the player's save data, unless it is `cacheOnly`.
  static SaveFile& GetSaveFile(const std::string& fileName, bool cacheOnly = false);
  static bool HasSaveFile(const std::string& fileName) { return TableOfContents.count(fileName); }
  // A single key of a file, for callers that may run before this component exists
  template <class T>
  static T Get(std::string_view key, T defaultValue, const std::string& file) {
    return CheckAvailable("load data", key) ? GetSaveFile(file).Get(key, std::move(defaultValue)) : defaultValue;
  }
  template <class T>
  static void Set(std::string_view key, T value, const std::string& file, bool forceSave = false) {
    if (CheckAvailable("save data", key)) GetSaveFile(file).Set(key, std::move(value), forceSave);
  }
  static bool IsSet(std::string_view key, const std::string& file);
  static void Delete(std::string_view key, const std::string& file);

  static void SaveNow();           // saves with the next OnUpdate, or as soon as possible
  static void SaveWithCardGame();  // saves changes now, in the same batch as the card game's save data
  static void FinishSaving();      // returns once everything that was requested is stored
  static bool SaveAll();  // saves now, including the card game's save data; returns whether all of it is on disk
  static SaveBackend::UploadState UploadNow();  // works even if this component no longer exists
  static void UseBackend(std::unique_ptr<SaveBackend> backend);
  static void SetConfig(const std::string& configJson, bool lockConfig);

  static void SuspendSaving();  // logs that this lasts until a restart, but ResumeSaving() can end it earlier
  static bool IsSuspended() { return _suspensions > 0; }
  static void ResumeSaving();  // undoes one SuspendSaving(); the last one saves everything again
  // Deletes the save files on the device and, if the player is signed in, their copies in the cloud.
  static void DeleteAllFiles();
  // Empties the data folder, except for the data of players who have signed out (see StashedSaves).
  static void WipeLocalStorage();
  static void WipeAllData();  // does both; nothing is saved after that in this run

  // Save files can't be used while they are being loaded. During `doAction`, "meta" and the file called `key` can be.
  static void OverrideAllowOps(const std::string& key, const std::function<void()>& doAction);
  static bool AllowOps(const std::string& key) { return _forceAllowOps.count(key); }

  static void AddOnDataLoaded(Action<> handler);  // called immediately if the data is already loaded
  static inline Event<> OnDataSaved;

  bool saveOnFrcSleep = true;  // saves when the FrameRateController (Frc) enters sleep mode

  void OnStart() override;
  void OnUpdate() override;
  // SaveAndWait() returns once everything is stored, because the program may end right afterwards.
  void OnPause(bool) override { SaveAndWait(); }
  void OnFocus(bool) override { InternalSave(); }
  void OnQuit() override { SaveAndWait(); }
  void OnDisable() override { InternalSave(); }
  void OnDestroy() override { SaveAndWait(); }
  MEMBERS(SaveFileManager, Component, saveOnFrcSleep)

 private:
  static bool CheckAvailable(const char* act, std::string_view key);  // logs an error if it isn't
  void InternalSave();  // calls SaveFiles() if there are changes and saving is possible now
  void SaveAndWait();
  void SaveFiles();
  void HookBackend();
  void Loaded();
  void LoadFailed(LoadFailureReason reason, const std::string& extraInfo);
  void SaveFailed(SaveFailureReason reason, const std::string& extraInfo);
  static void Alert(const char* what, std::string_view reason, const std::string& extraInfo);

  bool _saving = false, _backendHooked = false, _saveRequested = false, _lastSaveSucceeded = true;
  LoadStatus _loadStatus = LoadStatus::NotInitialized;
  static inline std::unique_ptr<SaveBackend> _backend;
  static inline std::set<std::string> _forceAllowOps;
  static inline bool _configLocked = false, _wiped = false;
  static inline int _suspensions = 0;
  static inline Event<> OnDataLoadedInternal;
};

}  // namespace StandardModules::SaveSystem

using StandardModules::SaveSystem::LoadStatus;
using StandardModules::SaveSystem::SaveFileManager;
