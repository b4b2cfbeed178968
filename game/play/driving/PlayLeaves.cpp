// Steps for play scripts that continue after a restart, in NAME.2.play:
//   leaves          stores what the player has and has chosen; the last step before a restart
//   finds           fails if any of it is different after the restart
#include "engine/draw/View.h"
#include "engine/platform/Files.h"
#include "engine/play/PlayScript.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/LocalizationManager.h"

namespace {

using Snapshot = std::map<std::string, std::string>;

void AddSettings(Snapshot& snapshot) {
  const AudioManager& audio = *AudioManager::instance;
  snapshot["the language"] = LocalizationManager::Instance()->CurrentLanguage().languageName;
  snapshot["the steering"] = NameOf(VKX_Settings::Instance().mobileController);
  snapshot["the graphics"] = std::to_string(View::Quality());
  snapshot["the sound"] = fmt::format("{}, music {}, effects {}", Sound::volume, !audio.MuteMusic(), !audio.MuteSFX());
}

void AddProgress(Snapshot& snapshot, const PlayerInfo& player) {
  for (const MissionMarkerType kind : {MissionMarkerType::Story, MissionMarkerType::Boss, MissionMarkerType::Grind})
    snapshot["missions"] += fmt::format("{} ", player.GetMissionProgress(player.CurrentZoneId(), kind));
  snapshot["the event"] =
      fmt::format("tried {}, won {}", player.CurrentEventAttempted(), player.CurrentEventCompleted());
  snapshot["the pass"] = fmt::format("{}, {} points, {} claimed", RacePassDataManager::PlayerHasPass(),
                                     player.RacePassExperience(), player.userData->claimedRacePassItems->size());
  snapshot["the free crate"] = std::to_string(CratesSystem::Instance()->IsFreeCrateAvailable(/*bronze*/ 0));
  auto& quests = static_cast<RovantaQuestsSystem&>(*RovantaQuestsSystem::Instance());
  for (const auto& quest : quests.GetCurrentDailyQuests())
    snapshot["the quests"] +=
        fmt::format("{}: {}{} ", quest->QuestID, quests.IsDailyQuestProgressCompleted(quest->QuestID),
                    quests.IsDailyQuestRewardsAccepted(quest->QuestID));
}

// Leaves out gas, which refills over time.
Snapshot TakeSnapshot(const PlayerInfo& player) {
  const PlayerData& data = *player.userData;
  Snapshot snapshot;
  snapshot["the purse"] =
      fmt::format("{} coins, {} diamonds, {} tries", player.Coin(), player.Diamond(), player.EventAttempts());
  snapshot["the keys"] = fmt::format("{} {} {}", player.BronzeKey(), player.SilverKey(), player.GoldKey());
  snapshot["the name"] = player.Nickname();
  snapshot["the car"] = std::to_string(player.CurrentCarId());
  snapshot["the stands"] = fmt::format("{}", fmt::join(data.currentDisplayCarIds.Get(), " "));
  snapshot["the cars"] = std::to_string(data.ownedCars->size());
  snapshot["the mods"] = std::to_string(data.unusedBonusParts->size());
  snapshot["the paints"] = fmt::format("{}", fmt::join(data.ownedSkins.Get(), " "));
  for (const CarSaveData& car : data.ownedCars.Get()) {
    const Skins::SkinInfo* paint = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(car.carId);
    snapshot[fmt::format("car {}", car.carId)] =
        fmt::format("{} of it, {} stars, {} nitro, {}", car.quantityOwned, car.TotalCarLevel(), car.nosAmount,
                    paint ? paint->guid : "");
  }
  AddSettings(snapshot);
  AddProgress(snapshot, player);
  return snapshot;
}

std::filesystem::path SnapshotFile() { return Files::DataFolder() / "left.json"; }

const PlayVerb leavesVerb("leaves", [](PlayStep&) {
  Files::Write(SnapshotFile(), JsonText(ToJson(TakeSnapshot(*PlayerInfo::Instance()))));
  return true;
});

const PlayVerb findsVerb("finds", [](PlayStep&) {
  Snapshot before;
  FromText(Files::Read(SnapshotFile()).value_or("{}"), "left.json", before);
  if (before.empty()) throw std::runtime_error("nothing was left");
  const Snapshot now = TakeSnapshot(*PlayerInfo::Instance());
  for (const auto& [what, was] : before)
    if (const std::string is = LookupOr(now, what, ""); is != was)
      throw std::runtime_error(fmt::format("{}: {}, and before the restart {}", what, is, was));
  return true;
});

}  // namespace
