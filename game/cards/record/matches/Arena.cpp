#include "game/cards/record/matches/Arena.h"

#include "engine/assets/Content.h"
#include "engine/base/EveryField.h"
#include "engine/base/Format.h"
#include "engine/draw/Texture.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(Arena)

FIELDS(ArenaSettings, skipArenaScreen, showMatchPopup, showCoopMode, randomTrophyGrant, torvinArenaScreen,
       showTrophyPass, showArenaLevel, showMainMenuSlot, showChests, showLuckyDrop, showQuests, trophyWinMax,
       trophyWinMin, trophyLoseMax, trophyLoseMin, trophyMatchMakingRange, playButtonText, overridePlayButtonImg,
       showSeasons, showBattleHistory, showLeaderboard, showUpdateNotes, showCommunity, showAvatar, showEmotes,
       showPromoCodes, showDailyCheckIn, hidePlayButton, hideFreeChests, stopTrophiesAboveArenaMax)
static_assert(engine::ListsEveryField<ArenaSettings, 2>(), "all but isMultiplayer and chestAnchor are listed");

namespace {

// The file of the catalogue. Two settings have different names there.
struct ArenaCatalog : ArenaSettings {
  std::vector<ArenaInfo> arena;
  bool multiplayer = false;
  int chestsAnchor = 0;
};
FIELDS_OF(ArenaCatalog, ArenaSettings, arena, multiplayer, chestsAnchor)

}  // namespace

std::string ArenaInfo::Name() const {
  return LocalizationManager::Translate("Arena" + std::to_string(id), name, XMLDatabase::Data);
}
std::string ArenaInfo::Line() const {
  return LocalizationManager::Translate(fmt::format("Arena{}Line", id), displayName, XMLDatabase::Data);
}

void Arena::OnCreate() {
  if (instance && instance != this) return;
  instance = this;
  AssetManager* assets = AssetManager::IfAvailable();
  const auto text = assets ? assets->LoadArenaData() : Content::Read("resources/Data/arena.json");
  if (!text) return LogError("[Arena] There is no catalogue of arenas");
  ArenaCatalog catalogue;
  FromText(*text, "arena", catalogue);
  static_cast<ArenaSettings&>(*this) = catalogue;
  isMultiplayer = catalogue.multiplayer;
  chestAnchor = catalogue.chestsAnchor;
  arenas = std::move(catalogue.arena);
}

const ArenaInfo& Arena::GetArenaInfo(int arenaId) {
  static const ArenaInfo none;
  const auto find = [this](int id) {
    return std::find_if(arenas.begin(), arenas.end(), [id](const ArenaInfo& arena) { return arena.id == id; });
  };
  auto found = find(std::max(arenaId, 0));
  if (found == arenas.end() && UserData::Instance) {
    UserData::Instance->SetArena(GetHighestPlayableArenaId());
    found = find(UserData::Instance->Arena());
  }
  if (found != arenas.end()) return *found;
  return arenas.empty() ? none : arenas.front();
}

std::string Arena::OpensAt(const ArenaInfo& arena) const {
  if (IsComingSoon(arena)) return SayTagged("txtOpensOneDay", "Coming soon");
  return Format("<sprite=trophy> {0:N0}", arena.trophyMin);
}

int Arena::GetCurrentArenaLevel(int trophies) const {
  for (size_t i = 1; i < arenas.size(); ++i)  // the first arena is always open
    if (arenas[i].trophyMin > trophies) return int(i) - 1;
  return int(arenas.size()) - 1;
}

int Arena::GetCurrentArenaTrophy(int trophies) const {
  return arenas.empty() ? 0 : arenas[GetCurrentArenaLevel(trophies)].trophyMin;
}

int Arena::GetNextArenaTrophy(int trophies) const {
  for (const ArenaInfo& arena : arenas)
    if (arena.trophyMin > trophies) return arena.trophyMin;
  return arenas.empty() ? 0 : arenas.back().trophyMin;
}

int Arena::GetHighestPlayableArenaId() const {
  const UserData* user = UserData::Instance.Get();
  if (!user) return 0;
  int highest = 0;
  for (size_t i = 0; i < arenas.size(); ++i)
    if (int(i) <= user->Arena() && user->FreemiumCurrency() >= arenas[i].betAmount &&
        user->TotalTrophies() >= arenas[i].trophyMin)
      highest = int(i);
  return highest;
}

int Arena::GetMatchMakingRange(int arenaId) const {
  return size_t(arenaId) < arenas.size() ? int(trophyMatchMakingRange * float(arenas[arenaId].trophyMax)) : 0;
}

std::shared_ptr<Texture> Arena::GetArenaIcon(int arenaId) {
  if (!instance || instance->arenas.empty()) return nullptr;
  const int last = int(instance->arenas.size()) - 1;
  return AssetManager::GetSprite("Sprites/Arenas/" + instance->arenas[std::clamp(arenaId, 0, last)].image);
}

std::shared_ptr<Texture> Arena::GetArenaView(const ArenaInfo& arena) {
  std::shared_ptr<Texture> view;
  Guard("[Arena]", [&] { view = Texture::Load("cards/arenas/" + arena.image + "_view"); });
  return view;
}

std::string Arena::GetBannedPlayersInRosterMsg(const MatchupList& playerRoster, const std::string& disabledIdsJson) {
  std::vector<int> disabled;
  try {
    FromText(disabledIdsJson, "DisabledPlayerStaticInfoIDs", disabled);
  } catch (const std::exception& error) {
    LogError("[Arena] {}", error.what());
  }
  for (int id : disabled)
    for (const auto& [card, state] : playerRoster)
      if (card->id == id)
        return SayTagged("txtTowerDisabled", "{0} is temporarily disabled. Please remove it from your Roster!",
                         card->Name());
  return {};
}

// The stored number of wins belongs to the day of the last win.
bool Arena::NextWinPays() {
  const UserData* user = UserData::Instance.Get();
  return !user || user->DailyWinCount() < UserData::maxDailyWinCount ||
         Renewal::NextDay(user->userDataInfo.dailyWinTimestampTicks).Due();
}
