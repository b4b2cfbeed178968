// Which line-ups of the content are meant for which arena. Not used so far: the content has none.
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/QvNetworkUtils.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

struct LoadoutCatalogue {
  std::vector<TrophyMatchmakingLoadout> trophyLoadout;
};
FIELDS(LoadoutCatalogue, trophyLoadout)

constexpr int mostArenas = 1000;  // keeps a wrong number in content from using up the memory

// The line-ups for this run of the event, or those for all runs if it has none of its own.
StandardModule::TextAsset LoadoutOfEvent(StandardModule::AssetManager& assets, int specialEventID) {
  const std::string name = fmt::format("_{}", NameOf(EventID(specialEventID)));
  const int run = UserData::Instance ? UserData::Instance->SpecialEventUniqueEventID(EventID(specialEventID)) : -1;
  if (run >= 0)
    if (StandardModule::TextAsset text =
            assets.LoadSpecialEventLoadout(specialEventID, fmt::format("{}_{}", name, run)))
      return text;
  if (StandardModule::TextAsset text = assets.LoadSpecialEventLoadout(specialEventID, name)) return text;
  QvNetworkUtils::YeetMessageToAlertsChannel(
      fmt::format("Assetbundle for specialevent {} not found - AssetBundlesReady? {}", specialEventID,
                  StandardModule::AssetManager::AssetBundlesReady() ? "True" : "False"));
  return {};
}

}  // namespace

std::vector<std::vector<TrophyMatchmakingLoadout>> LineUps::LoadLoadoutCatalog(MatchType matchType,
                                                                               int specialEventID) {
  StandardModule::AssetManager* assets = AssetManager::IfAvailable();
  if (!assets) return {};
  StandardModule::TextAsset text;
  if (matchType == MatchType::SpecialEvent)
    text = LoadoutOfEvent(*assets, specialEventID);
  else
    text = matchType == MatchType::Coop ? assets->LoadTrophyMatchmakingLoadoutCoop()
                                        : assets->LoadTrophyMatchmakingLoadout();
  LoadoutCatalogue catalogue;
  if (!text || !Guard("[LineUps] loadouts", [&] { FromText(*text, "trophyLoadout", catalogue); })) return {};

  std::vector<std::vector<TrophyMatchmakingLoadout>> byArena;
  for (const TrophyMatchmakingLoadout& loadout : catalogue.trophyLoadout) {
    const int last = std::min(loadout.expectedArenaMax, mostArenas);
    if (last >= int(byArena.size())) byArena.resize(size_t(last) + 1);
    for (int arena = std::max(loadout.expectedArenaMin, 0); arena <= last; ++arena) byArena[arena].push_back(loadout);
  }
  return byArena;
}
