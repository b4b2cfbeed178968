#include "engine/platform/SystemDialog.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"

// Asks the player which game to keep if the device's and the cloud's each have progress that the other lacks.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

std::string cloud::Described(SaveFile& game, SaveFile& meta) {
  const int64_t saved = LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  return Say("Coins: {0:N0}, cars: {1}, saved {2:yyyy-MM-dd HH:mm}", game.Get<int>("coin"),
             game.Get<std::vector<Json>>("ownedCars").size(), DateTime(saved, TimeKind::Utc).ToLocal());
}

// After "Decide later", both games are kept: the player continues with this device's, nothing of it is uploaded, and
// the question is asked again at the next start.
Routine HybridSaveBackend::ChooseGame(CloudGame* game, SaveFile* cloudMeta, std::string cloudSave) {
  // If the cloud's game is damaged, this device's continues without a question.
  if (!IsValidSave(PlayHistory::PlayersFile, cloudSave)) {
    *game = CloudGame::Behind;
    co_return;
  }

  std::string here, inCloud;
  SaveFileManager::OverrideAllowOps(PlayHistory::PlayersFile, [&] {
    SaveFile downloaded(PlayHistory::PlayersFile, /*cacheOnly*/ true);
    downloaded.Load(cloudSave);
    here = Described(SaveFileManager::GetSaveFile(PlayHistory::PlayersFile), LocalMeta());
    inCloud = Described(downloaded, *cloudMeta);
  });
  const auto answer = std::make_shared<std::optional<CloudGame>>();
  const auto button = [answer](const char* words, CloudGame choice) {
    return SystemDialog::Button{Say(words), [answer, choice] { *answer = choice; }};
  };
  SystemDialog::Button later = button("Decide later", CloudGame::Apart);
  later.next = true;  // the default, because the other two can't be undone
  SystemDialog::Show(
      Say("Two saved games"),
      Say("Which game do you want to continue? The other one will be deleted. Until you choose, this device's game "
          "won't be saved to the cloud.\n\nThis device – {0}\nThe other one – {1}",
          here, inCloud),
      later, button("This device", CloudGame::Behind), button("The other one", CloudGame::Ahead));
  co_await Until([answer] { return answer->has_value(); });
  *game = **answer;
}

}  // namespace StandardModules::SaveSystem::Backends
