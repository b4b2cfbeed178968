#pragma once
#include "game/Game.h"
#include "game/cards/record/CardCatalogue.h"

// A small inventory for things other than cards. Not used so far.

struct InventoryItemDynamicData {
  int id = -1;  // −1: empty
  int level = 0, amount = 0;
  bool isSelected = false, isNew = false, isLocked = true;
};
FIELDS(InventoryItemDynamicData, id, level, amount, isSelected, isNew, isLocked)

struct InventoryItemDynamicDataCatalog {
  std::vector<InventoryItemDynamicData> items;
};
FIELDS(InventoryItemDynamicDataCatalog, items)

// A list of items, stored in a file of its own.
class InventoryBase : public Component {
 public:
  std::string saveFileName;

  virtual bool Load();  // returns false and keeps the current items if the file is missing or can't be read
  virtual bool LoadJSON() { return Load(); }
  void Save() const;
  void SaveJSON() const { Save(); }
  void AddItem(int itemId, int amount);
  void RemoveItem(int itemId);
  bool Contains(int itemId) const;
  void SetItems(std::vector<InventoryItemDynamicData> items) { container = std::move(items); }
  std::vector<InventoryItemDynamicData>& GetSlotItems() { return container; }
  MEMBERS(InventoryBase, Component, saveFileName)

 private:
  std::vector<InventoryItemDynamicData> container;
};

class CommonInventory : public InventoryBase {
 public:
  MEMBERS(CommonInventory, InventoryBase)
};

struct IInventoryDatabase {
  virtual ~IInventoryDatabase() = default;
};

void ReadUpgradeInfo(UpgradeInfoData& info);

// An inventory `I`, the database `D` of items that it can hold, and what their upgrades require.
template <class I, class D>
class InventorySystem : public Component {
 public:
  Ref<I> inventory;
  Ref<D> database;
  UpgradeInfoData upgradeInfo;
  std::vector<InventoryItemDynamicData> defaultItems;

  int MaxLevel() const { return upgradeInfo.maxLevel; }
  void SetMaxLevel(int level) { upgradeInfo.maxLevel = level; }
  void Initialize() {
    if (!inventory->Load()) inventory->SetItems(defaultItems);
  }
  void Save() { inventory->Save(); }
  void AddItem(int id, int amount) { inventory->AddItem(id, amount); }
  void OnCreate() override { ReadUpgradeInfo(upgradeInfo); }
  void OnFocus(bool focused) override {
    if (!focused) Save();
  }
};

// The definition of an item, and the list of all definitions. An item's id is its index in that list. Save files
// contain it, so a new item comes last.
struct InventoryItemObject {
  int id = 0;
  std::string uiImage, name, description;
};
FIELDS(InventoryItemObject, id, uiImage, name, description)

struct InventoryDatabaseObject : IInventoryDatabase {
  std::vector<InventoryItemObject> itemObjects;
  void AssignIds();  // after loading
  const InventoryItemObject* GetItemObject(int id) const;
};

struct InventorySlot {
  const InventoryItemObject* itemObject = nullptr;
  InventoryItemDynamicData data;

  InventorySlot(const InventoryItemObject& item, int amount, int level = 0);
  void AddAmount(int value) { data.amount += value; }
};

// An inventory whose slots point to the definitions of their items.
class InventoryObject {
 public:
  std::string saveFilename;
  const InventoryDatabaseObject* database = nullptr;
  std::vector<InventorySlot> slots;

  void Save() const;
  bool Load();  // restores levels and amounts, but no flags such as isNew
  void Clear() { slots.clear(); }
  void DeleteSaveFile() const;
  void AddItem(const InventoryItemObject& item, int amount);
  void AddItem(int itemId, int amount);
  void RemoveItem(const InventoryItemObject& item);
  bool HasItem(const InventoryItemObject& item) const;
};

// Shows an inventory on a screen, with an InventorySlotUI for each slot.
class InventoryUIBase : public Component {
 public:
  Event<> updateEvent;
  virtual void CreateSlots() = 0;
  virtual void ClearSlots() = 0;
  virtual void RefreshSlots() {
    ClearSlots();
    CreateSlots();
  }
  MEMBERS(InventoryUIBase, Component)
};

class InventorySlotUI : public Component {
 public:
  std::optional<InventoryItemDynamicData> slot;
  virtual void SetItem(const InventoryItemDynamicData& data) { slot = data; }
  virtual bool IsEmptySlot() const { return !slot || slot->id == -1; }
  MEMBERS(InventorySlotUI, Component)
};
