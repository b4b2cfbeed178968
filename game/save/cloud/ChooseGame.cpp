#include "engine/platform/SystemDialog.h"
#include "game/core/text/Say.h"
#include "game/save/cloud/CloudFiles.h"
#include "game/save/cloud/HybridSaveBackend.h"
#include "game/save/player/CarSaveData.h"

// Two devices were played on without knowing of each other: only the player can tell which game is his.
namespace StandardModules::SaveSystem::Backends {

using namespace cloud;

std::string cloud::Described(SaveFile& game, SaveFile& meta) {
  const int64_t saved = LookupOr(meta.Get<Times>(SaveFileManager::KeyLastSave), PlayHistory::PlayersFile, 0);
  return Say("Coins: {0:N0}, cars: {1}, saved {2:yyyy-MM-dd HH:mm}", game.Get<int>("coin"),
             game.Get<std::vector<CarSaveData>>("ownedCars").size(), DateTime(saved, TimeKind::Utc).ToLocal());
}

// `chosen` stays false while there is no answer. The player then goes on with the game of this device, none of which
// goes up, and is asked again at the next start.
Routine HybridSaveBackend::ChooseGame(bool* chosen) {
  *chosen = false;
  const Task<Json> read = Db().Read(GetReference(PlayHistory::PlayersFile));
  co_await Until([read] { return read.Done(); });
  if (!read.Succeeded()) co_return;
  *chosen = true;
  const std::string text = ExtractJson(read.Value());
  if (!IsSound(PlayHistory::PlayersFile, text)) co_return PutAboveCloud();

  std::string here, there;
  SaveFileManager::OverrideAllowOps(PlayHistory::PlayersFile, [&] {
    SaveFile theirs(PlayHistory::PlayersFile, true);
    theirs.Load(text);
    here = Described(SaveFileManager::GetSaveFile(PlayHistory::PlayersFile), LocalMeta());
    there = Described(theirs, RemoteMeta());
  });
  enum { None, Later, Mine, Theirs };
  const auto answer = std::make_shared<int>(None);
  const auto button = [answer](const char* words, int means) {
    return SystemDialog::Button{Say(words), [answer, means] { *answer = means; }};
  };
  SystemDialog::Button later = button("Decide later", Later);
  later.leads = true;  // the other two cannot be taken back
  SystemDialog::Show(Say("Two saved games"),
                     Say("You have played on two devices, and one did not know of the other. Which game do you want to "
                         "continue? The other one will be gone.\n\nThis device – {0}\nThe other one – {1}",
                         here, there),
                     later, button("This device", Mine), button("The other one", Theirs));
  co_await Until([answer] { return *answer != None; });
  *chosen = *answer != Later;
  WithMeta([answer] {
    if (*answer == Mine)
      for (const char* key : {keyPendingCheck, keyMissed}) LocalMeta().Delete(key);
    if (*answer == Theirs) LocalMeta().Set(keyPendingCheck, true);
  });
  if (*answer == Mine) PutAboveCloud();
}

}  // namespace StandardModules::SaveSystem::Backends
