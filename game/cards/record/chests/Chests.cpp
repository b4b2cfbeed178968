#include "game/cards/record/chests/Chests.h"

#include <thread>

#include "engine/base/Format.h"
#include "engine/interface/Image.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(Chests)

namespace {

struct ChestsFile {
  std::vector<ChestInfo> chestsData;
  GoalChestInfo goalChestData;
  DailyDealInfo dailyDealData;
};
FIELDS(ChestsFile, chestsData, goalChestData, dailyDealData)

struct CardRarity {
  int Common = 0, Rare = 0, Epic = 0, Legendary = 0, All = 0;  // 1: chests hold them
};
FIELDS(CardRarity, Common, Rare, Epic, Legendary, All)
struct RarityFile {
  CardRarity cardsRarity;
};
FIELDS(RarityFile, cardsRarity)

// The picture of all types from `first` to `last`.
struct ChestLook {
  ChestType first, last;
  const char* name;
};
constexpr ChestLook chestLooks[] = {
    {ChestType::WoodenChest, ChestType::WoodenChest, "Picnic"},
    {ChestType::SilverChest, ChestType::SilverChest, "Ice"},
    {ChestType::GoldChest, ChestType::GoldChest, "Party"},
    {ChestType::PlatinumChest, ChestType::PlatinumChest, "Deluxe"},
    {ChestType::KingChest, ChestType::KingChest, "Royal"},
    {ChestType::GoalChest, ChestType::GoalChest, "Crowd"},
    {ChestType::SurpriseChest, ChestType::EventChest, "Event"},
    {ChestType::SupportChest, ChestType::SupportChest, "Cheer-Up"},
    {ChestType::LightningChest, ChestType::LightningChest, "Neon"},
    {ChestType::GiantChest, ChestType::GiantChest, "Giant"},
    {ChestType::MagicalChest, ChestType::MagicalChest, "Magic"},
    {ChestType::LegendaryChest, ChestType::SaleLegendaryChest, "Legendary"},
    {ChestType::SuperMagicalChest, ChestType::SuperMagicalChest, "Magic"},
    {ChestType::SuperPlatinumChest, ChestType::SuperPlatinumChest, "Deluxe"},
    {ChestType::SuperKingChest, ChestType::SuperKingChest, "Royal"},
    {ChestType::SaleChest1, ChestType::SaleChest1, "Neon"},
    {ChestType::SaleChest2, ChestType::SaleChest2, "Magic"},
    {ChestType::SaleChest3, ChestType::SaleChest3, "Legendary"},
    {ChestType::SaleChest4, ChestType::SaleChest4, "Deluxe"},
    {ChestType::SaleChest5, ChestType::SaleChest5, "Royal"},
    {ChestType::SaleChest6, ChestType::SaleChest6, "Deluxe"},
    {ChestType::SaleChest7, ChestType::SaleChest7, "Legendary"},
    {ChestType::SaleChest8, ChestType::SaleChest8, "Deluxe"},
    {ChestType::MetaChest, ChestType::BeamChest, "Magic"},
    {ChestType::NovaChest, ChestType::NukeChest, "Legendary"},
    {ChestType::HalloweenChest, ChestType::HalloweenChest, "Royal"},
    {ChestType::LegendaryDealChestI, ChestType::LegendaryDealChestI, "Legendary"},
    {ChestType::LegendaryDealChestII, ChestType::LegendaryDealChestII, "Magic"},
    {ChestType::LegendaryDealChestIII, ChestType::LegendaryDealChestIII, "Deluxe"},
    {ChestType::BoxingDayChestI, ChestType::BoxingDayChestI, "Legendary"},
    {ChestType::BoxingDayChestII, ChestType::BoxingDayChestII, "Magic"},
    {ChestType::BoxingDayChestIII, ChestType::BoxingDayChestIII, "Deluxe"},
    {ChestType::MetaChestI, ChestType::MetaChestI, "Magic"},
    {ChestType::NukeChestI, ChestType::LegendaryPopupChest3, "Legendary"},
    {ChestType::EpicPopupPack1, ChestType::EpicPopupPack3, "Magic"},
    {ChestType::CoinPopupPack1, ChestType::CoinPopupPack4, "Event"},
    {ChestType::TrophyRewardChest, ChestType::TrophyRewardChest, "Road"},
    {ChestType::MolotovChest, ChestType::MolotovChest, "Magic"},
    {ChestType::LegendaryAttackChest, ChestType::Lv10BallistaChest, "Legendary"},
    {ChestType::TutorialLightningChestFirst, ChestType::TutorialLightningChest, "Neon"},
};
static_assert(CountUpTo<ChestType::Lv10BallistaChest>() == 66, "which picture does the new type have?");

std::string WithoutSpaces(std::string text) {
  std::erase(text, ' ');
  return text;
}

// A text from the content's table of names, or `english` while there are no translations.
std::string NameByTag(const std::string& tag, const std::string& english) {
  if (!LocalizationManager::IsActive()) return english;
  return LocalizationManager::Instance()->GetTextWithTag(tag, XMLDatabase::Data);
}

// tools/cards/data writes this tag for each type in the catalogue.
std::string NameTag(ChestType type) { return Format("Chest{0}", int(type)); }

std::vector<int> MergeUnique(std::vector<int> ids, const std::vector<int>& more) {
  ids.insert(ids.end(), more.begin(), more.end());
  std::vector<int> unique;
  for (const int id : ids)
    if (!std::ranges::count(unique, id)) unique.push_back(id);
  return unique;
}

}  // namespace

