#include "game/cards/record/PlayerInfoStatic.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventRosterInventory.h"  // up: asks the open window for its line-up
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

struct RarityLook {
  const char *rarity, *tag, *icon;
};
constexpr RarityLook rarityLooks[] = {{"Common", "txtCommon", "<sprite=10>"},
                                      {"Rare", "txtRare", "<sprite=11>"},
                                      {"Epic", "txtEpic", "<sprite=8>"},
                                      {"Legendary", "txtLegendary", "<sprite=9>"}};
static_assert(std::size(rarityLooks) == std::size(cardRarities));

const RarityLook& LookOf(const std::string& rarity) {  // an unknown rarity looks common
  const auto* found = std::ranges::find(rarityLooks, rarity, &RarityLook::rarity);
  return found == std::end(rarityLooks) ? rarityLooks[0] : *found;
}

// The player's progress with a card; null if there is no Inventory.
PlayerInfoDynamic* StateOf(const PlayerInfoStatic& card) {
  const Inventory* inventory = Inventory::IfAvailable();
  return inventory ? LookupOr(inventory->playerInfoDynamicDictionary, card.id, nullptr) : nullptr;
}

template <class T>
void ChangeState(const PlayerInfoStatic& card, T PlayerInfoDynamic::* member, T value) {
  PlayerInfoDynamic* state = StateOf(card);
  if (!state) return;
  state->*member = std::move(value);
  Inventory::Instance()->SavePlayerInfoDynamicCatalog();
}

const InventoryItemUpgrade* UpgradesOf(const PlayerInfoStatic& card) {
  const Inventory* inventory = Inventory::IfAvailable();
  return inventory ? Lookup(inventory->upgradeInfo.data, card.rarity) : nullptr;
}

int Entry(const std::vector<int>& values, int index) {
  return index >= 0 && size_t(index) < values.size() ? values[index] : 0;
}

bool SeasonHasStarted(int season) {
  return AssetManager::AssetBundlesReady() && ProjectControl::GetCurrentSeasonOffset() >= season;
}

}  // namespace

std::string RarityIcon(const std::string& rarity) { return LookOf(rarity).icon; }

int RarityRank(const std::string& rarity) {
  const auto* found = std::ranges::find(cardRarities, rarity);
  return found == std::end(cardRarities) ? -1 : int(found - std::begin(cardRarities));
}

std::string PlayerInfoStatic::Name() const {
  return LocalizationManager::Translate(fmt::format("PIS{}Name", id), name, XMLDatabase::PlayerInfoStatic);
}

std::string PlayerInfoStatic::Description3() const {
  return LocalizationManager::Translate(fmt::format("PIS{}Desc3", id), description3, XMLDatabase::PlayerInfoStatic);
}

std::string PlayerInfoStatic::Rarity() const { return SayTagged(LookOf(rarity).tag, rarity); }

std::string PlayerInfoStatic::RarityIconString() const { return RarityIcon(rarity); }

std::string PlayerInfoStatic::Picture() const { return fmt::format("Sprites/Players/{}_{}", type, id); }

std::string PlayerInfoStatic::Icon() const { return fmt::format("Sprites/Icons/{}_{}_Icon", type, id); }

bool PlayerInfoStatic::NonDiscoverable() const { return nonDiscoverable || !SeasonHasStarted(discoverableSeason); }

bool PlayerInfoStatic::VipNonDiscoverable() const {
  return vipNonDiscoverable || !SeasonHasStarted(vipDiscoverableSeason);
}

bool PlayerInfoStatic::IsNonDiscoverable(bool discoverVipCards) const {
  const bool hasPass = UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  return hasPass || discoverVipCards ? VipNonDiscoverable() : NonDiscoverable();
}

bool PlayerInfoStatic::VIPExclusive() const { return NonDiscoverable() && !VipNonDiscoverable(); }

int PlayerInfoStatic::Arena() const { return VIPExclusive() ? 0 : arena; }

bool PlayerInfoStatic::IsLocked() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  return !state || state->isLocked;
}

void PlayerInfoStatic::SetIsLocked(bool value) const { ChangeState(*this, &PlayerInfoDynamic::isLocked, value); }

bool PlayerInfoStatic::IsNew() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  return state && state->isNew;
}

bool PlayerInfoStatic::WasJustUnlocked(int copies) const {
  return IsNew() && Level() == 0 && CardCount() + 1 == copies;
}

void PlayerInfoStatic::SetIsNew(bool value) const { ChangeState(*this, &PlayerInfoDynamic::isNew, value); }

bool PlayerInfoStatic::IsSelected() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  if (!state) return false;
  const int roster = Inventory::Instance()->selectedRoster();
  return roster >= 0 && size_t(roster) < state->rosterSlots.size() && state->rosterSlots[roster] != -1;
}

bool PlayerInfoStatic::IsEventSelected() const {
  const EventRosterInventory* event = EventRosterInventory::Instance();
  return event && event->IsPlayerInEventRoster(id);
}

