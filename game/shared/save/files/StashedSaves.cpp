#include "game/shared/save/files/StashedSaves.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/DeviceKeys.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/Legacy.h"
#include "services/Accounts.h"

namespace StandardModules::Utils::QvFiles {
namespace {

namespace fs = std::filesystem;

constexpr const char* preferencesFile = "marks.json";  // the values of cardPlayerKeys, in the folders of players

// A player can have several folders, counted from 1, because none is ever overwritten.
fs::path FolderOf(const std::string& account, int number) {
  const std::string name = ToHex(Md5(account));
  return StashedSaves::Folder() / (number == 1 ? name : fmt::format("{}-{}", name, number));
}

std::vector<fs::path> StoredFiles() {
  // The old file is still there if the disk was full when it was to be converted.
  std::vector<fs::path> files{Legacy::GetEarly2021FilePath(Constants::FileType::Save)};
  for (const auto file : FileSerializer::PlayersFiles()) files.push_back(FileSerializer::GetFilePath(file));
  std::error_code ignored;
  std::erase_if(files, [&](const fs::path& file) { return !fs::exists(file, ignored); });
  return files;
}

// Whether a folder has copies of all files on the device. Then the program was killed while it copied them back, or
// while it deleted them in Put().
bool HasCopies(const fs::path& folder) {
  return std::ranges::all_of(StoredFiles(), [&](const fs::path& file) {
    const auto copy = Files::Read(folder / file.filename());
    return copy && copy == Files::Read(file);
  });
}

void CopyFilesTo(const fs::path& folder) {
  const fs::path unfinished = StashedSaves::Folder() / "unfinished";
  fs::remove_all(unfinished);
  fs::create_directories(unfinished);
  Json preferences = Json::object();
  for (const char* key : cardPlayerKeys)
    if (Preferences::Has(key)) preferences[key] = Preferences::GetInt(key);
  bool stored = Files::Write(unfinished / preferencesFile, preferences.dump());
  for (const fs::path& file : StoredFiles())
    stored = stored && Files::Write(unfinished / file.filename(), Files::Read(file).value());
  if (!stored) throw std::runtime_error("the records cannot be put aside");
  fs::rename(unfinished, folder);
}

constexpr const char* guest = "a guest";  // in place of an account's id

// After a player has signed out, an earlier guest continues.
const AtStartup restoreAtStartup(StartupPhase::BeforeFirstScene, [] {
  const std::optional<Account>& account = Accounts::Current();
  Guard("[StashedSaves]", [&] { StashedSaves::Restore(account ? account->id : guest); });
});

}  // namespace

fs::path StashedSaves::Folder() { return Files::DataFolder() / "players"; }

bool StashedSaves::Any() {
  std::error_code ignored;
  return fs::directory_iterator(Folder(), ignored) != fs::directory_iterator();
}

// Copies all files before it deletes the first one. If the program is killed in between, the player is still signed in,
// and gets the data back at the next start.
void StashedSaves::Put(const std::string& account) {
  WriteQueue::Finish();
  int number = 1;
  while (fs::exists(FolderOf(account, number))) ++number;
  if (number == 1 || !HasCopies(FolderOf(account, number - 1))) CopyFilesTo(FolderOf(account, number));
  FileSerializer::DeleteAllSavedPlayerFiles();
  for (const char* key : cardPlayerKeys) Preferences::Delete(key);
}

void StashedSaves::Restore(const std::string& account) {
  int number = 1;
  while (account == guest && fs::exists(FolderOf(account, number + 1))) ++number;  // the last guest continues first
  const fs::path folder = FolderOf(account, number);
  if (!fs::exists(folder)) return;
  std::vector<Files::NewFile> files;
  for (const fs::path& file : Files::List(folder))
    if (file.filename() != preferencesFile)
      files.push_back({Files::DataFolder() / file.filename(), Files::Read(file).value()});
  const Json preferences = Files::ReadJson(folder / preferencesFile);
  if (!HasCopies(folder)) {
    if (account == guest) return;  // another guest is playing
    Put(guest);
  }
  if (!Files::WriteTogether(files)) throw std::runtime_error("the records cannot be taken up");
  for (const auto& [key, value] : preferences.items()) Preferences::SetInt(key, value.get<int>());
  Preferences::Flush();
  const fs::path unfinished = Folder() / "unfinished";  // renamed first: a partly deleted folder would seem complete
  fs::remove_all(unfinished);
  fs::rename(folder, unfinished);
  fs::remove_all(unfinished);
}

}  // namespace StandardModules::Utils::QvFiles
