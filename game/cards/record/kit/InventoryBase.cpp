#include "game/cards/record/kit/InventoryBase.h"

#include "engine/platform/Files.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(InventoryBase)
REGISTER(CommonInventory)
REGISTER(InventoryUIBase)
REGISTER(InventorySlotUI)

namespace {

std::filesystem::path KitFile(const std::string& name) { return Files::DataFolder() / (name + ".json"); }

std::optional<std::vector<InventoryItemDynamicData>> ReadItems(const std::string& name) {
  const auto path = KitFile(name);
  const auto text = Files::Read(path);
  InventoryItemDynamicDataCatalog read;
  if (!text || !Guard("Inventory Load Failed : " + path.string(), [&] { FromText(*text, name, read); })) return {};
  return read.items;
}

void WriteItems(const std::string& name, std::vector<InventoryItemDynamicData> items) {
  Files::Write(KitFile(name), JsonText(ToJson(InventoryItemDynamicDataCatalog{std::move(items)})));
}

}  // namespace

bool InventoryBase::Load() {
  auto items = ReadItems(saveFileName);
  if (items) container = std::move(*items);
  return items.has_value();
}
void InventoryBase::Save() const { WriteItems(saveFileName, container); }

void InventoryBase::AddItem(int itemId, int amount) {
  const auto known = std::ranges::find(container, itemId, &InventoryItemDynamicData::id);
  if (known != container.end())
    known->amount += amount;
  else
    container.push_back({.id = itemId, .amount = amount, .isNew = true, .isLocked = false});
}
void InventoryBase::RemoveItem(int itemId) {
  const auto known = std::ranges::find(container, itemId, &InventoryItemDynamicData::id);
  if (known != container.end()) container.erase(known);
}
bool InventoryBase::Contains(int itemId) const {
  return std::ranges::find(container, itemId, &InventoryItemDynamicData::id) != container.end();
}

void ReadUpgradeInfo(UpgradeInfoData& info) {
  AssetManager* assets = AssetManager::IfAvailable();
  const auto text = assets ? assets->LoadInventoryUpgradeData() : std::nullopt;
  InventoryItemUpgradeCatalog catalog;
  if (!text || !Guard("[InventorySystem] upgrades", [&] { FromText(*text, "inventoryUpgrade", catalog); })) return;
  for (const InventoryItemUpgrade& row : catalog.upgrade) {
    if (info.ContainsKey(row.rarity)) return LogError("[InventorySystem] {} is listed twice.", row.rarity);
    info.Add(row.rarity, row);
    info.maxLevel = std::max(info.maxLevel, int(row.required.size()));
  }
}

void InventoryDatabaseObject::AssignIds() {
  for (size_t i = 0; i < itemObjects.size(); ++i) itemObjects[i].id = int(i);
}
const InventoryItemObject* InventoryDatabaseObject::GetItemObject(int id) const {
  return id >= 0 && id < int(itemObjects.size()) ? &itemObjects[id] : nullptr;
}

InventorySlot::InventorySlot(const InventoryItemObject& item, int amount, int level)
    : itemObject(&item), data{.id = item.id, .level = level, .amount = amount, .isLocked = false} {}

void InventoryObject::Save() const {
  std::vector<InventoryItemDynamicData> items;
  for (const InventorySlot& slot : slots) items.push_back(slot.data);
  WriteItems(saveFilename, std::move(items));
}

bool InventoryObject::Load() {
  const auto items = ReadItems(saveFilename);
  if (!items || !database) return false;
  slots.clear();
  for (const InventoryItemDynamicData& item : *items) {
    const InventoryItemObject* known = database->GetItemObject(item.id);
    if (!known) {
      LogWarning("Inventory Load Failed : {}, error = there is no item {}", saveFilename, item.id);
      return false;
    }
    slots.emplace_back(*known, item.amount, item.level);
  }
  return true;
}

void InventoryObject::DeleteSaveFile() const { Files::Delete(KitFile(saveFilename)); }

void InventoryObject::AddItem(const InventoryItemObject& item, int amount) {
  const auto known = std::ranges::find_if(slots, [&](const auto& slot) { return slot.itemObject->id == item.id; });
  if (known != slots.end())
    known->AddAmount(amount);
  else
    slots.emplace_back(item, amount);
}
void InventoryObject::AddItem(int itemId, int amount) {
  if (const InventoryItemObject* item = database ? database->GetItemObject(itemId) : nullptr) AddItem(*item, amount);
}
void InventoryObject::RemoveItem(const InventoryItemObject& item) {
  const auto known = std::ranges::find_if(slots, [&](const auto& slot) { return slot.itemObject == &item; });
  if (known != slots.end()) slots.erase(known);
}
bool InventoryObject::HasItem(const InventoryItemObject& item) const {
  return std::ranges::any_of(slots, [&](const auto& slot) { return slot.itemObject == &item; });
}
