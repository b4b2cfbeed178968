#include "engine/platform/Files.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/bundles/AssetManager.h"

using StandardModules::Utils::QvFiles::FileSerializer;

namespace {

constexpr Constants::FileType stateFile = Constants::FileType::Inventory;
constexpr double retryDelay = 5;  // seconds

// Keeps the card until the program ends. Other code holds pointers to cards, so loading a card again updates its
// object.
const PlayerInfoStatic* KeepCard(PlayerInfoStatic card) {
  static std::map<int, PlayerInfoStatic> cards;
  const int id = card.id;
  return &(cards[id] = std::move(card));
}

std::string StateText(const PlayerInfoDynamicCatalog& state) { return ObscuredDataUtils::GetJson(state); }

// Saves the player's other data with the cards, so that a price and what it paid for are always stored together.
void QueueUserDataSave() {
  if (UserData::FinishedLoading()) UserData::Instance->SaveUserData(true);
}

template <class T>
T ParseOrThrow(const TextAsset& text, const char* name) {
  if (!text) throw std::runtime_error(fmt::format("there is no {}", name));
  T record;
  FromText(*text, fmt::format("[Inventory] {}", name), record);
  return record;
}

}  // namespace

struct Inventory::ParsedData {
  InventoryCatalog sections;
  UpgradeInfoData upgrades;
  std::vector<PlayerInfoStatic> cards;
  PlayerInfoDynamicCatalog state;
};

void Inventory::ReloadInventory(bool) {
  needsReload = inventoryLoading;  // then OnLateUpdate() calls this again after the load in progress
  if (inventoryLoading) return;
  SaveIfChanged();
  LoadInventory();
}

// The current collection stays as it is until all files have been read.
void Inventory::LoadInventory() {
  inventoryLoading = true;
  try {
    ParsedData parsed = ReadData();
    finishedLoading = false;
    ApplyCatalogue(parsed);
    ProcessInventoryData();
    finishedLoading = true;
    retryAt = 0;
  } catch (const std::exception& error) {
    LogError("[Inventory] The cards cannot be loaded: {}", error.what());
    retryAt = Time::RealNow() + retryDelay;
  }
  inventoryLoading = false;
  if (!finishedLoading) return;

  CardPools::Init();
  for (const PlayerInfoStatic* card : playerInfoStatic) card->CheckIfIsUpgradeable();
  CountTotalUpgrades(true);
  TriggerNumNewCardChange();
  OnPlayerChange(nullptr);
}

Inventory::ParsedData Inventory::ReadData() {
  AssetManager* assets = AssetManager::IfAvailable();
  if (!assets) throw std::runtime_error("there are no bundles yet");
  ParsedData parsed;
  parsed.sections = ParseOrThrow<InventoryCatalog>(assets->LoadInventoryData(), "inventory");
  std::set<std::string> types;
  for (const InventoryInfo& section : parsed.sections.inventory)
    if (!types.insert(section.type).second) throw std::runtime_error("two sections for " + section.type);

  const auto upgrades =
      ParseOrThrow<InventoryItemUpgradeCatalog>(assets->LoadInventoryUpgradeData(), "inventoryUpgrade");
  for (const InventoryItemUpgrade& row : upgrades.upgrade) {
    parsed.upgrades.Add(row.rarity, row);
    parsed.upgrades.maxLevel = std::max(parsed.upgrades.maxLevel, int(row.required.size()));
  }

  parsed.cards = ParseOrThrow<PlayerInfoStaticCatalog>(assets->LoadPlayerData(), "players").playerStatic;
  std::set<int> ids;
  for (const PlayerInfoStatic& card : parsed.cards) {
    if (!ids.insert(card.id).second) throw std::runtime_error(fmt::format("two cards with the id {}", card.id));
    const InventoryItemUpgrade* row = Lookup(parsed.upgrades.data, card.rarity);
    if (card.upgradeCardCosts.empty() && !row)
      throw std::runtime_error(fmt::format("card {} has no upgrades, and neither has \"{}\"", card.id, card.rarity));
    const size_t levels = card.upgradeCardCosts.empty() ? row->currency.size() : card.upgradeCardCosts.size();
    parsed.upgrades.maxLevel = std::max(parsed.upgrades.maxLevel, int(levels));
  }

  if (inventoryDynamicText.empty()) {
    parsed.state = ReadState();
  } else {
    parsed.state = ObscuredDataUtils::FromJson<PlayerInfoDynamicCatalog>(inventoryDynamicText, true);
    inventoryDynamicText.clear();
    shouldSaveJson = true;
  }
  return parsed;
}

