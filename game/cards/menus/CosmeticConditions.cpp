#include "game/cards/menus/CosmeticConditions.h"

#include "engine/base/Format.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

namespace {

const PlayerInfoStatic* CardById(int cardId) {
  return Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(cardId) : nullptr;
}

int BestWave() { return UserData::Instance ? UserData::Instance->GetBestWave(RecordCategory::AllTime) : 0; }

template <class Kind>
std::shared_ptr<CosmeticUnlockCondition> MakeCondition(const Json& json, ReadContext& context) {
  auto made = std::make_shared<Kind>();
  if constexpr (engine::detail::Record<Kind>)
    ReadValue(json, *made, context);
  else if (json.size() > 1)  // it has parameters besides "type"
    context.Error("this condition has no FIELDS in CosmeticConditions.h");
  return made;
}
using ConditionMaker = std::shared_ptr<CosmeticUnlockCondition> (*)(const Json&, ReadContext&);

template <class Kind>
std::pair<const UnlockConditions, ConditionMaker> Maker() {
  return {Kind().UnlockCondition(), MakeCondition<Kind>};
}
const std::map<UnlockConditions, ConditionMaker> makers = {
    Maker<CosmeticUnlockAlwaysUnlocked>(), Maker<CosmeticUnlockDefeatBoss>(), Maker<CosmeticUnlockGetCard>(),
    Maker<CosmeticUnlockBuyInShop>(),      Maker<CosmeticUnlockBattlePass>(), Maker<CosmeticUnlockTrophyRoad>(),
    Maker<CosmeticUnlockCoopWaves>(),      Maker<CosmeticUnlockWinGames>(),   Maker<CosmeticUnlockNotUnlockable>(),
    Maker<CosmeticUnlockSpecialEvent>()};

}  // namespace

// --- All conditions

std::string CosmeticUnlockCondition::GetUnlockInfoString() const { return {}; }

std::string CosmeticUnlockCondition::GetCosmeticTypeName() const {
  if (dynamic_cast<const EmoteCosmetic*>(cosmetic)) return SayTagged("txtEmote", "Emote");
  if (dynamic_cast<const AvatarCosmetic*>(cosmetic)) return SayTagged("txtAvatar", "Avatar");
  return {};
}

std::shared_ptr<CosmeticUnlockCondition> CosmeticUnlockCondition::GetUnlockConditionClass(UnlockConditions kind) {
  ReadContext context;
  const ConditionMaker* make = Lookup(makers, kind);
  return make ? (*make)(Json::object(), context) : nullptr;
}

void OwnedUnlockCondition::ReadJson(const Json& json, ReadContext& context) {
  constexpr std::string_view start = "CosmeticUnlock";
  const std::string type = json.value("type", "");
  const auto kind = type.starts_with(start) ? Parse<UnlockConditions>(type.substr(start.size())) : std::nullopt;
  const ConditionMaker* make = kind ? Lookup(makers, *kind) : nullptr;
  if (!make) throw std::runtime_error("no such condition: " + type);
  *this = (*make)(json, context);
}

// --- Each condition

std::optional<int> CosmeticUnlockDefeatBoss::Defeats() const {
  if (bossId < 0 || !UserData::Instance) return {};
  const auto& bosses = UserData::Instance->userDataInfo.userRecords.AllBossRecords;
  const auto boss = bosses.find(bossId);
  if (boss == bosses.end()) return {};
  return boss->second.GetTimesKilled();
}
bool CosmeticUnlockDefeatBoss::ShouldUnlock() const { return Defeats() && *Defeats() >= minDefeats; }
bool CosmeticUnlockDefeatBoss::ShouldAiUnlock() const { return Defeats().value_or(0) > 0; }
std::string CosmeticUnlockDefeatBoss::GetUnlockInfoString() const {
  const std::string name = LocalizationManager::Translate("UnlockCond" + bossName, bossName, XMLDatabase::Data);
  return SayTagged("CosmeticDefeatBoss", "Defeat {0} {1} times to unlock!", name, minDefeats);
}

