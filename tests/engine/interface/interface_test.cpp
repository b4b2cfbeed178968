#include <gtest/gtest.h>

#include "engine/interface/Button.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

struct Interface : testing::Test {
  TestApp app;
  SceneObject* canvas = Make(R"({"with": {"Canvas": {}}})");

  static SceneObject* Make(const char* text, SceneObject* parent = nullptr) {
    std::vector<std::string> faults;
    Json node = ParseJson(text);
    node["with"]["Rect"] = Json::object();
    SceneObject* made = CopyObject(Template::FromJson(node, "test", faults), parent);
    EXPECT_EQ(faults, std::vector<std::string>());
    return made;
  }
  void Click(vec2 at, vec2 releasedAt) {
    Input::SetPointer(0, at, true);
    app.Step();
    Input::SetPointer(0, releasedAt, true);
    app.Step();
    Input::SetPointer(0, releasedAt, false);
    app.Step();
  }
  void Click(vec2 at) { Click(at, at); }
};

TEST_F(Interface, PartsKeepTheirDistanceFromTheCornerTheyBelongTo) {
  const struct {
    const char* text;
    vec2 low, size;  // on a parent of 1000 x 600
  } cases[] = {
      {R"({"anchor": [0, 1], "at": [48, -32], "size": [100, 50]})", {48, 518}, {100, 50}},
      {R"({"anchor": [1, 0], "at": [-48, 32], "size": [100, 50]})", {852, 32}, {100, 50}},
      {R"({"stretch": true, "inset": [10, 20, 30, 40]})", {10, 20}, {960, 540}},
      {R"({"anchorMin": [0, 0.5], "anchorMax": [1, 0.5], "pivot": [0.5, 0], "at": [0, 0], "size": [-96, 80]})",
       {48, 300},
       {904, 80}},
  };
  SceneObject* parent = Make(R"({"size": [1000, 600]})", canvas);
  for (const auto& c : cases) {
    const Rect& rect = static_cast<Rect&>(*Make(c.text, parent)->transform);
    const vec2 low = vec2(parent->transform->FromWorld(rect.ToWorld(vec3(rect.Low(), 0)))) + vec2(500, 300);
    EXPECT_NEAR(glm::distance(low, c.low), 0, 1e-3f) << c.text;
    EXPECT_EQ(rect.Extent(), c.size) << c.text;
  }
}

TEST_F(Interface, ColumnsPlaceWhatIsActiveAndTakeItsSize) {
  SceneObject* column =
      Make(R"({"size": [200, 10], "with": {"StackLayout": {"gap": [0, 10], "padding": [5, 5, 5, 5], "fit": true}},
    "children": [{"name": "A", "size": [50, 40]}, {"name": "Hidden", "active": false}, {"name": "B", "size": [80, 20]}]})",
           canvas);
  app.Step();
  EXPECT_EQ(static_cast<Rect*>(column->transform)->Extent(), vec2(90, 80));
  const vec3 between = column->Child("A")->transform->Position() - column->Child("B")->transform->Position();
  EXPECT_NEAR(between.y, 40, 1e-3f);
}

TEST_F(Interface, TextBreaksShrinksOrIsCutWhereItsRoomEnds) {
  const struct {
    const char *how, *words;
    int lines;
    float widest;
  } cases[] = {
      {R"("wrap": false)", "You must beat the boss", 1, 1000},
      {R"("wrap": true)", "You must beat the boss", 3, 120},
      {R"("wrap": true)", "You<br>must", 2, 120},
      {R"("wrap": true)", "<nobr>You must beat</nobr>", 1, 1000},
      {R"("ellipsis": true)", "You must beat the boss", 1, 120},
      {R"("smallest": 5)", "You must beat the boss", 1, 120},
      {R"("rich": false)", "<b>", 1, 120},
      {R"("rich": true)", "<b></b>", 1, 0.1f},
      {R"("rich": true)", "1 < 2 <", 1, 120},
  };
  for (const auto& c : cases) {
    Text* text =
        Make(fmt::format(R"({{"size": [120, 100], "with": {{"Text": {{{}}}}}}})", c.how).c_str(), canvas)->Get<Text>();
    text->SetWords(c.words);
    EXPECT_EQ(text->Lines(), c.lines) << c.how << c.words;
    EXPECT_LE(text->Preferred().x, c.widest) << c.how << c.words;
  }
}

TEST_F(Interface, AClickReachesWhatLiesOnTopAndNothingElse) {
  const vec2 middle = vec2(Window::Size()) * 0.5f, beside = middle + vec2(0, 100);
  Button* below = Make(R"({"size": [100, 100], "with": {"Button": {}}})", canvas)->Get<Button>();
  int clicks = 0;
  below->onClick.Add([&] { ++clicks; });
  Click(middle);
  EXPECT_EQ(clicks, 1);
  Click(middle, beside);
  Click(beside, middle);
  EXPECT_EQ(clicks, 1) << "only down and up over the same button is a click";

  SceneObject* above = Make(R"({"size": [50, 50], "with": {"Image": {}, "Group": {}}})", canvas);
  Click(middle);
  EXPECT_EQ(clicks, 1);
  above->Get<Group>()->blocksPointer = false;
  Click(middle);
  EXPECT_EQ(clicks, 2);
  below->interactable = false;
  Click(middle);
  EXPECT_EQ(clicks, 2);
}

TEST_F(Interface, DraggingAListMovesItAndPressesNothing) {
  SceneObject* list =
      Make(R"({"size": [200, 200], "with": {"ScrollView": {"content": "Inside"}, "Mask": {}}, "children": [
    {"name": "Inside", "anchor": [0, 1], "size": [200, 1000], "with": {"Button": {}}}]})",
           canvas);
  int clicks = 0;
  list->Child("Inside")->Get<Button>()->onClick.Add([&] { ++clicks; });
  const vec2 middle = vec2(Window::Size()) * 0.5f;
  Click(middle, middle + vec2(0, 60));
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(list->Get<ScrollView>()->Offset().y, 50);
  list->Get<ScrollView>()->SetOffset({0, 5000});
  EXPECT_EQ(list->Get<ScrollView>()->Offset().y, 800) << "it ends where its content ends";
}

}  // namespace
