#pragma once
#include "game/Game.h"

namespace StandardModules::SaveSystem {

class SaveFile;
// If nothing has been stored yet, raise OnLoadSuccess. NoSave also lets the game continue, but AddOnDataLoaded handlers
// that are already waiting aren't called then.
enum class LoadFailureReason { NoSave, ReadErr, NetErr, ParseErr, Other };
enum class SaveFailureReason { DiskFull, WriteErr, NetErr, Other };

// Stores the save files. Load() and Save() report success or failure through the events, immediately or later.
class SaveBackend {
 public:
  virtual ~SaveBackend() = default;
  virtual void Load() = 0;  // all files
  virtual void Save() = 0;  // the changed files
  virtual void Delete(SaveFile& file) = 0;
  virtual void Finish() {}  // returns once a running save has ended

  // Starts to upload what hasn't been uploaded yet. Returns None if that isn't possible or allowed now, and Complete
  // once the player's other devices can find everything that was saved.
  enum class UploadState { None, UnderWay, Complete };
  virtual UploadState UploadNow() { return UploadState::None; }

  Event<LoadFailureReason, const std::string&> OnLoadFail;
  Event<> OnLoadSuccess;
  Event<SaveFailureReason, const std::string&> OnSaveFail;
  Event<> OnSaveSuccess;
};

}  // namespace StandardModules::SaveSystem
