#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Writes the files listed in Constants::FileType, such as the player's chests, which aren't part of the save files.
// Their content is JSON, encrypted unless SavePlain() writes it, and the previous version is kept as ".old". Everything
// saved in a frame is written at its end, in one batch (see WriteQueue). Except for SaveEncrypted(), call it only on
// the main thread.
class FileSave {
 public:
  // Whether the player caused a write. Only UserAction ignores FileLocks. If a file is written several times in a
  // frame, the highest intent counts.
  enum class WriteIntent { BackgroundSync, UserAction };
  using TextLater = std::function<std::string()>;  // owns its data, because it runs on another thread
  struct QueuedWrite {
    TextLater data;
    WriteIntent intent = WriteIntent::BackgroundSync;
    bool plain = false;  // not encrypted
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
  // Raised before every write, and at the end of every frame. Listeners save their changes then, so that they are in
  // the same batch, such as the coins that were paid and the card that was bought.
  static inline Event<> OnCollect;
  static void FlushSaveQueue();  // writes what was requested since the last flush, together with changed save files
  static void WriteSaveQueue();  // only writes the queue, including what failed before
  static bool SaveAll();         // writes everything that is queued; returns whether all of it is on disk

  // Writes a text or an object immediately, without members that have default values. Returns whether it was stored;
  // throws if there is nothing to store.
  template <class T>
  static bool SaveEncrypted(Constants::FileType fileType, const T& data, const std::string& saveFilePath,
                            WriteIntent intent = WriteIntent::BackgroundSync) {
    if constexpr (std::is_convertible_v<T, std::string_view>)
      return Write(fileType, data, saveFilePath, intent);
    else
      return Write(fileType, JsonText(ToJson(data, {.leaveOutDefaults = true})), saveFilePath, intent);
  }
  // For SaveEncrypted with BackgroundSync, which leaves space for other files.
  static bool IsSpaceEnough(int64_t freeMiB, size_t bytes);

  static inline OrderedMap<Constants::FileType, QueuedWrite> SaveQueue;
  static inline Action<int64_t> onNotEnoughSpace;  // passes the size of the write, in bytes
  static inline bool isReadOnlyMode = false;       // nothing is queued or written

 private:
  static bool Write(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath,
                    WriteIntent intent);
  static bool MayWrite(Constants::FileType fileType, WriteIntent intent);
  static std::optional<std::string> MakeContent(Constants::FileType file, const std::string& path,
                                                const QueuedWrite& write);
  static void CheckNotEmpty(Constants::FileType fileType, std::string_view text, const std::string& saveFilePath);
  static bool HasRoom(const std::string& cipher);  // if not, calls onNotEnoughSpace
  static void Prepare(const std::string& saveFilePath);
  static inline bool requested = false;                          // a write was requested since the last flush
  static inline int batchCount = 0;                              // batches so far in this run
  static inline std::map<Constants::FileType, int> newestBatch;  // the batch with the newest version of each file
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::FileSave;
