#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"

namespace engine {

// What the game keeps on the device lies in one folder of its own: $XDG_DATA_HOME/rovanta, or the one that --data
// names. A second copy of the game runs with a second folder; programs for tests get a fresh one each. From any thread.
class Files {
 public:
  static std::filesystem::path DataFolder();    // exists, and is marked as made by the game
  static std::filesystem::path CacheFolder();   // the system may empty it at any time
  static std::filesystem::path SharedFolder();  // what all copies of the game on this machine have in common
  static void UseDataFolder(std::filesystem::path folder);
  static void UseTemporaryFolder();  // deleted when the program ends

  static std::optional<std::string> Read(const std::filesystem::path& file);  // none when it cannot be read
  // `take` gets what lies there, and tells whether it can use it.
  enum class Found { Nothing, Whole, Damaged, Closed };  // Closed: it may be whole, but cannot be opened now
  static Found Read(const std::filesystem::path& file, const std::function<bool(const std::string&)>& take);
  // Writes a file beside it, flushes and renames: whatever happens, the old or the new content is there as a whole.
  // With `keepOld` the previous file stays beside it under its name and ".old"; where there was none, a copy of the new
  // one does. That ending never changes: players have such files, and whoever looks for one writes it himself.
  static bool Write(const std::filesystem::path& file, std::string_view content, bool keepOld = false);
  // Several files of one folder as one step, each with its previous version beside it: after a kill all of them are
  // new, or none. When one cannot be written, none is. Meanwhile no other thread may Write() one of them.
  struct NewFile {
    std::filesystem::path file;
    std::string content;
  };
  static bool WriteTogether(const std::vector<NewFile>& files);
  static void FinishWriting();  // what a killed program had begun in the data folder; call it before reading there
  static bool Delete(const std::filesystem::path& file);
  // Keeps what is damaged, or a folder where a file belongs, under its name and ".damaged": something may still be
  // saved from it, and the next write needs its place. True when nothing is there any more.
  static bool PutAside(const std::filesystem::path& file);

  // For small stores: when the file is damaged, the previous version is read. The damaged file is put aside before a
  // new one takes its place.
  static Json ReadJson(const std::filesystem::path& file);  // {}: there is none; throws when neither can be read
  static bool WriteJson(const std::filesystem::path& file, std::string_view text);

  static std::vector<std::filesystem::path> List(const std::filesystem::path& folder);  // its files, sorted

  // Empties the data folder but for the folder `kept`; refuses, and logs it, when the game did not make it.
  static bool WipeData(const std::filesystem::path& kept = {});

  static int64_t FreeBytes();  // where the data folder lies; -1 when unknown
  static int64_t TotalBytes();
  static int64_t FreeMiB() { return FreeBytes() < 0 ? -1 : FreeBytes() >> 20; }
};

// Holds other programs off for as long as it lives. A folder can be locked like a file; a missing file is made. Several
// programs can share a lock, but not with one that wants it alone.
class FileLock {
 public:
  enum class Wait { Yes, No };
  enum class Share { Yes, No };
  explicit FileLock(const std::filesystem::path& place, Wait wait = Wait::Yes, Share share = Share::No);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool Held() const { return held; }  // false: another program has it, and nobody waited

 private:
  int handle;
  bool held;
};

}  // namespace engine