// Returns an empty list for a new player. Throws if the file can't be opened now, so that loading is retried.
PlayerInfoDynamicCatalog Inventory::ReadState() {
  const std::optional<std::string> text = FileLoad::LoadStringWithLegacyChecks(stateFile);
  if (FileSerializer::FileLocks.IsFileLocked(stateFile)) throw std::runtime_error("the player's cards are locked");
  PlayerInfoDynamicCatalog state;
  if (text) state = ObscuredDataUtils::FromJson<PlayerInfoDynamicCatalog>(*text, true);
  Log("[Inventory] {} cards of the player, {} characters", state.playerDynamic.size(), text ? text->size() : 0);
  // Move an unreadable file aside, since parts of it may still be recovered. "null" is fine: older versions wrote it
  // for an empty list.
  const std::string path = FileSerializer::GetFilePath(stateFile);
  std::error_code ignored;
  if (state.playerDynamic.empty() && text != "null" && std::filesystem::exists(path, ignored)) Files::PutAside(path);
  return state;
}

void Inventory::ApplyCatalogue(ParsedData& parsed) {
  inventories = std::move(parsed.sections.inventory);
  inventoryInfoDictionary.clear();
  rosters.assign(numRosters, {});
  for (const InventoryInfo& section : inventories) {
    inventoryInfoDictionary[section.type] = section;
    for (Roster& roster : rosters) roster[section.type].resize(size_t(std::max(0, section.rosterCount)));
  }
  upgradeInfo = std::move(parsed.upgrades);

  playerInfoStatic.clear();
  playerInfoStaticDictionary.clear();
  cardTypes.clear();
  playerTypeInfoDictionary.clear();
  newCards.clear();
  upgradeableCards.clear();
  for (PlayerInfoStatic& read : parsed.cards) {
    const PlayerInfoStatic* card = KeepCard(std::move(read));
    playerInfoStatic.push_back(card);
    playerInfoStaticDictionary[card->id] = card;
    if (!playerTypeInfoDictionary.count(card->type)) cardTypes.push_back(card->type);
    playerTypeInfoDictionary[card->type].Include(*card);
  }

  playerInfoDynamicCatalog = std::move(parsed.state);
  AddMissingState();
}

// Adds progress entries for cards that are new in the catalogue. For a new player these are all cards.
void Inventory::AddMissingState() {
  std::vector<PlayerInfoDynamic>& states = playerInfoDynamicCatalog->playerDynamic;
  std::set<int> known;
  for (const PlayerInfoDynamic& state : states) known.insert(state.id);
  for (const PlayerInfoStatic* card : playerInfoStatic)
    if (known.insert(card->id).second) {
      states.push_back(CreatePlayerInfoDynamic(*card));
      shouldSaveJson = true;
    }

  // Fill the dictionary last: it points into the list, which must not grow any more.
  playerInfoDynamicDictionary.clear();
  for (PlayerInfoDynamic& state : states) {
    state.cardCount = std::clamp(state.cardCount, 0, PlayerInfoDynamic::maxCopies);
    playerInfoDynamicDictionary.emplace(state.id, &state);
  }
}

PlayerInfoDynamic Inventory::CreatePlayerInfoDynamic(const PlayerInfoStatic& card) {
  PlayerInfoDynamic state;
  state.id = card.id;
  state.isLocked = !card.starter;
  state.isSelected = card.starter;
  return state;
}

void Inventory::ProcessInventoryData() {
  for (const PlayerInfoStatic* card : playerInfoStatic) {
    PlayerInfoDynamic& state = *playerInfoDynamicDictionary[card->id];
    std::vector<int>& cardSlots = state.rosterSlots;
    // Line-ups that are new in this version start as copies of the last one.
    if (cardSlots.size() < numRosters) cardSlots.resize(numRosters, cardSlots.empty() ? -1 : cardSlots.back());
    if (state.isNew) newCards.push_back(card);
    UnlockStarter(card, state);
    PlaceInRosters(card, state);
  }
  FillRosters();
  if (!UserData::FinishedLoading()) return;
  UserData::Instance->CalculateUpgradeModifier();
  UserData::Instance->CalculateExperiencePoints();
}

void Inventory::UnlockStarter(const PlayerInfoStatic* card, PlayerInfoDynamic& state) {
  if (!card->starter || !state.isLocked) return;
  state.isLocked = false;
  shouldSaveJson = true;
  if (card->id != 0 || !UserData::FinishedLoading()) return;  // the user data counts the copies of card 0 only
  const int copies = UserData::Instance->userDataInfo.firstPlayerCardCount;
  if (copies > 0) state.cardCount = copies;
}

