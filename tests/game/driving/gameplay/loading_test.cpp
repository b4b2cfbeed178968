#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "game/driving/gameplay/LoadingProgressBar.h"

TEST(LoadingBar, FollowsTheProgressAndNeverGoesBack) {
  TestApp app;
  SceneObject* screen = Canvas::Show(Template::Load("ui/loading_screen"));
  screen->SetActive(true);
  auto& bar = *screen->GetInChildren<LoadingProgressBar>();
  for (const auto& [loaded, shown] : {std::pair(0.4f, 0.4f), {0.2f, 0.4f}, {1, 1}}) {
    bar.UpdateProgress(loaded, "");
    app.Run(2);
    EXPECT_NEAR(bar.progressFillingBar->amount, shown, 0.01f);
  }
}