bool PlayerInfoStatic::IsEventLocked() const {
  if (const EventRosterInventory* event = EventRosterInventory::Instance()) return event->IsPlayerEventLocked(id);
  return UserData::FinishedLoading() &&
         UserData::Instance->GetIsPlayerEventLocked(EventID(ThisMatch().SpecialEventID), id);
}

std::vector<int> PlayerInfoStatic::RosterSlots() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  return state ? state->rosterSlots : PlayerInfoDynamic().rosterSlots;
}

void PlayerInfoStatic::SetRosterSlots(int roster, int slot) const {
  PlayerInfoDynamic* state = StateOf(*this);
  if (!state || roster < 0 || size_t(roster) >= state->rosterSlots.size()) return;
  state->rosterSlots[roster] = slot;
  Inventory::Instance()->SavePlayerInfoDynamicCatalog();
}

void PlayerInfoStatic::SetRosterSlot(int value) const { ChangeState(*this, &PlayerInfoDynamic::rosterSlot, value); }

int PlayerInfoStatic::CardCount() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  return state ? state->cardCount : 0;
}

void PlayerInfoStatic::SetCardCount(int value) const {
  if (!StateOf(*this)) return;
  value = std::clamp(value, 0, PlayerInfoDynamic::maxCopies);
  ChangeState(*this, &PlayerInfoDynamic::cardCount, value);
  CheckIfIsUpgradeable();
  if (id != 0 || !UserData::FinishedLoading()) return;  // the user data counts the copies of card 0, too
  UserData::Instance->userDataInfo.firstPlayerCardCount = value;
  UserData::Instance->SaveUserData(false);
}

int PlayerInfoStatic::Level() const {
  const PlayerInfoDynamic* state = StateOf(*this);
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  if (!state || !upgrades || upgrades->required.empty()) return 0;
  return std::clamp(state->level, 0, int(upgrades->required.size()) - 1);
}

void PlayerInfoStatic::SetLevel(int value) const {
  const PlayerInfoDynamic* state = StateOf(*this);
  // The stored level may be above the highest one; Level() clamps it.
  if (!state || value < state->level || state->level == GetMaxLevel()) return;
  ChangeState(*this, &PlayerInfoDynamic::level, value);
}

int PlayerInfoStatic::GetMaxLevel() const {
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  return int(upgrades ? upgrades->required.size() : upgradeCardCosts.size());
}

bool PlayerInfoStatic::IsMaxLevel() const { return GetMaxLevel() == Level() + 1; }

bool PlayerInfoStatic::IsNeverUpgradable() const { return upgradeCardCosts.size() < 2; }

int PlayerInfoStatic::DisplayLevel() const {
  if (!StateOf(*this)) return 0;
  return LevelToDisplay(Level());
}

int PlayerInfoStatic::EventDisplayLevel() const {
  const EventRosterInventory* event = EventRosterInventory::Instance();
  return event ? LevelToDisplay(event->EventInfo().GetLevel(rarity, id)) : DisplayLevel();
}

int PlayerInfoStatic::LevelToDisplay(int level) const {
  const Inventory* inventory = Inventory::IfAvailable();
  return inventory ? inventory->GetDisplayLevel(rarity, level, int(upgradeCardCosts.size())) : 0;
}

int PlayerInfoStatic::CurrentOverall() const { return Entry(overall, Level()); }

int PlayerInfoStatic::OverallAt(int level) const {
  return overall.empty() ? 0 : overall[std::clamp(level, 0, int(overall.size()) - 1)];
}

int PlayerInfoStatic::GetUpgradeCardCost() const {
  if (rarity.empty()) return 0;
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  return Entry(upgrades ? upgrades->required : upgradeCardCosts, Level());
}

int PlayerInfoStatic::GetUpgradeCurrencyCost(int level) const {
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  return Entry(upgrades ? upgrades->currency : upgradeCurrencyCosts, level);
}

int PlayerInfoStatic::GetExperienceGains(int level) const {
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  return Entry(upgrades ? upgrades->experience : experienceGained, level);
}

bool PlayerInfoStatic::IsUpgradeable() const {
  const int cost = GetUpgradeCardCost();
  return cost != 0 && CardCount() >= cost && !IsMaxLevel();
}

void PlayerInfoStatic::CheckIfIsUpgradeable() const {
  Inventory* inventory = Inventory::IfAvailable();
  if (!inventory) return;
  if (IsUpgradeable())
    inventory->CheckAndAddToUpgradeableCards(this);
  else
    inventory->RemoveFromUpgradeableCards(this);
}

int PlayerInfoStatic::GetPendingUpgrades(int& cumulativeCost, int& cumulativeXP) const {
  cumulativeCost = cumulativeXP = 0;
  const InventoryItemUpgrade* upgrades = UpgradesOf(*this);
  if (!upgrades) return 0;
  const std::vector<int>& needed = upgrades->required;  // copies, by level
  int copies = CardCount(), level = Level(), count = 0;
  for (; level < int(needed.size()) - 1 && copies >= needed[level]; ++level, ++count) {
    cumulativeCost += GetUpgradeCurrencyCost(level);
    cumulativeXP += GetExperienceGains(level);
    copies -= needed[level];
  }
  return count;
}
