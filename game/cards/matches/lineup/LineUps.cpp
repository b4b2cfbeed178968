#include "game/cards/matches/lineup/LineUps.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/controller/LosingStreak.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/streets/StreetMatch.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/rooms/RoomMessages.h"

REGISTER(LineUps)

namespace {

struct BracketCatalogue {
  std::vector<TrophyMatchmakingInfo> trophyMatchmaking;
};
FIELDS(BracketCatalogue, trophyMatchmaking)

using Entry = MatchupList::value_type;

// The starter cards, which both sides play in the guided matches if content defines no trophy brackets. The last two
// ids have no card so far; a card that gets one of them will be played as well.
const std::vector<int> tutorialCards = {0, 8, 16, 24, 32, 40, 48};

// The types of cards, as devices in a room exchange them. The last two have no cards so far.
constexpr std::string_view announcedTypes[] = {"Striker",  "Forward",    "RightWing", "LeftWing",
                                               "Midfield", "Goalkeeper", "Defense"};
static_assert(std::equal(StreetMatch::cardTypes.begin(), StreetMatch::cardTypes.end(), announcedTypes));

// The first card of a type in the player's line-up, or nullptr.
const PlayerInfoStatic* InLineUp(std::string_view type) {
  if (!Inventory::FinishedLoading()) return nullptr;
  const CardList* places = Lookup(Inventory::Instance()->roster(), std::string(type));
  return places && !places->empty() ? places->front() : nullptr;
}

Entry AsOwned(const PlayerInfoStatic* card) { return {card, {.cardLevel = card->Level()}}; }

Entry WithinLevels(const PlayerInfoStatic* card, int level) {
  return {card, {.cardLevel = std::clamp(level, 0, std::max(card->GetMaxLevel() - 1, 0))}};
}

// Skips unknown cards, and clamps levels to those that the card has.
void AppendKnown(MatchupList& list, const std::vector<int>& ids, const std::vector<int>& levels) {
  for (size_t i = 0; i < std::min(ids.size(), levels.size()); ++i)
    if (const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(ids[i]))
      list.push_back(WithinLevels(card, levels[i]));
}

// The card of that type that a player has announced to the room, or else the fallback.
Entry AnnouncedCard(const rooms::RoomPlayer* player, const Entry& fallback) {
  const std::string& type = fallback.first->type;
  int id = -1, level = 0;
  if (!player || !player->properties.contains(type) || !FromJson(player->properties[type], id).empty()) return fallback;
  const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(id);
  if (!card || card->type != type) return fallback;
  if (const Json announcedLevel = player->properties.value(type + "_level", Json(0));
      !FromJson(announcedLevel, level).empty())
    level = 0;
  return WithinLevels(card, level);
}

}  // namespace

void LineUps::OnCreate() {
  if (!Instance) Instance = this;
}

const std::vector<TrophyMatchmakingInfo>& LineUps::Brackets() {
  StandardModule::AssetManager* assets = AssetManager::IfAvailable();
  if (!trophyMatchmakings.empty() || !assets) return trophyMatchmakings;
  if (const auto text = assets->LoadTrophyMatchmakingData()) {
    BracketCatalogue catalogue;
    FromText(*text, "trophyMatchmaking", catalogue);
    trophyMatchmakings = std::move(catalogue.trophyMatchmaking);
  }
  return trophyMatchmakings;
}

MatchupList LineUps::GetUserRoster() const {
  MatchupList list;
  for (const std::string_view type : StreetMatch::cardTypes)
    if (const PlayerInfoStatic* card = InLineUp(type)) list.push_back(AsOwned(card));
  return list;
}

// The other device reads the cards in GenerateMultiplayerMatchup(), and the rest in OpponentSetup.cpp.
Json LineUps::CreateUserPhotonLoadoutHash() const {
  Json table = Json::object();
  for (const std::string_view type : announcedTypes) {
    const PlayerInfoStatic* card = InLineUp(type);
    if (!card) continue;
    table[std::string(type)] = card->id;
    table[std::string(type) + "_level"] = card->Level();
  }
  if (const UserData* user = UserData::Instance.Get()) {
    table["ExpLevel"] = user->CurrentExperienceLevel();
    table["Arena"] = user->Arena();
  }
  return table;
}

MatchupList LineUps::GenerateMatchup(MatchType setMatchType, const ArenaInfo& currentArena) {
  const bool byTrophies = !Brackets().empty();
  Log("{} Matchmaking {}", byTrophies ? "Trophy" : "Default", NameOf(setMatchType));
  const UserData* user = UserData::Instance.Get();
  if (setMatchType == MatchType::Rematch)
    return GameController::Instance ? GameController::Instance->Matchup() : MatchupList();
  if (GameController::IsMultiplayerMatchtype(setMatchType)) return GenerateMultiplayerMatchup();
  if (byTrophies) {
    MatchupList list = GenerateMatchupLevelUsingTrophies(user ? user->TotalTrophies() : 0);
    if (setMatchType == MatchType::New) LosingStreak::WeakenOpponent(list);
    return list;
  }
  if (IsOneOf(setMatchType, {MatchType::Tutorial, MatchType::Tutorial2})) return GenerateTutMatchupLevel();
  return GenerateMatchupLevel(CreateMatchupDifficulty(user ? user->WinRatio() : 50, currentArena));
}

