#pragma once
#include "game/Game.h"

namespace StandardModules::SaveSystem {

class SaveFile;
// After NoSave the game goes on, but whoever waits for loaded data is not called: a backend that has stored nothing yet
// raises OnLoadSuccess.
enum class LoadFailureReason { NoSave, ReadErr, NetErr, ParseErr, Other };
enum class SaveFailureReason { DiskFull, WriteErr, NetErr, Other };

// Where save files are kept. Load and Save report success or failure through the events, at once or later.
class SaveBackend {
 public:
  virtual ~SaveBackend() = default;
  virtual void Load() = 0;  // all of them
  virtual void Save() = 0;  // those that changed
  virtual void Delete(SaveFile& file) = 0;
  virtual void Finish() {}  // returns when a save that is under way has ended

  // Whether the player's other devices find all that was saved. What still waits is sent at once, unless nothing can or
  // may be sent now.
  enum class Copies { None, UnderWay, Complete };
  virtual Copies SendNow() { return Copies::None; }

  Event<LoadFailureReason, const std::string&> OnLoadFail;
  Event<> OnLoadSuccess;
  Event<SaveFailureReason, const std::string&> OnSaveFail;
  Event<> OnSaveSuccess;
};

}  // namespace StandardModules::SaveSystem
