#include "engine/motion/Animator.h"

#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/interface/Widget.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

std::string callLog;

class Popup : public Component {
 public:
  float height = 0;
  void Opened() { callLog += "opened "; }
  void Closed() {
    callLog += "closed ";
    object->SetActive(false);
  }
  MEMBERS(Popup, Component, height, Opened, Closed)
};
REGISTER(Popup)

constexpr std::string_view popup = R"json({
  "states": {
    "Hidden": {},
    "Open": {
      "tracks": {
        "Panel:active": [[0, 1]],
        "Panel:position": [[0, [0, 0, 0]], [1, [4, 0, 0]]],
        "height": [[0, 2], [1, 3]]
      },
      "calls": [{"at": 0.5, "do": "Popup.Opened()"}]
    },
    "Spin": {"loop": true, "length": 1, "calls": [{"at": 0, "do": "Popup.Opened()"}]},
    "Close": {"length": 0.2, "calls": [{"at": 0.2, "do": "Popup.Closed()"}]}
  },
  "passages": [
    {"from": "Hidden", "to": "Open", "when": ["Show", "!Locked"]},
    {"from": "Open", "to": "Spin", "atEnd": true, "when": ["Turns > 2"]},
    {"to": "Close", "when": ["Hide"]}
  ]
})json";

struct AnimatorClip : testing::Test {
  TestApp app;
  int mounted = Content::Mount({{"clips/test_popup.json", popup}});
  SceneObject* object = new SceneObject;
  SceneObject* panel = new SceneObject("Panel", object);
  Animator* animator = nullptr;

  void SetUp() override {
    object->SetActive(false);
    object->Add<Popup>();
    panel->SetActive(false);
    animator = object->Add<Animator>();
    animator->clips = Clips::Load("test_popup");
    object->SetActive(true);
  }
  ~AnimatorClip() override { Content::Unmount(mounted); }
};

TEST_F(AnimatorClip, AnimatesMembersAndCallsFunctionsOnTime) {
  EXPECT_EQ(animator->State(), "Hidden");
  animator->SetFlag("Locked", true);
  animator->SetTrigger("Show");
  app.Step();
  EXPECT_EQ(animator->State(), "Hidden");
  animator->SetFlag("Locked", false);
  app.Step();
  EXPECT_EQ(animator->State(), "Open");
  EXPECT_TRUE(panel->Active());
  EXPECT_EQ(object->Get<Popup>()->height, 2);
  app.Run(0.44f);
  EXPECT_EQ(callLog, "");
  app.Run(0.1f);
  EXPECT_EQ(callLog, "opened ");
  EXPECT_NEAR(panel->transform->Position().x, 2.1f, 0.3f);
  app.Run(1);
  EXPECT_EQ(panel->transform->Position().x, 4);
  object->Get<Popup>()->height = 7;
  app.Step();
  EXPECT_EQ(object->Get<Popup>()->height, 7) << "a finished clip no longer sets members";

  animator->SetNumber("Turns", 3);
  callLog.clear();
  app.Run(2.5f);
  EXPECT_EQ(animator->State(), "Spin");
  EXPECT_EQ(callLog, "opened opened opened ");
  animator->SetTrigger("Hide");
  callLog.clear();
  app.Run(0.5f);
  EXPECT_EQ(callLog, "closed ");
  EXPECT_FALSE(object->Active());
  object->SetActive(true);
  EXPECT_EQ(animator->State(), "Hidden") << "activating the object restarts the animator";
}

TEST_F(AnimatorClip, PausesWithTheGameUnlessUnscaled) {
  for (const bool unscaled : {false, true}) {
    animator->unscaled = unscaled;
    animator->Play("Open");
    Time::scale = 0;
    app.Run(2);
    EXPECT_EQ(panel->transform->Position().x, unscaled ? 4 : 0);
    Time::scale = 1;
  }
  animator->speed = 2;
  animator->Play("Open");
  app.Run(0.25f);
  EXPECT_NEAR(panel->transform->Position().x, 2, 0.3f) << "twice as fast";
}

TEST(Clips, RejectUnsupportedConditions) {
  TestApp app;
  const auto loads = [](const char* condition) {
    const std::string text =
        fmt::format(R"({{"states": {{"Open": {{}}}}, "passages": [{{"to": "Open", "when": ["{}"]}}]}})", condition);
    const int mounted = Content::Mount({{"clips/test_condition.json", text}});
    const bool loaded = Guard("[Test]", [] { Clips::Load("test_condition"); });
    Content::Unmount(mounted);
    return loaded;
  };
  for (const char* condition : {"Open", "!Open", "Kind = 3", "Speed>0.5", "Height < -1"})
    EXPECT_TRUE(loads(condition)) << condition;
  for (const char* condition : {"Kind == 3", "Kind != 3", "Speed >= 1", "!Kind = 3", "Speed > fast", "> 1", ""})
    EXPECT_FALSE(loads(condition)) << condition;
}

TEST(Curve, PassesThroughItsKeysWithoutOvershooting) {
  const Curve curve({{0, 1}, {1, 3}, {2, 3}, {4, 0}});
  float most = 0;
  for (float t = 0; t < 4; t += 0.05f) most = std::max(most, curve.At(t));
  EXPECT_LE(most, 3.0001f);
  const std::pair<float, float> cases[] = {{-1, 1}, {0, 1}, {1, 3}, {1.5f, 3}, {2, 3}, {4, 0}, {9, 0}};
  for (const auto& [time, value] : cases) EXPECT_NEAR(curve.At(time), value, 1e-5f) << time;
  EXPECT_NEAR(Curve::EaseInOut().At(0.5f), 0.5f, 1e-5f);
  EXPECT_NEAR(Curve::EaseInOut().At(0.25f), 0.15625f, 1e-5f);
  EXPECT_EQ(Curve().At(1), 0);

  Curve read;
  ReadContext context;
  read.ReadJson(ParseJson("[[0, 0, 0, 2], [1, 0, -2, 0]]"), context);
  EXPECT_NEAR(read.At(0.5f), 0.5f, 1e-5f) << "slopes given in the file are used";
}

}  // namespace