MatchupList LineUps::GenerateMatchupLevelUsingTrophies(int opponentTrophies) {
  // Used if no bracket contains these trophies.
  TrophyMatchmakingInfo bracket{.startersAllowed = true, .startersOnly = true, .maxRarity = "Epic"};
  for (const TrophyMatchmakingInfo& info : Brackets()) {
    if (opponentTrophies < info.trophyBracketMin || opponentTrophies > info.trophyBracketMax) continue;
    bracket = info;
    tuningBucket = info.id;
    statSuppressor = info.statSuppressor;
    tuningVersion = info.tuningVersion;
    enemyTrophyDeviation = info.enemyTrophyDeviation;
  }

  MatchupList player = GetUserRoster(), opponent;
  for (const auto& [own, state] : player) {
    Entry made = MakeCard(bracket, own->type, opponent);
    opponent.push_back(made.first ? made : Entry{own, state});
  }
  player.insert(player.end(), opponent.begin(), opponent.end());
  return player;
}

Entry LineUps::MakeCard(const TrophyMatchmakingInfo& bracket, const std::string& type, const MatchupList& used) const {
  const int highest = RarityRank(bracket.maxRarity);  // −1 = any rarity
  const bool startersFit = bracket.startersAllowed || bracket.startersOnly;
  CardList fitting, ofAnyRarity;
  for (const PlayerInfoStatic* card : Inventory::Instance()->playerInfoStatic) {
    const bool taken = std::any_of(used.begin(), used.end(), [&](const Entry& entry) { return entry.first == card; });
    if (card->type != type || taken || card->Arena() < bracket.cardArenaMin || card->Arena() > bracket.cardArenaMax)
      continue;
    const bool allowed = card->starter ? startersFit : !bracket.startersOnly;
    if (!allowed) continue;
    ofAnyRarity.push_back(card);
    if (highest < 0 || RarityRank(card->rarity) <= highest) fitting.push_back(card);
  }
  const CardList& candidates = fitting.empty() ? ofAnyRarity : fitting;
  if (candidates.empty()) return {};

  const PlayerInfoStatic* card = Random::OneOf(candidates);
  const std::pair<int, int> levels[] = {{bracket.commonLevelMin, bracket.commonLevelMax},
                                        {bracket.rareLevelMin, bracket.rareLevelMax},
                                        {bracket.epicLevelMin, bracket.epicLevelMax},
                                        {bracket.legendaryLevelMin, bracket.legendaryLevelMax}};
  static_assert(std::size(levels) == std::size(cardRarities));  // in the same order
  const int rank = RarityRank(card->rarity);
  int level = 0;
  if (!card->IsNeverUpgradable() && rank >= 0) level = Random::Range(levels[rank].first, levels[rank].second + 1);
  return {card, {.cardLevel = level}};
}

MatchupList LineUps::GenerateMultiplayerMatchup() {
  // These cards are fallbacks for those that a player hasn't announced correctly.
  MatchupList list = GenerateMatchupLevelUsingTrophies(UserData::Instance ? UserData::Instance->TotalTrophies() : 0);
  // The player's half uses the announced cards, too: the line-up may have changed since, and both devices have to
  // compute the same match.
  const size_t half = list.size() / 2;
  for (size_t i = 0; i < list.size(); ++i)
    list[i] = AnnouncedCard(i < half ? QvPhotonManager::ThisPlayer() : QvPhotonManager::OtherPlayer(), list[i]);
  return list;
}

MatchupList LineUps::GenerateMatchupFromIDs(const std::vector<int>& opponentIDs,
                                            const std::vector<int>& opponentLevels) {
  MatchupList list = GetUserRoster();
  AppendKnown(list, opponentIDs, opponentLevels);
  return list;
}

MatchupList LineUps::GenerateMatchupFromIDs(const std::vector<int>& playerIDs, const std::vector<int>& playerLevels,
                                            const std::vector<int>& opponentIDs,
                                            const std::vector<int>& opponentLevels) {
  MatchupList list;
  AppendKnown(list, playerIDs, playerLevels);
  AppendKnown(list, opponentIDs, opponentLevels);
  return list;
}

int LineUps::GenerateOpponentTrophies() {
  const int own = UserData::Instance ? UserData::Instance->TotalTrophies() : 0;
  int trophies = 0;
  for (const TrophyMatchmakingInfo& bracket : Brackets())
    if (own >= bracket.trophyBracketMin && own <= bracket.trophyBracketMax)
      trophies = std::max(0, own + Random::Range(-bracket.enemyTrophyDeviation, bracket.enemyTrophyDeviation + 1));
  return trophies;
}

MatchupList LineUps::GenerateTutMatchupLevel() const {
  const std::vector<int> levels(tutorialCards.size());
  MatchupList list;
  AppendKnown(list, tutorialCards, levels);
  AppendKnown(list, tutorialCards, levels);
  return list;
}

ValuedMatchup LineUps::GenerateTutMatchup() const {
  ValuedMatchup list;
  for (const auto& [card, state] : GenerateTutMatchupLevel()) list.push_back({card, card->CurrentOverall()});
  return list;
}