bool CosmeticUnlockGetCard::ShouldUnlock() const {
  const PlayerInfoStatic* card = CardById(cardId);
  return card && !card->IsLocked();
}
bool CosmeticUnlockGetCard::ShouldAiUnlock() const {
  const PlayerInfoStatic* card = CardById(cardId);
  return UserData::Instance && card && UserData::Instance->Arena() >= card->Arena() - 1 && Random::Value() > 0.5f;
}
std::string CosmeticUnlockGetCard::GetUnlockInfoString() const {
  if (const PlayerInfoStatic* card = CardById(cardId))
    return SayTagged("CosmeticUnlockCard", "Unlock {0} to unlock!", card->Name());
  return SayTagged("CosmeticUnlockCard2", "{0} Locked", GetCosmeticTypeName());
}

bool CosmeticUnlockBuyInShop::ShouldAiUnlock() const { return Random::Value() > 0.8f; }
std::string CosmeticUnlockBuyInShop::GetUnlockInfoString() const {
  return SayTagged("CosmeticBuyInShop", "Find in Shop!");
}

// An opponent with the season pass shows a cosmetic from a pass if it has more than 1000 trophies for each season since
// then, and otherwise with a chance of 10%. But above 2000 trophies, the chance for the current pass is always 50%. The
// passes repeat after about a year, but the player's season number keeps counting, so from then on even the current
// pass counts as old.
bool CosmeticUnlockBattlePass::ShouldAiUnlock() const {
  constexpr int strongTrophies = 2000, trophiesPerSeason = 1000;
  const OpponentProfile* opponent = OpponentProfile::Instance.Get();
  if (!UserData::Instance || !opponent || !opponent->isVip) return false;
  const int seasonsAgo = UserData::Instance->userDataInfo.currentBattlePassSeason - battlePassSeason;
  const float roll = Random::Value();
  if (seasonsAgo == 0 && opponent->trophies > strongTrophies) return roll > 0.5f;
  const int seasons = seasonsAgo == 0 ? 1 : seasonsAgo;  // the current pass counts as one season ago
  return roll > 0.9f || opponent->trophies / seasons > trophiesPerSeason;
}
std::string CosmeticUnlockBattlePass::GetUnlockInfoString() const {
  return SayTagged("CosmeticBattlePass", "Unlock in Season {0}!", SeasonCalendar::NextSeasonWithPass(battlePassSeason));
}

std::string CosmeticUnlockTrophyRoad::GetUnlockInfoString() const {
  return SayTagged("CosmeticTrophyRoad", "Unlock by gaining Trophies!");
}

bool CosmeticUnlockCoopWaves::ShouldUnlock() const { return BestWave() > minWaves; }
bool CosmeticUnlockCoopWaves::ShouldAiUnlock() const { return BestWave() > minWaves / 10; }
std::string CosmeticUnlockCoopWaves::GetUnlockInfoString() const {
  return SayTagged("CosmeticCoopWaves", "Get to {0} Waves in Co-Op to Unlock!", minWaves);
}

int CosmeticUnlockWinGames::Wins() {
  return UserData::Instance ? UserData::Instance->GetVictories(RecordCategory::AllTime) : 0;
}
bool CosmeticUnlockWinGames::ShouldUnlock() const { return Wins() > minWins; }
bool CosmeticUnlockWinGames::ShouldAiUnlock() const { return Wins() > minWins / 2; }
std::string CosmeticUnlockWinGames::GetUnlockInfoString() const {
  return SayTagged("CosmeticWinGames", "Get {0} Wins to Unlock!", minWins);
}

std::string CosmeticUnlockSpecialEvent::GetUnlockInfoString() const {
  return SayTagged("CosmeticSpecialEvent", "Unlocked through Special Event!");
}
