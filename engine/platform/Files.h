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

// Reads and writes the game's files, on any thread. Everything that has to last is in one data folder:
// $XDG_DATA_HOME/rovanta, or the folder given by --data. A second running copy of the game needs a folder of its own,
// and test programs get a new one each time.
class Files {
 public:
  static std::filesystem::path DataFolder();    // created if it doesn't exist
  static std::filesystem::path CacheFolder();   // the system may empty it at any time
  static std::filesystem::path SharedFolder();  // shared by all copies of the game on this machine
  static void UseDataFolder(std::filesystem::path folder);
  static void UseTemporaryFolder();  // deleted when the program ends

  static std::optional<std::string> Read(const std::filesystem::path& file);  // nothing if it can't be read
  // What Read() found. Nothing: the file is missing or empty. Closed: it can't be opened now, but may be intact.
  enum class Found { Nothing, Whole, Damaged, Closed };
  // Passes the file's content to `take`, which returns whether it is valid.
  static Found Read(const std::filesystem::path& file, const std::function<bool(const std::string&)>& take);
  // Writes a file atomically: whatever happens, it has either its old or its new content. With `keepOld`, the previous
  // version is kept next to it, with ".old" added to the name. If there was none, a copy of the new version is stored
  // there. The suffix must never change: players have such files, and other code spells it out.
  static bool Write(const std::filesystem::path& file, std::string_view content, bool keepOld = false);
  // Writes several files of one folder atomically, each with `keepOld`: even if the program is killed, either all of
  // them are new or none. Until this returns, no other thread may Write() any of them.
  struct NewFile {
    std::filesystem::path file;
    std::string content;
  };
  static bool WriteTogether(const std::vector<NewFile>& files);
  // Completes a WriteTogether() in the data folder that was interrupted because the program was killed. Call this
  // before reading from that folder.
  static void FinishWriting();
  static bool Delete(const std::filesystem::path& file);
  // Moves a damaged file, or a folder that is in the way of a file, aside by adding ".damaged" to its name, so that its
  // content can still be recovered. Returns whether the path is free now.
  static bool PutAside(const std::filesystem::path& file);

  // For small JSON files. ReadJson returns {} if there is no file. If the file is damaged, it returns the previous
  // version, and throws if that can't be read, either. WriteJson puts a damaged file aside before it writes a new one.
  static Json ReadJson(const std::filesystem::path& file);
  static bool WriteJson(const std::filesystem::path& file, std::string_view text);

  static std::vector<std::filesystem::path> List(const std::filesystem::path& folder);  // its files, sorted

  // Empties the data folder, except for the folder `kept`. If the game didn't create the data folder, this only logs an
  // error.
  static bool WipeData(const std::filesystem::path& kept = {});

  static int64_t FreeBytes();  // on the disk of the data folder; −1 = unknown
  static int64_t TotalBytes();
  static int64_t FreeMiB() { return FreeBytes() < 0 ? -1 : FreeBytes() >> 20; }
};

// Locks a file or folder against other programs for as long as this object exists. A missing file is created. With
// Share::Yes, several programs can hold the lock at the same time; with Share::No, only one can.
class FileLock {
 public:
  enum class Wait { Yes, No };
  enum class Share { Yes, No };
  explicit FileLock(const std::filesystem::path& place, Wait wait = Wait::Yes, Share share = Share::No);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool Held() const { return held; }  // false if another program has the lock, and Wait::No was given

 private:
  int handle;
  bool held;
};

}  // namespace engine
