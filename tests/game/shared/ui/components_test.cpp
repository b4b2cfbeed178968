#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "game/shared/ui/components/ScreenshotUtility.h"
#include "game/shared/ui/components/TipController.h"
#include "game/shared/ui/motion/GlowVisualsHelper.h"
#include "game/shared/ui/motion/IconFlight.h"
#include "game/shared/ui/motion/RandomFade.h"
#include "game/shared/ui/motion/RotateCircular.h"
#include "tests/engine/interface/Interface.h"

namespace {

using Components = Interface;

// A picture that is meant to cover the window does so in every window shape.
TEST_F(Components, CoverArtFillsEveryScreen) {
  SceneObject* cover = CopyObject(Template::Load("ui/loading_cover"));
  const Rect& art = *Rect::Of(cover->Child("Art"));
  for (const ivec2 pixels : {ivec2(1280, 720), {2520, 1080}, {800, 1200}, {1000, 1000}}) {
    Window::defaultSize = pixels;
    app.Step();
    app.Step();
    const Canvas& whole = *cover->Get<Canvas>();
    const vec2 low = whole.ToPixels(vec2(art.ToWorld(vec3(art.Low(), 0))));
    const vec2 high = whole.ToPixels(vec2(art.ToWorld(vec3(art.Low() + art.Extent(), 0))));
    EXPECT_TRUE(low.x < 1 && low.y < 1 && high.x > float(pixels.x) - 1 && high.y > float(pixels.y) - 1) << pixels.x;
    EXPECT_NEAR(art.Extent().x / art.Extent().y, 16 / 9.f, 0.01f);
  }
}

TEST_F(Components, DisabledTilesAreDimmed) {
  SceneObject* tile = CopyObject(Template::Load("ui/tile_button"), canvas);
  for (const bool open : {true, false, true}) {
    tile->Get<Button>()->interactable = open;
    app.Step();
    EXPECT_EQ(tile->Get<Group>()->alpha == 1, open);
  }
}

TEST_F(Components, TipsStartAgainAfterTheLastOne) {
  auto* tips = Make(R"({"with": {"TipController": {"tips": ["A", "B", "C"]}},
                        "children": [{"name": "A"}, {"name": "B"}, {"name": "C"}]})",
                    canvas)
                   ->Get<TipController>();
  app.Step();
  const auto shown = [&] {
    std::string names;
    for (const auto& tip : tips->tips)
      if (tip->ActiveSelf()) names += tip->name;
    return names;
  };
  for (int i = 0; i < 3 && tips->currentTip != 2; ++i) tips->NextTip();  // it starts with a random one
  EXPECT_EQ(shown(), "C");
  tips->NextTip();
  EXPECT_EQ(shown(), "A");
  tips->PrevTip();
  EXPECT_EQ(shown(), "C");
  tips->tips.clear();
  tips->NextTip();  // no tips, so nothing happens
}

TEST_F(Components, AnIconFliesToItsOwnDestination) {
  SceneObject* screen = Make(R"({"children": [
      {"name": "From", "at": [-200, 0]}, {"name": "To", "at": [200, 0]}, {"name": "Other", "at": [0, 300]},
      {"name": "Icon", "active": false, "with": {"Rect": {}, "LerpAndAnimateInstance": {},
        "LerpAndAnimateHelper": {"overrideFinishLocation": true, "finishLocation": "Other"}}},
      {"name": "Spawner", "with": {"Rect": {}, "LerpAndAnimateSpawner": {"iconTemplate": "Icon",
        "flight": {"startLocation": "From", "finishLocation": "To", "useAnimator": false}}}}]})",
                             canvas);
  SceneObject* spawner = screen->Child("Spawner");
  spawner->Get<LerpAndAnimateSpawner>()->SpawnLerpingObject();
  Transform* icon = spawner->Children().at(0)->transform;
  const vec3 from = screen->Child("From")->transform->WorldPosition(),
             to = screen->Child("Other")->transform->WorldPosition();
  app.Run(0.5f);
  EXPECT_LT(glm::distance(icon->WorldPosition(), (from + to) * 0.5f), 15);
  app.Run(1);
  EXPECT_EQ(icon->WorldPosition(), to);
}

TEST_F(Components, DecorationsAnimateCorrectly) {
  SceneObject* screen = Make(R"({"children": [
      {"name": "Moon", "at": [10, 20], "with": {"Rect": {}, "RotateCircular": {"rotateSpeed": 3.14159265, "radius": 5}}},
      {"name": "Gone", "with": {"Rect": {}, "WindowDisappear": {"closeInSeconds": 0.4}}},
      {"name": "Glow", "active": false}, {"name": "Fade", "with": {"Rect": {}, "Image": {}, "RandomFade": {}}},
      {"name": "Helper", "with": {"Rect": {}, "GlowVisualsHelper": {"GlowObjects": ["Glow"]}}}]})",
                             canvas);
  const Rect& moon = *Rect::Of(screen->Child("Moon"));
  app.Run(0.5f);  // a quarter of its way, from the top to the right
  EXPECT_LT(glm::distance(moon.At(), vec2(15, 20)), 0.5f);
  EXPECT_FALSE(screen->Child("Gone")->Active());
  screen->Child("Helper")->Get<GlowVisualsHelper>()->ActivateGlow();
  EXPECT_TRUE(screen->Child("Glow")->Active());

  const Image& fading = *screen->Child("Fade")->Get<Image>();
  float before = fading.colour.value.a;
  for (int i = 0; i < 1200; ++i) {  // it never jumps
    app.Step();
    ASSERT_NEAR(fading.colour.value.a, before, 0.03f) << i;
    before = fading.colour.value.a;
  }
}

}  // namespace