struct Chests::Catalogue {
  ChestsFile file;
  std::map<ChestType, std::vector<ChestInfo*>> chestInventory;  // of each type, in the order of the file
};

std::string GoalChestInfo::ChestName() const { return NameByTag(WithoutSpaces(chestName), chestName); }
int GoalChestInfo::Target() const { return chestTarget > 0 ? chestTarget : Chests::GOAL_CHEST_TARGET; }
// A cooldown of 0 hours is valid, so only the target tells whether the content has these values.
int GoalChestInfo::Cooldown() const { return chestTarget > 0 ? chestCooldown : Chests::defaultGoalCooldown; }

Chests::Chests() = default;
Chests::~Chests() = default;

void Chests::OnCreate() {
  Singleton::OnCreate();
  LoadChestsData();
}

void Chests::LoadChestsData() {
  if (!AssetManager::Available()) return LogError("[Chests] There is nobody to load the chests.");
  AssetManager* assets = AssetManager::instance();
  const TextAsset chests = assets->LoadChestData();
  if (chests && !chests->empty()) {
    loading = LoadTask::Run([text = *chests] {
      auto read = std::make_shared<Catalogue>();
      FromText(text, "chestsNew", read->file);
      for (ChestInfo& chest : read->file.chestsData) read->chestInventory[chest.chestType].push_back(&chest);
      return read;
    });
    if (QvGameManager* manager = QvGameManager::IfAvailable())
      manager->WaitFor([task = loading] { return task.Done(); });
  } else {
    LogError("Chest json file is either missing or empty.");
  }

  const TextAsset rarities = assets->LoadRarityData();
  if (rarities && !rarities->empty())
    typeOfCards = ReadCardRarityData(*rarities, typeOfCards);
  else
    LogError("Chest card rarity json file is either missing or empty.");
}

CardType Chests::ReadCardRarityData(const std::string& json, CardType known) {
  RarityFile file;
  try {
    FromText(json, "Rarity", file);
  } catch (const std::exception& error) {
    LogError("Exception while reading chest json file : {}", error.what());
    return known;
  }
  const CardRarity& rarity = file.cardsRarity;
  if (rarity.All == 1) return CardType::All;
  const std::pair<int, CardType> choices[] = {{rarity.Common, CardType::Common},
                                              {rarity.Rare, CardType::Rare},
                                              {rarity.Epic, CardType::Epic},
                                              {rarity.Legendary, CardType::Legendary}};
  int chosen = int(known);
  for (const auto& [included, type] : choices)
    if (included == 1) chosen |= int(type);
  return CardType(chosen);
}

Chests::Catalogue& Chests::Read() {
  if (loading) {
    // Only a very early call has to wait, for a few milliseconds.
    while (!loading.Done()) std::this_thread::yield();
    if (loading.Succeeded())
      catalogue = loading.Value();
    else
      LogError("Exception while reading chest json file : {}", loading.Error());
    loading = {};
  }
  if (!catalogue) catalogue = std::make_shared<Catalogue>();
  return *catalogue;
}

ChestInfo* Chests::GetChestInfo(ChestType chestType, int arenaID) {
  const std::vector<ChestInfo*>* definitions = Lookup(Read().chestInventory, chestType);
  if (!definitions) return nullptr;
  const auto found = std::ranges::find(*definitions, arenaID, &ChestInfo::arena);
  return found == definitions->end() ? definitions->back() : *found;
}

ChestInfo* Chests::GetChestInfo(ChestType chestType) {
  const std::vector<ChestInfo*>* definitions = Lookup(Read().chestInventory, chestType);
  return definitions ? definitions->front() : nullptr;
}

