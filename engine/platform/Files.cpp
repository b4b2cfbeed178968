#include "engine/platform/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <mutex>
#include <sstream>

#include "engine/base/File.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view markerFile = ".made-by-rovanta";

struct Folders {
  std::mutex lock;
  fs::path data, temporary;
  const pid_t owner = ::getpid();  // a forked process must not delete its parent's temporary folder
  void RemoveTemporary() const {
    std::error_code ignored;
    if (!temporary.empty() && owner == ::getpid()) fs::remove_all(temporary, ignored);
  }
};
// Never destroyed, because saves may still be written while the program ends.
Folders& CurrentFolders() {
  static Folders* const folders = [] {
    std::atexit([] { CurrentFolders().RemoveTemporary(); });
    return new Folders;
  }();
  return *folders;
}

// A program that was started by a service or a bare shell may have no HOME.
fs::path Home() {
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  std::error_code error;
  const passwd* user = ::getpwuid(::getuid());
  return user && fs::is_directory(user->pw_dir, error) ? user->pw_dir : "/tmp";
}

fs::path FromEnvironment(const char* variable, std::string_view belowHome) {
  if (const char* folder = std::getenv(variable); folder && *folder == '/') return fs::path(folder) / "rovanta";
  return Home() / belowHome / "rovanta";
}

// Only marks folders that were empty. Others may contain somebody else's files, so WipeData() must not empty them.
void Prepare(const fs::path& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  if (error) return LogError("[Files] cannot make {}: {}", folder.string(), error.message());
  if (fs::is_empty(folder, error)) std::ofstream(folder / markerFile) << "Rovanta keeps its data here.\n";
}

bool WriteAll(int handle, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = ::write(handle, content.data(), content.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    content.remove_prefix(size_t(written));
  }
  return true;
}

bool WriteAndFlush(const fs::path& file, std::string_view content) {
  const int handle = ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (handle < 0) return false;
  const bool whole = WriteAll(handle, content) && ::fsync(handle) == 0;
  const int error = errno;  // close() may change it
  const bool closed = ::close(handle) == 0;
  if (!whole) errno = error;
  return whole && closed;
}

// Logs why the last system call has failed. Always returns false.
bool Failed(std::string_view what, const fs::path& file) {
  LogError("[Files] cannot {} {}: {}", what, file.string(), std::strerror(errno));
  return false;
}

fs::path TemporaryFile(const fs::path& file) { return file.string() + ".tmp"; }

// Writes and flushes the temporary file. Overwrites what a killed program may have left there.
bool WriteTemporary(const fs::path& file, std::string_view content) {
  std::error_code error;
  fs::create_directories(file.parent_path(), error);
  if (WriteAndFlush(TemporaryFile(file), content)) return true;
  Failed("write", file);
  fs::remove(TemporaryFile(file), error);
  return false;
}

// Some disks, such as USB sticks, don't support links. There the file is copied.
bool LinkOrCopy(const fs::path& file, const fs::path& link) {
  if (::link(file.c_str(), link.c_str()) == 0) return true;
  const auto content = ReadFile(file);
  return content && WriteAndFlush(link, *content);
}

// Replaces the file with its temporary file.
bool MoveIntoPlace(const fs::path& file, bool keepOld) {
  std::error_code error;
  const fs::path source = TemporaryFile(file);
  if (keepOld && fs::exists(file, error)) {  // a link, so that the file itself is never missing
    const fs::path link = source.string() + ".old";
    fs::remove(link, error);  // a killed program may have left it
    if (!LinkOrCopy(file, link) || ::rename(link.c_str(), (file.string() + ".old").c_str()) != 0)
      Failed("keep the previous", file);
    fs::remove(link, error);
  }
  if (::rename(source.c_str(), file.c_str()) == 0) return true;
  Failed("replace", file);
  fs::remove(source, error);
  return false;
}

void FlushFolder(const fs::path& place) {
  const int folder = ::open(place.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) return;
  ::fsync(folder);
  ::close(folder);
}

bool Replace(const fs::path& file, std::string_view content, bool keepOld) {
  static std::mutex locks[16];  // if two threads write the same file, the last one wins
  std::lock_guard guard(locks[fs::hash_value(file) % std::size(locks)]);
  if (!WriteTemporary(file, content) || !MoveIntoPlace(file, keepOld)) return false;
  FlushFolder(file.parent_path());
  return true;
}