void Inventory::PlaceInRosters(const PlayerInfoStatic* card, PlayerInfoDynamic& state) {
  // Starters and cards saved by older versions go into every line-up.
  if (state.isSelected && !state.isInLoadouts()) state.rosterSlots.assign(numRosters, std::max(0, state.rosterSlot));
  state.isSelected = false;
  if (!state.isInLoadouts()) return;
  state.rosterSlot = -1;
  for (int i = 0; i < numRosters; ++i) {
    CardList* slots = Lookup(rosters[i], card->type);
    int& slot = state.rosterSlots[i];
    if (slot < 0 || !slots) continue;
    if (size_t(slot) < slots->size() && !(*slots)[slot]) {
      (*slots)[slot] = card;
      continue;
    }
    slot = -1;  // it is taken, or this version has fewer slots
    AssignPlayerToNextSlot(i, card);
  }
}

void Inventory::FillRosters() {
  for (int i = 0; i < numRosters; ++i) {
    int placed = 0;
    for (const auto& [type, slots] : rosters[i]) placed += int(slots.size()) - int(std::ranges::count(slots, nullptr));
    if (placed >= numCardsInRoster) continue;
    for (const PlayerInfoStatic* card : playerInfoStatic) {
      const PlayerInfoDynamic& state = *playerInfoDynamicDictionary[card->id];
      if (!state.isLocked && state.rosterSlots[i] < 0 && AssignPlayerToNextSlot(i, card)) shouldSaveJson = true;
    }
  }
}

bool Inventory::AssignPlayerToNextSlot(int roster, const PlayerInfoStatic* card) {
  CardList* slots = Lookup(rosters[roster], card->type);
  if (!slots) return false;
  const auto free = std::find(slots->begin(), slots->end(), nullptr);
  if (free == slots->end()) return false;
  *free = card;
  playerInfoDynamicDictionary[card->id]->rosterSlots[roster] = int(free - slots->begin());
  return true;
}

void Inventory::OnCreate() {
  Singleton::OnCreate();
  FileSave::OnCollect.Add(this, &Inventory::SaveIfChanged);
}

void Inventory::OnLateUpdate() {
  if (!inventoryLoading && (needsReload || (retryAt > 0 && Time::RealNow() >= retryAt))) ReloadInventory(true);
}

// FileSave collects all changes in one step, so a card, its price and its chest are always stored together.
void Inventory::SaveIfChanged() {
  if (!finishedLoading || !shouldSaveJson) return;
  shouldSaveJson = false;
  FileSave::Save(
      stateFile, [state = *playerInfoDynamicCatalog] { return StateText(state); },
      FileSave::WriteIntent::BackgroundSync);
}

void Inventory::SavePlayerInfoDynamicCatalog() {
  if (!playerInfoDynamicCatalog || shouldSaveJson) return;
  shouldSaveJson = true;
  QueueUserDataSave();
}

// Takes effect when OnLateUpdate reloads the cards.
void Inventory::SetInventoryFromJson(const std::string& json) {
  Inventory* inventory = IfAvailable();
  if (json.empty() || !inventory) return;
  (void)ObscuredDataUtils::FromJson<PlayerInfoDynamicCatalog>(json, false);  // throws if it is invalid
  inventory->inventoryDynamicText = json;
  inventory->needsReload = true;
}

std::string Inventory::GetInventoryJson() {
  const Inventory* inventory = IfAvailable();
  if (!inventory) throw std::runtime_error("Cannot get inventory as json, Instance is null");
  return inventory->playerInfoDynamicCatalog ? StateText(*inventory->playerInfoDynamicCatalog) : "";
}

void Inventory::SaveInventoryFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud) {
  shouldSaveJson = false;
  FileSave::Save(stateFile, json, saveEvenIfDownloadingFromCloud);
  QueueUserDataSave();
}

// Reloads the cards at once. Otherwise the next change to the old ones would overwrite the new file.
void Inventory::SaveInventoryFromCloud(const std::string& json, bool saveEvenIfDownloadingFromCloud) {
  SaveInventoryFromJson(json, saveEvenIfDownloadingFromCloud);
  if (FinishedLoading()) Instance()->ReloadInventory(true);
}

// Line-ups, and the lists of new and upgradeable cards, are updated by the next ReloadInventory().
void Inventory::DeleteInventory() {
  GenerateNewPlayerInfoDynamicCatalog();
  SaveInventoryFromJson(GetInventoryJson(), true);
}

void Inventory::GenerateNewPlayerInfoDynamicCatalog() {
  playerInfoDynamicCatalog.emplace();
  AddMissingState();
}