ChestInfo* Chests::FindByName(const std::string& typeName, int arenaID) {
  const std::optional<ChestType> type = Parse<ChestType>(typeName);
  if (!type) return nullptr;
  Chests* chests = Instance();
  return chests ? chests->GetChestInfo(*type, arenaID) : nullptr;
}

const GoalChestInfo& Chests::GetGoalChestInfo() { return Read().file.goalChestData; }
const DailyDealInfo& Chests::GetDailyDealInfo() { return Read().file.dailyDealData; }

ChestType Chests::ParseChestType(const std::string& name) {
  const std::optional<ChestType> type = Parse<ChestType>(name);
  if (!type) throw std::invalid_argument("Requested value '" + name + "' was not found.");
  return *type;
}

std::string Chests::GetChestNameFromType(ChestType type) {
  const std::string name = NameByTag(NameTag(type), "");
  if (!name.empty()) return name;
  std::string spaced;  // "GoldChest" becomes "Gold Chest"
  for (const char letter : NameOf(type)) {
    if (std::isupper(uint8_t(letter)) && !spaced.empty() && std::islower(uint8_t(spaced.back()))) spaced += ' ';
    spaced += letter;
  }
  return spaced;
}

std::string Chests::ChestName(const ChestInfo& chestInfo) {
  const std::string name = NameByTag(NameTag(chestInfo.chestType), chestInfo.chestName);
  return name.empty() ? NameByTag(WithoutSpaces(chestInfo.chestName), chestInfo.chestName) : name;
}

std::string Chests::GetChestSprite(ChestType chestType, bool open) {
  for (const ChestLook& look : chestLooks)
    if (look.first <= chestType && chestType <= look.last)
      return Format("cards/chests/{0}_{1}", look.name, open ? "open" : "closed");
  return "";
}

Image* Chests::SetChestSprite(ChestType chestType, Image* image) {
  const std::string path = GetChestSprite(chestType);
  if (image && !path.empty()) image->picture = Texture::Load(path);
  return image;
}

std::vector<int> Chests::CurrentEmotes(const ChestInfo& chestInfo) {
  return MergeUnique(chestInfo.emotes, chestInfo.bonusEmotes);
}

std::vector<int> Chests::CurrentAvatars(const ChestInfo& chestInfo) {
  return MergeUnique(chestInfo.avatars, chestInfo.bonusAvatars);
}

bool Chests::CanBeOpened() { return UserData::FinishedLoading() && Inventory::FinishedLoading(); }

void Chests::OpenChest(ChestInfo& chestInfo, int arenaId, bool giveRuby, ChestOrigin origin,
                       const std::string& chestOriginSuffix, int numTimes) {
  if (!CanBeOpened()) return LogError("[Chests] A chest was to be opened before the player's cards have loaded.");
  UserData& user = *UserData::Instance;
  for (const int emote : CurrentEmotes(chestInfo))
    if (user.UnlockEmote(emote, /*grantRewardIfDuplicate*/ true))
      CosmeticResources::PlayerStatEmotePurchase(chestInfo.shopPrice, emote);
  for (const int avatar : CurrentAvatars(chestInfo)) user.UnlockAvatar(avatar, /*grantRewardIfDuplicate*/ true);
  // Must come after emotes and avatars: if the rewards are shown at once, this call clears the chest's bonus cosmetics.
  Inventory::Instance()->AddCardsAtRandom(chestInfo, giveRuby, chestInfo.chestType, arenaId, typeOfCards, origin,
                                          chestOriginSuffix, numTimes);
  OnOpened.Raise(origin, numTimes);
  // Given only once, however many chests are opened.
  if (chestInfo.eventTickets > 0) user.Give(UserData::Currency::Tickets, chestInfo.eventTickets);
}

void Chests::ResetBonusCosmetics(ChestInfo& chestInfo) {
  chestInfo.bonusEmotes.clear();
  chestInfo.bonusAvatars.clear();
}

void Chests::RemoveChestCost(ChestOrigin chestOrigin, int amountOfChests) {
  if (chestOrigin != ChestOrigin::GoalChest) throw std::out_of_range("chestOrigin");
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  prefs.SetGoalTarget(prefs.GoalTarget() - amountOfChests * Instance()->GetGoalChestInfo().Target());
  QvPrefs::SetInt(goalCoolingKey, 1);
  QvPrefs::SetString(goalOpenedKey, std::to_string(GameClock::UtcNowTicks()));
}

int Chests::GetMaxChests(ChestOrigin chestOrigin) {
  if (chestOrigin != ChestOrigin::GoalChest) return 0;
  const int points = PlayerPrefsHandler::Instance()->GoalTarget();
  return std::min(MAX_CHESTS_AT_ONCE, points / Instance()->GetGoalChestInfo().Target());
}
