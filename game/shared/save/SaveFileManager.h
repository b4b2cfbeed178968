#pragma once
#include <set>

#include "game/shared/core/Singleton.h"
#include "game/shared/save/SaveBackend.h"
#include "game/shared/save/SaveFile.h"

namespace StandardModules::SaveSystem {

// The remote value SaveConfig holds its number, so a new one comes last. ReadOnly: the cloud is never changed.
enum class SaveMode { LocalOnly, Hybrid, ReadOnly };
enum class LoadStatus { Loaded, LoadFailed, Loading, NotLoaded, NotInitialized };

struct SaveConfig {
  std::string saveEndpoint;  // of the cloud database
  SaveMode mode = SaveMode::LocalOnly;
  float remoteLoadTimeoutSeconds = 0;  // 0: `loadTimeout` of HybridSaveBackend.cpp
};
FIELDS(SaveConfig, saveEndpoint, mode, remoteLoadTimeoutSeconds)

// Keeps all save files, loads them once a backend is there, and saves what changed: at the end of the frame in which
// somebody asked for it, and whenever the program pauses, loses the focus or ends. It runs after every other component,
// so that a save holds all that happened in its frame.
class SaveFileManager : public StrictSingleton<SaveFileManager> {
 public:
  static constexpr int order = std::numeric_limits<int>::max();
  static constexpr const char *MetaFile = "meta", *KeyLastSave = "lastSave", *KeyLastSaveVersion = "lastSaveVersion",
                              *KeyToc = "tableOfContents", *KeyMigrated = "migrated", *KeySubfileList = "SubfileList",
                              *KeySubfileFmt = "Subfile_{0}", *KeySubfilesLegacyDict = "Subfiles";

  static inline SaveConfig Config;
  static inline OrderedMap<std::string, std::unique_ptr<SaveFile>> TableOfContents;

  static LoadStatus LoadedStatus();
  static bool LocalOnly() { return Config.mode == SaveMode::LocalOnly; }
  static bool IsWiped() { return _wiped; }
  static bool HasDirtyFiles();  // that would be stored
  static bool IsMigrationRequired();
  static void SetIsMigrationRequired(bool required);

  // A name that is not known yet makes a new file, which then belongs to the player's save unless it is `cacheOnly`.
  static SaveFile& GetSaveFile(const std::string& fileName, bool cacheOnly = false);
  static bool HasSaveFile(const std::string& fileName) { return TableOfContents.count(fileName); }
  // One key of one file, for callers that may run before this component exists
  template <class T>
  static T Get(std::string_view key, T defaultValue, const std::string& file) {
    return AvailableTo("load data", key) ? GetSaveFile(file).Get(key, std::move(defaultValue)) : defaultValue;
  }
  template <class T>
  static void Set(std::string_view key, T value, const std::string& file, bool forceSave = false) {
    if (AvailableTo("save data", key)) GetSaveFile(file).Set(key, std::move(value), forceSave);
  }
  static bool IsSet(std::string_view key, const std::string& file);
  static void Delete(std::string_view key, const std::string& file);

  static void SaveNow();       // begins before this frame is over
  static void SaveAlong();     // when a record of the card game is written: stores changes here in the same step
  static void FinishSaving();  // returns when all that was asked for is stored
  static bool Stored();        // saves now, the card game's records too, and tells whether all of it is on the disk
  static SaveBackend::Copies SendNow();  // also when the game has ended
  static void UseBackend(std::unique_ptr<SaveBackend> backend);
  static void SetConfig(const std::string& configJson, bool lockConfig);

  static void SuspendSaving();  // it logs that this lasts until a restart, but ResumeSaving may come first
  static bool IsSuspended() { return _suspensions > 0; }
  static void ResumeSaving();  // takes back one SuspendSaving; the last one stores everything again
  // Deletes the save files here and, as long as somebody is signed in, his copies in the cloud.
  static void DeleteAllFiles();
  // Deletes all else on the device but what waits for players who have signed out, see RecordsAside.
  static void WipeLocalStorage();
  static void WipeAllData();  // both, and nothing is saved afterwards in this run

  // While loading, only the file that a backend is filling may be used.
  static void OverrideAllowOps(const std::string& key, const std::function<void()>& doAction);
  static bool AllowOps(const std::string& key) { return _forceAllowOps.count(key); }

  static void AddOnDataLoaded(Action<> handler);  // at once when that has already happened
  static inline Event<> OnDataSaved;

  bool saveOnFrcSleep = true;  // saves when the FrameRateController (Frc) falls asleep

  void OnStart() override;
  void OnUpdate() override;
  // SaveAndKeepWiped() waits until all is stored, since the program may end right afterwards.
  void OnPause(bool) override { SaveAndKeepWiped(); }
  void OnFocus(bool) override { InternalSave(); }
  void OnQuit() override { SaveAndKeepWiped(); }
  void OnDisable() override { InternalSave(); }
  void OnDestroy() override { SaveAndKeepWiped(); }
  MEMBERS(SaveFileManager, Component, saveOnFrcSleep)

 private:
  static bool AvailableTo(const char* act, std::string_view key);  // logged when it is not
  void InternalSave();
  void SaveAndKeepWiped();
  void SaveFiles();
  void Hook();
  void Loaded();
  void LoadFailed(LoadFailureReason reason, const std::string& extraInfo);
  void SaveFailed(SaveFailureReason reason, const std::string& extraInfo);
  static void Alert(const char* what, std::string_view reason, const std::string& extraInfo);

  bool _saving = false, _backendHooked = false, _saveRequested = false, _stored = true;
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
