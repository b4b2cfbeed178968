#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Writes the records that have a file of their own: enciphered JSON, with the previous version kept as ".old". What is
// saved within a frame is written at its end, as one step (see WriteQueue). For the main thread only, except
// SaveEncrypted.
class FileSave {
 public:
  // From weak to strong: of several writes of a file in one frame the strongest counts. Only UserAction passes a locked
  // file.
  enum class WriteIntent { BackgroundSync, UserAction };
  using TextLater = std::function<std::string()>;  // of a copy: it runs on another thread
  struct QueuedWrite {
    TextLater data;
    WriteIntent intent = WriteIntent::BackgroundSync;
    bool plain = false;  // not enciphered
  };

  static void Save(Constants::FileType file, TextLater data, WriteIntent intent);
  static void Save(Constants::FileType file, std::string data, WriteIntent intent) {
    Save(file, TextLater([data = std::move(data)] { return data; }), intent);
  }
  static void Save(Constants::FileType file, std::string data, bool saveEvenIfDownloadingFromCloud) {
    Save(file, std::move(data), saveEvenIfDownloadingFromCloud ? WriteIntent::UserAction : WriteIntent::BackgroundSync);
  }
  static void SavePlain(Constants::FileType file, TextLater data) {
    Save(file, std::move(data), WriteIntent::UserAction);
    if (!isReadOnlyMode) SaveQueue[file].plain = true;
  }
  // Raised at the end of every frame, before anything is written. A record that has changed is handed over then, so
  // that all records of a frame are one step: coins paid, and the card they were paid for.
  static inline Event<> OnCollect;
  static void FlushSaveQueue();
  static void SaveAlong();  // joins a step of the save files, with what the disk refused before
  static bool Stored();     // writes what waits, and tells whether all of it is on the disk

  // At once, as text or as a record; members that hold their default are left out. Tells whether it is stored; throws
  // for a record that holds nothing.
  template <class T>
  static bool SaveEncrypted(Constants::FileType fileType, const T& data, const std::string& saveFilePath,
                            WriteIntent intent = WriteIntent::BackgroundSync) {
    if constexpr (std::is_convertible_v<T, std::string_view>)
      return Write(fileType, data, saveFilePath, intent);
    else
      return Write(fileType, JsonText(ToJson(data, {.leaveOutDefaults = true})), saveFilePath, intent);
  }
  static bool IsSpaceEnough(int64_t freeMiB, size_t bytes);  // for SaveEncrypted, which leaves some to the others

  static inline OrderedMap<Constants::FileType, QueuedWrite> SaveQueue;
  static inline Action<int64_t> onNotEnoughSpace;  // with the bytes that were to be written
  static inline bool isReadOnlyMode = false;       // nothing is queued or written

 private:
  static bool Write(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath,
                    WriteIntent intent);
  static bool MayWrite(Constants::FileType fileType, WriteIntent intent);
  static void CheckHoldsSomething(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath);
  static bool HasRoom(const std::string& cipher);
  static void Prepare(const std::string& saveFilePath);
  static inline bool asked = false;                         // for a write since the last flush
  static inline int steps = 0;                              // handed over in this run
  static inline std::map<Constants::FileType, int> newest;  // the step that holds the newest version of a file
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::FileSave;
