#include "engine/platform/Input.h"
#include "game/tutorial/menu/MenuTutorialController.h"
#include "tests/game/cardgame/menus/MenuFixture.h"

namespace {

using Pages = MenuFixture;

bool InView(const SceneObject& page) {
  const Rect& rect = *Rect::Of(&page);
  return std::abs(rect.ToWorld(vec3(rect.Low() + rect.Extent() * 0.5f, 0)).x) < 1;
}

}  // namespace

// The chosen tab, the page in view and the page that the menu reports are the same, whichever page is missing.
TEST_F(Pages, TabAndPageStayTogetherWhicheverPageIsMissing) {
  constexpr int count = 5;
  for (int missing = -1; missing < count; ++missing) {
    if (missing >= 0) {
      std::vector<bool> live(count, true);
      live[size_t(missing)] = false;
      MenuTutorialController::Instance()->SetOverrideMenuCanvasContent(live, 1);
    }
    OpenMenu();
    const size_t left = missing < 0 ? count : count - 1;
    ASSERT_EQ(tabs->pages.size(), left);
    EXPECT_EQ(tabs->buttons.size(), left);
    EXPECT_EQ(size_t(tabs->scrollSnapRect->PageCount()), left);
    for (const StandardMenuPageManager::PageToggle& entry : tabs->pages) {
      tabs->ChangePage(entry.page);
      app.Run(2, 0.05f);
      EXPECT_EQ(menus->CurrentPage(), entry.page) << missing;
      for (const auto& other : tabs->pages) {
        EXPECT_EQ(other.toggle->On(), other.page == entry.page) << missing;
        EXPECT_EQ(InView(*other.content), other.page == entry.page) << missing << " " << other.content->name;
      }
    }
  }
}

TEST_F(Pages, ThePadsShoulderButtonsTurnThem) {
  UserData::Instance->userDataInfo.firebaseUniqueId = "Ava";  // or the form that asks for a name covers the tabs
  OpenMenu();
  using enum StandardMenuPage;
  const std::pair<const char*, StandardMenuPage> presses[] = {
      {"Pad RB", Shop}, {"Pad RB", Events},   {"Pad RB", Social},    {"Pad RB", Social},    {"Pad LB", Events},
      {"Pad LB", Shop}, {"Pad LB", MainMenu}, {"Pad LB", Inventory}, {"Pad LB", Inventory}, {"Pad RB", MainMenu}};
  for (const float pause : {0.1f, 2.f})  // seconds: also while the page still glides
    for (const auto& [key, page] : presses) {
      Input::SetKey(key, true);
      app.Step();
      Input::SetKey(key, false);
      app.Run(pause, 0.05f);
      EXPECT_EQ(menus->CurrentPage(), page) << key;
    }
}

TEST_F(Pages, AQueuedPageComesAfterTheNextArrival) {
  OpenMenu();
  tabs->QueuePageChange(int(StandardMenuPage::Shop));
  tabs->ChangePage(StandardMenuPage::Inventory);
  app.Run(4, 0.05f);
  EXPECT_EQ(menus->CurrentPage(), StandardMenuPage::Shop);
  app.Run(2, 0.05f);
  EXPECT_EQ(menus->CurrentPage(), StandardMenuPage::Shop);
}
