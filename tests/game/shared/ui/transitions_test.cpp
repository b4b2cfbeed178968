#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/interface/Canvas.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/ui/Fader.h"
#include "game/shared/ui/PopupTransition.h"
#include "tests/StepUntil.h"

namespace {

struct PopupFixture : testing::Test {
  TestApp app;
  SceneObject* popup = Canvas::Show(Template::Load("ui/panel"));
  Group* group = PopupTransition::EnsureGroup(popup);
  Transform* content = (new SceneObject("Content", popup))->transform;
  int done = 0;
  PopupTransition::Options Count() {
    return {.Duration = {}, .Delay = 0, .OnComplete = [this] { ++done; }};
  }
};

TEST_F(PopupFixture, PopupsOpenAndCloseWhilePaused) {
  TimeHold hold;
  hold.Hold();
  content->SetScale(vec3(2));
  PopupTransition::Show(group, content, Count());
  EXPECT_EQ(group->alpha, 0);
  EXPECT_FLOAT_EQ(content->Scale().x, 2 * 0.95f);
  EXPECT_FALSE(group->interactable);
  EXPECT_TRUE(PopupTransition::IsOpening(group));
  app.Run(0.3f);
  EXPECT_EQ(group->alpha, 1);
  EXPECT_EQ(content->Scale().x, 2);
  EXPECT_TRUE(group->interactable);
  EXPECT_EQ(done, 1);

  PopupTransition::Hide(group, Count());
  app.Run(0.1f);
  EXPECT_FALSE(PopupTransition::IsOpening(group));
  EXPECT_LT(content->Scale().x, 2);
  app.Run(0.2f);
  EXPECT_EQ(group->alpha, 0);
  EXPECT_EQ(content->Scale().x, 2) << "the content returns to its full size";
  EXPECT_FALSE(group->blocksPointer);
  EXPECT_EQ(done, 2);
}

TEST_F(PopupFixture, InterruptedTransitionsContinueFromThere) {
  PopupTransition::Show(group, content, Count());
  app.Run(0.1f);
  const float reached = group->alpha;
  ASSERT_GT(reached, 0);
  PopupTransition::Hide(group, content);
  EXPECT_EQ(group->alpha, reached);
  app.Run(0.1f);
  const float left = group->alpha;
  PopupTransition::Show(group, content);
  EXPECT_EQ(group->alpha, left);
  PopupTransition::GetTransition(group, nullptr);  // other content, so the old one is reset
  EXPECT_EQ(content->Scale().x, 1);
  app.Run(1);
  EXPECT_EQ(done, 0) << "interrupted transitions must not call OnComplete";
  EXPECT_THROW(PopupTransition::Configure({.OpenDuration = 0}), std::out_of_range);
}

// The player may leave for another scene while the present one is still loading.
TEST(Fader, SurvivesASceneThatWasAlreadyLoading) {
  TestApp app;
  const int mounted =
      Content::Mount({{"scenes/menu.json", R"({"objects": []})"}, {"scenes/garage.json", R"({"objects": []})"}});
  const auto menu = Scene::Load("menu", false, true);
  Fader* fader = (new SceneObject)->Add<Fader>();
  fader->alpha = 1;
  fader->Begin("garage", {0, 0, 0, 1}, 1);
  app.Run(0.2f);
  menu->Activate();
  EXPECT_TRUE(StepUntil(app, [] { return Scene::Named("garage") && !Fader::Covering(); }));
  Content::Unmount(mounted);
}

TEST(TimeHold, TheSlowestHoldCountsAndTimeResumesAfterwards) {
  TestApp app;
  Time::scale = 2;  // the game runs at double speed
  TimeHold slow;
  {
    TimeHold window;
    slow.Hold(0.2f);
    window.Hold();
    EXPECT_EQ(Time::scale, 0);
  }
  EXPECT_EQ(Time::scale, 0.2f);
  slow.Release();
  EXPECT_EQ(Time::scale, 2);
}

}  // namespace
