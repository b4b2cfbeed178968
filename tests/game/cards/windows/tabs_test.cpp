#include <gtest/gtest.h>

#include "game/cards/windows/lists/KxTabBar.h"

// While the pages slide, the extra width and the title move gradually from one tab to the other.
TEST(Tabs, WidthAndTitleFollowTheScrollPosition) {
  TestApp app;
  SceneObject* strip = new SceneObject("Strip", CopyObject(Template::Load("ui/overlay")));
  KxTabBar* tabs = strip->Add<KxTabBar>();
  for (int i = 0; i < 3; ++i) {
    SceneObject* button = new SceneObject("Tab", strip);
    button->Add<LayoutHint>();
    button->Add<Text>();
    button->Add<KxTabBarItem>()->title = button->Get<Text>();
    tabs->buttons.emplace_back(Rect::Of(button));
  }
  app.Run(0.1f);

  const struct {
    float scrolled;  // 0 to 1
    float widths[3], titles[3];
  } cases[] = {{0, {1.5f, 1, 1}, {1, 0, 0}},
               {0.25f, {1.25f, 1.25f, 1}, {0.5f, 0.5f, 0}},
               {0.5f, {1, 1.5f, 1}, {0, 1, 0}},
               {1, {1, 1, 1.5f}, {0, 0, 1}},
               {0.1f, {1.4f, 1.1f, 1}, {0.8f, 0.2f, 0}}};
  for (const auto& c : cases) {
    tabs->OnScrolled(c.scrolled);
    for (size_t i = 0; i < 3; ++i) {
      EXPECT_NEAR(tabs->buttons[i]->Get<LayoutHint>()->grow, c.widths[i], 1e-4f) << c.scrolled << " " << i;
      EXPECT_NEAR(Colour(tabs->buttons[i]->Get<Text>()->colour).a, c.titles[i], 1e-4f) << c.scrolled << " " << i;
    }
  }
}
