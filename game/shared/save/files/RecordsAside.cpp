#include "game/shared/save/files/RecordsAside.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/FileSerializer.h"
#include "services/Accounts.h"

namespace StandardModules::Utils::QvFiles {
namespace {

namespace fs = std::filesystem;

// Marks of the card game's guides that lie in the device's preferences, too: those that settings/device_keys.json
// names. One that is missing here would count as done for the next player. The records bring them back.
constexpr const char* guides[] = {"tut1complete",     "tut2complete",       "tut3complete",
                                  "coopTutComplete",  "rosterTutComplete",  "draftTutComplete",
                                  "skipTutQuestStep", "skipTutUpgradeStep", "IsTutorialEverShown"};

fs::path FolderOf(const std::string& account) { return RecordsAside::Folder() / ToHex(Md5(account)); }

std::vector<fs::path> Stored() {
  std::vector<fs::path> files;
  std::error_code ignored;
  for (const auto file : FileSerializer::PlayersFiles())
    if (const fs::path path = FileSerializer::GetFilePath(file); fs::exists(path, ignored)) files.push_back(path);
  return files;
}

const AtStartup takesUp(Wave::BeforeFirstScene, [] {
  if (Accounts::Current()) Guard("[RecordsAside]", [] { RecordsAside::TakeUp(Accounts::Current()->id); });
});

}  // namespace

fs::path RecordsAside::Folder() { return Files::DataFolder() / "players"; }

// All files are there under their new name before the first one goes. A program that is killed in between still has the
// player signed in, and takes them up again at its next start.
void RecordsAside::Put(const std::string& account) {
  WriteQueue::Finish();
  fs::path place = FolderOf(account);
  // Never over what lies there already, such as the records of an earlier guest.
  for (int i = 2; fs::exists(place); ++i) place = FolderOf(account).string() + "-" + std::to_string(i);
  const fs::path unfinished = Folder() / "unfinished";
  fs::remove_all(unfinished);
  fs::create_directories(unfinished);
  for (const fs::path& file : Stored())
    if (!Files::Write(unfinished / file.filename(), Files::Read(file).value()))
      throw std::runtime_error("the records cannot be put aside");
  fs::rename(unfinished, place);
  FileSerializer::DeleteAllSavedPlayerFiles();
  for (const char* guide : guides) QvPrefs::DeleteKey(guide, true);
}

void RecordsAside::TakeUp(const std::string& account) {
  const fs::path place = FolderOf(account);
  if (!fs::exists(place)) return;
  std::vector<Files::NewFile> files;
  for (const fs::path& file : Files::List(place))
    files.push_back({Files::DataFolder() / file.filename(), Files::Read(file).value()});
  if (!Stored().empty()) Put("a guest");
  if (!Files::WriteTogether(files)) throw std::runtime_error("the records cannot be taken up");
  const fs::path unfinished = Folder() / "unfinished";  // at once, as a part of them would count as the whole
  fs::remove_all(unfinished);
  fs::rename(place, unfinished);
  fs::remove_all(unfinished);
}

}  // namespace StandardModules::Utils::QvFiles
