#include <gtest/gtest.h>

#include "game/cards/record/kit/InventoryBase.h"

TEST(InventoryKit, SavesAndLoadsItsItems) {
  TestApp app;
  const auto make = [] {
    auto* inventory = (new SceneObject)->Add<CommonInventory>();
    inventory->saveFileName = "things";
    return inventory;
  };
  CommonInventory* inventory = make();
  EXPECT_FALSE(inventory->Load());
  inventory->AddItem(7, 3);
  inventory->AddItem(7, 2);
  inventory->AddItem(8, 1);
  inventory->RemoveItem(8);
  inventory->RemoveItem(9);
  inventory->Save();
  CommonInventory* again = make();
  EXPECT_TRUE(again->Load());
  ASSERT_EQ(again->GetSlotItems().size(), 1u);
  const InventoryItemDynamicData& item = again->GetSlotItems()[0];
  EXPECT_TRUE(item.id == 7 && item.amount == 5 && item.isNew && !item.isLocked);

  InventoryDatabaseObject all;
  all.itemObjects = {{.name = "Napkin"}, {.name = "Candle"}};
  all.AssignIds();
  InventoryObject table;
  table.saveFilename = "table";
  table.database = &all;
  table.AddItem(1, 4);
  table.Save();
  table.Clear();
  EXPECT_TRUE(table.Load());
  EXPECT_TRUE(table.HasItem(all.itemObjects[1]));
  EXPECT_EQ(table.slots.at(0).data.amount, 4);
}