// Many files are written only once. Their ".old" version is a copy of the new one.
void CopyFirstVersion(const fs::path& file, std::string_view content) {
  std::error_code error;
  const fs::path old = file.string() + ".old";
  if (!fs::exists(old, error)) Replace(old, content, false);
}

// Lists the files of a WriteTogether(), and is written once all of their temporary files are complete. While it exists,
// the files will be replaced, even after the program was killed.
fs::path JournalIn(const fs::path& folder) { return folder / ".step"; }
std::mutex journalLock;  // only one WriteTogether() at a time

bool ReplayJournal(const fs::path& folder) {
  bool succeeded = true;
  std::error_code error;
  std::istringstream names(ReadFile(JournalIn(folder)).value_or(""));
  for (std::string name; std::getline(names, name);)
    if (fs::exists(TemporaryFile(folder / name), error)) succeeded &= MoveIntoPlace(folder / name, true);
  FlushFolder(folder);  // they must reach the disk before the journal is deleted
  fs::remove(JournalIn(folder), error);
  return succeeded;
}

}  // namespace

fs::path Files::DataFolder() {
  Folders& folders = CurrentFolders();
  std::lock_guard guard(folders.lock);
  if (folders.data.empty()) {
    folders.data = FromEnvironment("XDG_DATA_HOME", ".local/share");
    Prepare(folders.data);
  }
  return folders.data;
}

void Files::UseDataFolder(fs::path folder) {
  Folders& folders = CurrentFolders();
  std::lock_guard guard(folders.lock);
  folders.data = fs::absolute(folder);
  Prepare(folders.data);
}

void Files::UseTemporaryFolder() {
  std::string pattern = (fs::temp_directory_path() / "rovanta-XXXXXX").string();
  if (!::mkdtemp(pattern.data())) throw std::runtime_error("no temporary folder can be made");
  UseDataFolder(pattern);
  CurrentFolders().RemoveTemporary();
  CurrentFolders().temporary = pattern;
}

// Each data folder has its own cache, unless XDG_CACHE_HOME is set. A temporary data folder always has its own.
fs::path Files::CacheFolder() {
  std::error_code error;
  const bool inDataFolder = !CurrentFolders().temporary.empty() || std::getenv("XDG_CACHE_HOME") == nullptr;
  const fs::path folder = inDataFolder ? DataFolder() / "cache" : FromEnvironment("XDG_CACHE_HOME", ".cache");
  fs::create_directories(folder, error);
  return folder;
}

fs::path Files::SharedFolder() {
  const bool inDataFolder = !CurrentFolders().temporary.empty();
  const fs::path folder = inDataFolder
                              ? DataFolder() / "shared"
                              : fs::path(FromEnvironment("XDG_DATA_HOME", ".local/share").string() + "-shared");
  std::error_code error;
  fs::create_directories(folder, error);
  return folder;
}

std::optional<std::string> Files::Read(const fs::path& file) { return ReadFile(file); }

Files::Found Files::Read(const fs::path& file, const std::function<bool(const std::string&)>& take) {
  std::error_code error;
  const bool fileExists = fs::exists(file, error);
  if (error) return Found::Closed;
  if (!fileExists || fs::file_size(file, error) == 0) return Found::Nothing;
  const auto content = Read(file);
  if (!content) return Found::Closed;
  return take(*content) ? Found::Whole : Found::Damaged;
}

FileLock::FileLock(const fs::path& place, Wait wait, Share share) {
  std::error_code error;
  const int kind = fs::is_directory(place, error) ? O_RDONLY | O_DIRECTORY : O_RDWR | O_CREAT;
  handle = ::open(place.c_str(), kind | O_CLOEXEC, 0600);
  const int mode = share == Share::Yes ? LOCK_SH : LOCK_EX;
  held = handle >= 0 && ::flock(handle, wait == Wait::Yes ? mode : mode | LOCK_NB) == 0;
  if (held || (handle >= 0 && errno == EWOULDBLOCK)) return;  // EWOULDBLOCK: another program has the lock
  const std::string reason = std::strerror(errno);
  if (handle >= 0) ::close(handle);
  throw std::runtime_error(fmt::format("{} cannot be locked: {}", place.string(), reason));
}
FileLock::~FileLock() { ::close(handle); }

