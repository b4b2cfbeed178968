#include <gtest/gtest.h>

#include "engine/scene/App.h"
#include "engine/scene/Template.h"
#include "game/tutorial/InputBlock.h"

namespace {

// The guide spares by name whatever leads to the crates. Who names something "BuyButton" in the garage has to think of
// it: this is all that a player can press there before he has opened the crates.
TEST(CratesGuide, LeavesNothingOfTheGarageButTheWayToTheCrates) {
  TestApp app;
  const SceneObject* canvas = Template::Load("ui/canvas");
  ASSERT_TRUE(canvas);
  std::set<std::string> usable;
  for (const char* screen : {"Garage", "TopBar"})
    for (const Button* button : canvas->Child(screen)->AllInChildren<Button>(Inactive::Include))
      if (InputBlock::IsCratesRelated(*button)) usable.insert(button->object->Path());
  EXPECT_EQ(usable, (std::set<std::string>{"Canvas/Garage/CratesButton", "Canvas/Garage/Info/Prices/Crates"}));

  // What opens on the way has to answer whole.
  for (const char* window : {"NewShopPopup", "CratesPopup", "CrateOpeningPopup", "MissingKeys", "Message"})
    for (const Button* button : canvas->Child(window)->AllInChildren<Button>(Inactive::Include))
      EXPECT_TRUE(InputBlock::IsCratesRelated(*button)) << button->object->Path();
}

}  // namespace