bool Files::Write(const fs::path& file, std::string_view content, bool keepOld) {
  if (!Replace(file, content, keepOld)) return false;
  if (keepOld) CopyFirstVersion(file, content);
  return true;
}

bool Files::WriteTogether(const std::vector<NewFile>& files) {
  if (files.empty()) return true;
  std::lock_guard guard(journalLock);
  // FinishWriting() only looks in the data folder. Elsewhere, a kill may leave some of the files old.
  const fs::path folder = files.front().file.parent_path();
  std::string names;
  bool succeeded = true;
  for (const auto& [file, content] : files) {
    if (file.parent_path() != folder) throw std::invalid_argument(file.string() + " lies in another folder");
    names += file.filename().string() + "\n";
    succeeded = succeeded && WriteTemporary(file, content);
  }
  succeeded = succeeded && Replace(JournalIn(folder), names, false);
  if (!succeeded) {
    std::error_code error;
    for (const NewFile& each : files) fs::remove(TemporaryFile(each.file), error);
    return false;
  }
  if (!ReplayJournal(folder)) return false;
  for (const auto& [file, content] : files) CopyFirstVersion(file, content);
  return true;
}

void Files::FinishWriting() {
  std::lock_guard guard(journalLock);
  ReplayJournal(DataFolder());
}

Json Files::ReadJson(const fs::path& file) {
  const fs::path old = file.string() + ".old";
  if (!fs::exists(file) && !fs::exists(old)) return Json::object();
  try {
    return ParseJson(ReadFileOrThrow(file), file.string());
  } catch (const std::exception& problem) {
    if (!fs::exists(old)) throw;
    LogError("[Files] {}: the version before counts", problem.what());
    return ParseJson(ReadFileOrThrow(old), old.string());
  }
}

bool Files::WriteJson(const fs::path& file, std::string_view text) {
  std::error_code error;
  const auto current = Read(file);
  if (!current && fs::is_regular_file(file, error)) return Failed("open", file);  // it may be intact
  const bool damaged = current && !Json::accept(*current, true);                  // true: allows comments
  const bool folderInTheWay = !current && fs::exists(file, error);
  if ((damaged || folderInTheWay) && !PutAside(file)) return false;
  return Write(file, text, true);
}

bool Files::PutAside(const fs::path& file) {
  std::error_code error;
  if (!fs::exists(fs::symlink_status(file, error))) return true;
  const fs::path aside = file.string() + ".damaged";
  fs::remove_all(aside, error);  // left over from an earlier time; may be a folder
  if (::rename(file.c_str(), aside.c_str()) != 0) return Failed("put aside", file);
  LogWarning("[Files] what was in the place of {} is kept as {}", file.string(), aside.filename().string());
  return true;
}

bool Files::Delete(const fs::path& file) {
  std::error_code error;
  const bool deleted = fs::remove(file, error);
  if (error) LogError("[Files] cannot delete {}: {}", file.string(), error.message());
  return deleted;
}

std::vector<fs::path> Files::List(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error))
    if (entry.is_regular_file(error)) files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  return files;
}

bool Files::WipeData(const fs::path& kept) {
  const fs::path folder = DataFolder();
  std::error_code error;
  if (!fs::exists(folder / markerFile, error)) {
    LogError("[Files] {} was not made by the game: nothing is deleted", folder.string());
    return false;
  }
  bool succeeded = true;
  for (const auto& entry : fs::directory_iterator(folder, error))
    if (entry.path().filename() != markerFile && entry.path() != kept) {
      std::error_code failure;
      fs::remove_all(entry.path(), failure);
      if (failure) LogWarning("[Files] Could not delete {}: {}", entry.path().string(), failure.message());
      succeeded &= !failure;
    }
  return succeeded && !error;
}

int64_t Files::FreeBytes() {
  std::error_code error;
  const fs::space_info space = fs::space(DataFolder(), error);
  return error ? -1 : int64_t(space.available);
}
int64_t Files::TotalBytes() {
  std::error_code error;
  const fs::space_info space = fs::space(DataFolder(), error);
  return error ? -1 : int64_t(space.capacity);
}

}  // namespace engine
