#include "tests/engine/interface/Interface.h"

#include "engine/draw/Quads.h"
#include "engine/draw/Texture.h"
#include "engine/interface/Atlas.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "engine/interface/Theme.h"
#include "engine/interface/Toggle.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Screen.h"
#include "engine/play/ScreenFaults.h"
#include "engine/scene/Layers.h"

namespace {

// Records the pointer events that it receives.
class Witness : public Widget, public PointerTarget {
 public:
  bool press = true, drag = true, drop = false;
  static inline std::string events;
  bool TakesPress() const override { return press; }
  bool TakesDrag() const override { return drag; }
  bool TakesDrop() const override { return drop; }
  void OnPointerDown(const PointerEvent&) override { Record("down"); }
  void OnBeginDrag(const PointerEvent&) override { Record("begin"); }
  void OnDrag(const PointerEvent&) override { Record("drag"); }
  void OnPointerUp(const PointerEvent&) override { Record("up"); }
  void OnClick(const PointerEvent&) override { Record("click"); }
  void OnDrop(const PointerEvent&) override { Record("drop"); }
  void OnEndDrag(const PointerEvent&) override { Record("end"); }
  MEMBERS(Witness, Widget, press, drag, drop)

 private:
  void Record(const char* what) { events += object->name + " " + what + ", "; }
};
REGISTER(Witness)

// Draws one letter in `sizes` different sizes.
class Scribe : public Widget {
 public:
  int sizes = 0, drawn = 0;
  void Draw(const Brush& brush) override {
    ++drawn;
    for (int i = 0; i < sizes; ++i) brush.Letter({0, 0}, "display", 'A', 100 + float(i) / 2, Colour{1, 1, 1, 1});
  }
  MEMBERS(Scribe, Widget, sizes)
};
REGISTER(Scribe)

// Has a function that a button calls, as set in a template.
class Till : public Component {
 public:
  int sold = 0;
  void Sell(int count) { sold += count; }
  MEMBERS(Till, Component, Sell)
};
REGISTER(Till)

TEST_F(Interface, OpaqueFullScreenImagesHideEverythingBehind) {
  const struct {
    const char* parts;
    float wider;
    bool hides;
  } cases[] = {{R"("Image": {"colour": "#102030"})", 0, true},
               {R"("Image": {"colour": "#10203080"})", 0, false},
               {R"("Image": {"colour": "#102030", "radius": 20})", 0, false},
               {R"("Image": {"colour": "#102030"}, "Group": {"alpha": 0.5})", 0, false},
               {R"("Image": {"colour": "#102030"})", -4, false}};
  Make(R"({"size": [100, 100], "with": {"Image": {}}})", canvas);
  for (const auto& c : cases) {
    const std::string text = fmt::format(
        R"({{"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [{}, 0], "with": {{{}}}}})", c.wider, c.parts);
    SceneObject* over = Make(text, canvas);
    app.Step();
    Canvas::DrawAll();
    EXPECT_EQ(Quads::CoverAll(), c.hides) << text;
    EXPECT_EQ(Quads::Count() == 1, c.hides) << text;
    Quads::Clear();
    Destroy(over);
    app.Step();
  }
}

TEST_F(Interface, EntrancesRestartWhenReactivated) {
  SceneObject* part =
      Make(R"({"at": [20, 0], "with": {"Entrance": {"seconds": 1, "ease": "Linear", "from": [100, 0]}, "Group": {}}})",
           canvas);
  app.Run(0.9f);
  part->SetActive(false);
  part->SetActive(true);
  app.Run(0.5f);
  EXPECT_NEAR(part->Get<Group>()->alpha, 0.5f, 0.05f);
  EXPECT_NEAR(Rect::Of(part)->At().x, 70, 5);
  app.Run(0.7f);
  EXPECT_EQ(Rect::Of(part)->At().x, 20) << "it ends at its own position";
  part->SetActive(false);
  Rect::Of(part)->SetAt({50, 0});
  part->SetActive(true);
  app.Run(1.2f);
  EXPECT_EQ(Rect::Of(part)->At().x, 50) << "even if it was moved while hidden";
}

TEST_F(Interface, AnchorsKeepTheDistanceToTheirCorner) {
  const struct {
    const char* text;
    vec2 low, size;  // within a parent of 1000 x 600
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
    const Rect& rect = *Rect::Of(Make(c.text, parent));
    const vec2 low = vec2(parent->transform->FromWorld(rect.ToWorld(vec3(rect.Low(), 0)))) + vec2(500, 300);
    EXPECT_NEAR(glm::distance(low, c.low), 0, 1e-3f) << c.text;
    EXPECT_EQ(rect.Extent(), c.size) << c.text;
  }
}

TEST_F(Interface, ChangingTheParentKeepsThePosition) {
  SceneObject* corner = Make(R"({"anchor": [1, 1], "size": [300, 200], "scale": [2, 2, 0]})", canvas);
  SceneObject* part = Make(R"({"anchor": [0, 0], "at": [30, 40], "size": [10, 10]})", canvas);
  const auto middle = [&] { return vec2(part->transform->ToWorld(vec3(5, 5, 0))); };
  const vec2 before = middle();
  part->SetParent(corner);
  EXPECT_NEAR(glm::distance(middle(), before), 0, 1e-3f);
  EXPECT_NEAR(glm::distance(vec2(part->transform->FromWorld(vec3(before, 0))), vec2(5)), 0, 1e-3f)
      << "also below a flattened parent";
}

TEST_F(Interface, TheCanvasScalesToEveryScreenShape) {
  const struct {
    ivec2 pixels;
    vec2 units;
  } cases[] = {{{1920, 1080}, {1920, 1080}},
               {{1280, 720}, {1920, 1080}},
               {{2520, 1080}, {2520, 1080}},
               {{800, 600}, {1600, 1200}}};
  const Rect& corner = *Rect::Of(Make(R"({"anchor": [1, 1], "at": [-48, -32], "size": [80, 80]})", canvas));
  for (const auto& c : cases) {
    Window::defaultSize = c.pixels;
    app.Step();
    EXPECT_NEAR(glm::distance(Rect::Of(canvas)->Extent(), c.units), 0, 0.01f);
    vec3 corners[4];
    corner.Corners(corners);
    EXPECT_NEAR(glm::distance(vec2(corners[2]), c.units * 0.5f - vec2(48, 32)), 0, 0.01f);
  }
}

TEST_F(Interface, PortraitLayoutsAreUndoneInLandscape) {
  const Rect& part = *Rect::Of(Make(R"({"at": [10, 0], "size": [300, 50],
    "with": {"Upright": {"at": [0, 70], "size": [200, 90]}}})",
                                    canvas));
  for (const bool upright : {false, true, false, true}) {
    Screen::ShowDevice("phone", upright ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft);
    app.Step();
    EXPECT_EQ(part.At(), upright ? vec2(0, 70) : vec2(10, 0));
    EXPECT_EQ(part.Size(), upright ? vec2(200, 90) : vec2(300, 50));
  }
}

TEST_F(Interface, ColumnsFitTheirActiveChildren) {
  SceneObject* column =
      Make(R"({"size": [200, 10], "with": {"StackLayout": {"gap": [0, 10], "padding": [5, 5, 5, 5], "fit": true}},
    "children": [{"name": "A", "size": [50, 40]}, {"name": "Hidden", "active": false}, {"name": "B", "size": [80, 20]}]})",
           canvas);
  app.Step();
  EXPECT_EQ(Rect::Of(column)->Extent(), vec2(90, 80));
  const vec3 between = column->Child("A")->transform->Position() - column->Child("B")->transform->Position();
  EXPECT_NEAR(between.y, 40, 1e-3f);
}

TEST_F(Interface, LongTextWrapsShrinksOrIsCutOff) {
  const struct {
    const char *how, *words;
    int lines;
    float widest;
  } cases[] = {
      {R"("wrap": false)", "You must beat the boss", 1, 1000},
      {R"("wrap": true)", "You must beat the boss", 3, 120},
      {R"("wrap": true)", "You<br>must", 2, 120},
      {R"("wrap": true)", "<nobr>You must beat</nobr>", 1, 1000},
      {R"("wrap": true, "alignX": "Centre")", "You must beat unquestionably it", 4, 1000},
      {R"("wrap": true, "alignX": "Centre")", " a wonder of", 2, 120},
      {R"("ellipsis": true)", "You must beat the boss", 1, 120},
      {R"("smallest": 5)", "You must beat the boss", 1, 120},
      {R"("alignX": "Centre")", "   ", 1, 0},
      {R"("rich": false)", "<b>", 1, 120},
      {R"("rich": true)", "<b></b>", 1, 0.1f},
      {R"("rich": true)", "1 < 2 <", 1, 120},
  };
  for (const auto& c : cases) {
    Text* text = Make(fmt::format(R"({{"size": [120, 100], "with": {{"Text": {{{}}}}}}})", c.how), canvas)->Get<Text>();
    text->SetWords(c.words);
    EXPECT_EQ(text->Lines(), c.lines) << c.how << c.words;
    EXPECT_LE(text->Preferred().x, c.widest) << c.how << c.words;
  }
}

TEST_F(Interface, FindsTheTextLinkBelowThePointer) {
  Text* text = Make(R"({"size": [900, 100], "with": {"Text": {"alignX": "Centre"}}})", canvas)->Get<Text>();
  text->SetWords("Read our<br><link=\"https://rovanta.test/terms?a=1\">terms</link> first");
  const float left = text->Preferred().x / 2 * text->object->GetInParents<Canvas>()->Scale();
  EXPECT_EQ(text->LinkAt(middle + vec2(8 - left, -10)), "https://rovanta.test/terms?a=1");
  EXPECT_EQ(text->LinkAt(middle + vec2(8 - left, 10)), "") << "the line above";
  EXPECT_EQ(text->LinkAt(middle + vec2(left - 8, -10)), "") << "the text after the link";
}

TEST_F(Interface, ATapShorterThanAFrameCounts) {
  int clicks = 0;
  Make(R"({"size": [100, 100], "with": {"Button": {"keys": ["B"]}}})", canvas)->Get<Button>()->onClick.Add([&] {
    ++clicks;
  });
  for (const int pointer : {0, 1}) {
    Input::SetPointer(pointer, middle, true);
    Input::SetPointer(pointer, middle, false);
    app.Step();
    app.Step();
  }
  EXPECT_EQ(clicks, 2);
  for (int tap = 0; tap < 2; ++tap) {
    Input::SetKey("B", true);
    Input::SetKey("B", false);
    app.Step();
    EXPECT_TRUE(Input::Pressed("B"));
  }
  app.Step();
  EXPECT_EQ(clicks, 4);
}

TEST_F(Interface, AButtonIsHeldUntilItsLastFingerLifts) {
  const Button* pedal = Make(R"({"size": [100, 100], "with": {"Button": {}}})", canvas)->Get<Button>();
  const struct {
    int finger;
    bool down, held;
  } steps[] = {{1, true, true}, {2, true, true},  {1, false, true},
               {1, true, true}, {2, false, true}, {1, false, false}};
  for (const auto& step : steps) {
    Input::SetPointer(step.finger, middle, step.down);
    app.Step();
    EXPECT_EQ(pedal->IsPressed(), step.held) << "step " << &step - steps;
  }
}

TEST_F(Interface, TapsSlightlyBesideASmallButtonCount) {
  ASSERT_TRUE(Screen::ShowDevice("phone", ScreenOrientation::LandscapeLeft));
  int clicks = 0;
  Button* button = Make(R"({"size": [60, 60], "with": {"Button": {}}})", canvas)->Get<Button>();
  button->onClick.Add([&] { ++clicks; });
  app.Step();
  const vec2 edge = canvas->Get<Canvas>()->ToPixels(vec2(button->transform->ToWorld({30, 0, 0})));
  const float millimetre = Screen::DotsPerInch() / 25.4f;
  const struct {
    int pointer;  // 0: the mouse
    float missed;
    int clicks;
  } cases[] = {{1, -1, 1}, {1, 2, 1}, {1, 5, 0}, {0, 2, 0}};
  for (const auto& c : cases) {
    clicks = 0;
    for (const bool down : {true, false}) {
      Input::SetPointer(c.pointer, edge + vec2(c.missed * millimetre, 0), down);
      app.Step();
    }
    EXPECT_EQ(clicks, c.clicks) << c.pointer << " missed by " << c.missed;
  }
}

TEST_F(Interface, KeysHeldWhileAMenuOpensPressOnlyDrivingControls) {
  Input::SetKey("B", true);
  app.Step();
  int menu = 0, pedal = 0;
  Make(R"({"size": [50, 50], "with": {"Button": {"keys": ["B"]}}})", canvas)->Get<Button>()->onClick.Add([&] {
    ++menu;
  });
  Make(R"({"size": [50, 50], "at": [99, 0], "with": {"Button": {"keys": ["B"], "focusable": false}}})", canvas)
      ->Get<Button>()
      ->onClick.Add([&] { ++pedal; });
  app.Step();
  app.Step();
  Input::SetKey("B", false);
  app.Step();
  app.Step();
  EXPECT_EQ(menu, 0);
  EXPECT_EQ(pedal, 1);
  PressKey("B");
  EXPECT_EQ(menu, 1);

  Input::SetKey("B", true);
  app.Step();
  Make(R"({"size": [100, 100], "with": {"Image": {}}})", canvas);
  Input::SetKey("B", false);
  app.Step();
  app.Step();
  EXPECT_EQ(menu, 1) << "a window covers the button by now";
}

TEST_F(Interface, AKeyThatClosesAMenuPressesNothingElse) {
  Button* nitro = Make(R"({"with": {"Button": {"focusable": false, "keys": ["Pad A"]}}})", canvas)->Get<Button>();
  Button* resume = Make(R"({"with": {"Button": {"look": "next"}}})", canvas)->Get<Button>();
  resume->onClick.Add([&] { resume->object->SetActive(false); });
  Input::SetKey("Pad A", true);
  for (int frame = 0; frame < 3; ++frame) app.Step();
  EXPECT_FALSE(resume->Active());
  EXPECT_FALSE(nitro->IsPressed());
  Input::SetKey("Pad A", false);
  Input::SetKey("Pad A", true);
  app.Step();
  EXPECT_TRUE(nitro->IsPressed()) << "it was pressed again";
}

TEST_F(Interface, RedrawsEverythingWhenTheFontAtlasIsFull) {
  const auto* first = Make(R"({"with": {"Scribe": {}}})", canvas)->Get<Scribe>();
  auto* second = Make(R"({"with": {"Scribe": {}}})", canvas)->Get<Scribe>();
  Canvas::DrawAll();
  EXPECT_EQ(first->drawn, 1);
  second->sizes = 500;  // more than the atlas holds
  Canvas::DrawAll();
  EXPECT_EQ(first->drawn, 4) << "redrawn with an empty atlas, then with a larger one";
  Canvas::DrawAll();
  EXPECT_EQ(first->drawn, 5) << "the larger atlas has room for all letters";
}

TEST_F(Interface, FontsAddedLaterGetTheirOwnLetters) {
  auto& faces = const_cast<Theme&>(Theme::Get()).faces;
  faces["late"].file = "missing.ttf";
  TextLayout text;
  text.Set("Anna", {}, vec2(0));
  EXPECT_THROW(text.Set("<font=late>A</font>", {}, vec2(0)), std::runtime_error);
  EXPECT_EQ(text.Lines(), 0) << "the old lines have lost their letters";
  faces["late"] = faces["display"];
  faces["other"] = faces["bold"];
  EXPECT_NE(Atlas::Letter("other", 'A', 40).uvLow, Atlas::Letter("late", 'A', 40).uvLow);
}

TEST_F(Interface, CapitalsAlsoReplaceTheSharpS) {
  Text* text = Make(R"({"with": {"Text": {"style": "T3", "words": "Süßes"}}})", canvas)->Get<Text>();
  const float width = text->Preferred().x;
  text->SetWords("SÜSSES");
  EXPECT_EQ(width, text->Preferred().x);
}

TEST_F(Interface, DevanagariLettersAreJoined) {
  Text* text = Make(R"({"size": [900, 100], "with": {"Text": {}}})", canvas)->Get<Text>();
  const auto width = [&](const char* words) {
    text->SetWords(words);
    return text->Preferred().x;
  };
  EXPECT_LT(width("क्ष"), 0.8f * (width("क्") + width("ष")));  // one shape instead of three
  EXPECT_EQ(width("क<b></b>क"), 2 * width("क"));
  EXPECT_EQ(width("क\nक"), width("क"));
  const float latin = width("Rovanta 7");
  TextLayout::language = {"Devanagari", true};
  EXPECT_EQ(width("Rovanta 7"), latin) << "digits and Latin letters keep their font";
  TextLayout::language = {"", false};
  text->style = "D5";
  const float plain = width("Rovanta");
  TextLayout::language = {};
  EXPECT_NE(width("Rovanta"), plain) << "text follows a change of language at once";
}

TEST_F(Interface, ClicksReachOnlyTheTopmostPart) {
  const vec2 beside = middle + vec2(0, 100);
  Button* below = Make(R"({"size": [100, 100], "with": {"Button": {}}})", canvas)->Get<Button>();
  int clicks = 0;
  below->onClick.Add([&] { ++clicks; });
  Click(middle);
  EXPECT_EQ(clicks, 1);
  Click(middle, beside);
  Click(beside, middle);
  EXPECT_EQ(clicks, 1) << "a click has to begin and end on the same button";

  SceneObject* above = Make(R"({"size": [50, 50], "with": {"Image": {}, "Group": {}}})", canvas);
  Click(middle);
  EXPECT_EQ(clicks, 1);
  above->Get<Group>()->blocksPointer = false;
  Click(middle);
  EXPECT_EQ(clicks, 2);
  Make(R"({"scale": [0, 0, 1], "with": {"Image": {}}})", canvas);
  Click(middle);
  EXPECT_EQ(clicks, 3) << "a part that is scaled to 0 covers nothing";
  below->interactable = false;
  Click(middle);
  EXPECT_EQ(clicks, 3);
}

TEST_F(Interface, AButtonThatReappearsBelowTheMouseLightsUp) {
  Button* button = Make(R"({"size": [100, 100], "with": {"Button": {}}})", canvas)->Get<Button>();
  Input::SetPointer(0, middle, false);
  app.Step();
  for (const bool shown : {false, true}) {
    button->object->SetActive(shown);
    app.Step();
  }
  Input::SetPointer(0, middle + vec2(1, 0), false);
  app.Step();
  EXPECT_EQ(button->CurrentState(), Pressable::State::Over);
  button->onClick.Add([&] {  // as a message that is followed by another one
    for (const bool shown : {false, true}) button->object->SetActive(shown);
  });
  Click(middle);
  EXPECT_EQ(button->CurrentState(), Pressable::State::Over);
}

TEST_F(Interface, ADoubleClickDoesNotPressAButtonThatJustAppeared) {
  const char* const button = R"({"size": [100, 100], "with": {"Button": {"look": "next"}}})";
  const std::function<void()> byMouse = [&] { Click(middle); }, byKey = [&] { PressKey("Return"); };
  const std::function<void()> byFinger = [&] {
    for (const bool down : {true, false}) {
      Input::SetPointer(1, middle, down);
      app.Step();
    }
  };
  for (const auto& press : {byMouse, byFinger, byKey}) {
    SceneObject* page = Make("{}", canvas);
    int opened = 0, closed = 0;
    Make(button, page)->Get<Button>()->onClick.Add([&] {
      ++opened;
      Make(button, page)->Get<Button>()->onClick.Add([&] { ++closed; });
    });
    press();
    press();
    EXPECT_EQ(closed, 0);
    app.Run(0.3f);
    press();
    press();
    EXPECT_EQ(closed, 2) << "a button that was already visible takes both clicks";
    EXPECT_EQ(opened, 1);
    Destroy(page);
    app.Run(0.3f);
  }
}

TEST_F(Interface, MaskedDisabledAndTransparentPartsIgnoreThePointer) {
  // Canvas units to the right and upwards from the middle. The button extends 100 each way.
  constexpr float corner = 90;
  const struct {
    const char* around;
    bool middle, corner;
  } cases[] = {{R"("Mask": {})", true, true},
               {R"("Mask": {"radius": 100})", true, false},
               {R"("Canvas": {})", true, true},
               {R"("Canvas": {"enabled": false})", false, false},
               {R"("Canvas": {"ownOrder": false, "layer": 9}, "Mask": {"radius": 100})", true, false}};
  const char* const button = R"({{"size": [200, 200], "with": {{{}}}, "children": [
    {{"name": "Apart", "size": [200, 200], "with": {{{}}}, "children": [
      {{"name": "Button", "size": [200, 200], "with": {{"Button": {{}}}}}}]}}]}})";
  const auto below = [&](float units) { return BelowPointer(middle + units * canvas->Get<Canvas>()->Scale()); };
  for (const auto& c : cases)
    for (const char* apart : {"", R"("Canvas": {"layer": 2})"}) {
      SceneObject* wrapper = Make(fmt::format(fmt::runtime(button), c.around, apart), canvas);
      const SceneObject* target = wrapper->Child("Apart/Button");
      EXPECT_EQ(below(0) == target, c.middle) << c.around << apart;
      EXPECT_EQ(below(corner) == target, c.corner) << c.around << apart;
      EXPECT_EQ(target->layer, Layers::Named("UI"));
      Destroy(wrapper);
      app.Step();
    }

  Picture ring(3, 3);
  for (int i = 0; i < 9; ++i) ring.pixels[size_t(i) * 4 + 3] = i == 4 ? 0 : 255;
  SceneObject* frame = Make(R"({"size": [200, 200], "with": {"Image": {"solidFrom": 0.5}}})", canvas);
  frame->Get<Image>()->picture = std::make_shared<Texture>(ring);
  EXPECT_EQ(below(0), nullptr);
  EXPECT_EQ(below(corner), frame);
}

TEST_F(Interface, HigherLayersAreOnTop) {
  for (const int layer : {5, 2, 9, 0})
    Make(fmt::format(R"({{"name": "{0}", "size": [100, 100], "with": {{"Canvas": {{"layer": {0}}}, "Button": {{}}}}}})",
                     layer),
         canvas);
  for (const char* top : {"9", "5", "2", "0"}) {
    SceneObject* found = BelowPointer(middle);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->name, top);
    found->SetActive(false);
  }
}

TEST_F(Interface, PointerEventsGoToTheNearestHandler) {
  SceneObject* list =
      Make(R"({"name": "List", "size": [400, 400], "with": {"Witness": {"press": false, "drop": true}}})", canvas);
  Make(R"({"name": "Card", "size": [100, 100], "with": {"Witness": {"drag": false}}})", list);
  Witness::events.clear();
  Click(middle);
  EXPECT_EQ(Witness::events, "Card down, Card up, Card click, ");
  Witness::events.clear();
  Click(middle, middle + vec2(40, 0));
  EXPECT_EQ(Witness::events, "Card down, List begin, List drag, Card up, List drop, List end, ");
}

TEST_F(Interface, ButtonsCallFunctionsOfTheirParents) {
  Till* till = Make(R"-({"size": [300, 300], "with": {"Till": {}}, "children": [
    {"name": "Buy", "size": [100, 100], "with": {"Button": {"click": "Till.Sell(3)", "keys": ["B"]}}}]})-",
                    canvas)
                   ->Get<Till>();
  Click(middle);
  EXPECT_EQ(till->sold, 3);
  PressKey("B");
  EXPECT_EQ(till->sold, 6);
  till->object->GetOrAdd<Group>()->interactable = false;
  Click(middle);
  PressKey("B");
  EXPECT_EQ(till->sold, 6) << "a disabled group disables its buttons";
  till->Get<Group>()->interactable = true;
  Make(R"({"size": [400, 400], "with": {"Image": {}}})", canvas);
  PressKey("B");
  EXPECT_EQ(till->sold, 6) << "keys can't press a covered button";
}

TEST_F(Interface, OnlyOneTabIsSelectedAtATime) {
  SceneObject* tabs = Make(R"({"size": [300, 60], "with": {"ToggleGroup": {}}, "children": [
    {"name": "A", "anchor": [0, 0.5], "size": [100, 60], "with": {"Toggle": {"on": true}}},
    {"name": "B", "anchor": [1, 0.5], "size": [100, 60], "with": {"Toggle": {}}}]})",
                           canvas);
  Toggle *a = tabs->Child("A")->Get<Toggle>(), *b = tabs->Child("B")->Get<Toggle>();
  std::string log;
  a->onChanged.Add([&](bool on) { log += on ? "A on " : "A off "; });
  b->onChanged.Add([&](bool on) { log += on ? "B on " : "B off "; });
  b->Switch(true);
  EXPECT_FALSE(a->On());
  b->Switch(false);
  EXPECT_TRUE(b->On());
  EXPECT_EQ(log, "A off B on ");
  a->SetOn(true);
  EXPECT_EQ(log, "A off B on ") << "SetOn doesn't raise onChanged";
}

TEST_F(Interface, KeysActOnTheFocusedControl) {
  int pressed = 0;
  for (const char* name : {"Left", "Right"}) {
    Button* button = Make(R"({"size": [100, 60], "with": {"Button": {}}})", canvas)->Get<Button>();
    button->GetRect().SetAt({*name == 'L' ? -100 : 100, 0});
    button->onClick.Add([&, name] { pressed += *name == 'L' ? 1 : 10; });
  }
  TextField* field =
      Make(R"({"size": [300, 60], "at": [0, -100], "with": {"TextField": {"longest": 4}}})", canvas)->Get<TextField>();
  PressKey("Return");
  EXPECT_EQ(pressed, 0);
  PressKey("Pad Down");
  EXPECT_TRUE(Control::Focused()) << "the D-pad sets the focus";
  Control::SetFocus(nullptr);
  for (const char* key : {"Tab", "Return", "Right", "Return", "Down"}) PressKey(key);
  EXPECT_EQ(pressed, 11);
  ASSERT_EQ(Control::Focused(), field);
  Input::typed.Raise("Zoë!?");
  EXPECT_EQ(field->Words(), "Zoë!");
  for (const char* key : {"Backspace", "Backspace"}) PressKey(key);
  EXPECT_EQ(field->Words(), "Zo");
  const char* const corrections[][3] = {{"Left", "e", "Zeo"},
                                        {"Home", "A", "AZeo"},
                                        {"Delete", "", "Aeo"},
                                        {"Backspace", "Z", "Zeo"},
                                        {"Delete", "", "Zo"}};
  for (const auto& [key, typed, words] : corrections) {
    PressKey(key);
    Input::typed.Raise(typed);
    EXPECT_EQ(field->Words(), words) << key << " and " << typed;
  }
  std::string done;
  field->onDone.Add([&](const std::string& words) { done = words; });
  PressKey("Return");
  Input::typed.Raise("x");
  EXPECT_EQ(done, "Zo");
  EXPECT_EQ(field->Words(), "Zo");
}

TEST_F(Interface, TypingReplacesFullySelectedText) {
  int saved = 0, left = 0;
  SceneObject* form = Make(R"({"name": "Form", "size": [600, 400], "children": [
    {"name": "Name", "at": [0, 100], "size": [300, 60], "with": {"TextField": {"longest": 4, "answer": "Save"}}},
    {"name": "Save", "size": [300, 60], "with": {"Button": {"look": "next", "keys": ["Return", "Pad A"]}}},
    {"name": "Leave", "at": [0, -100], "size": [300, 60], "with": {"Button": {"keys": ["Pad B"]}}}]})",
                           canvas);
  form->Child("Save")->Get<Button>()->onClick.Add([&] { ++saved; });
  form->Child("Leave")->Get<Button>()->onClick.Add([&] { ++left; });
  TextField* field = form->Child("Name")->Get<TextField>();
  app.Step();
  const struct {
    const char *key, *typed, *words;
  } cases[] = {{"", "Zoë", "Zoë"},     {"", "Maximus", "Maxi"},   {"", "\n", "Anna"},
               {"Backspace", "", ""},  {"Backspace", "Bo", "Bo"}, {"Left", "x", "Anna"},
               {"Right", "x", "Anna"}, {"End", "x", "Anna"},      {"Home", "x", "Anna"}};
  for (const auto& c : cases) {
    field->SetWords("Anna");
    field->EditAll();
    if (*c.key) PressKey(c.key);
    Input::typed.Raise(c.typed);
    EXPECT_EQ(field->Words(), c.words) << c.key << " and " << c.typed;
  }
  for (const char* key : {"Return", "Pad A"}) {
    field->EditAll();
    PressKey(key);
    EXPECT_FALSE(Control::Focused()) << key;
  }
  EXPECT_EQ(saved, 2);
  field->EditAll();
  PressKey("Pad B");
  EXPECT_EQ(left, 1) << "gamepad buttons work while a field is edited";
}

TEST_F(Interface, TextFieldsSupportMouseAndClipboard) {
  TextField* field = Make(R"({"size": [600, 60], "with": {"TextField": {"longest": 6}}})", canvas)->Get<TextField>();
  std::string done;
  field->onDone.Add([&](const std::string& words) { done = words; });
  field->SetWords("nn");
  const float half = 290 * canvas->Get<Canvas>()->Scale();
  const std::pair<float, const char*> clicks[] = {{-half, "A"}, {half, "a"}};
  for (const auto& [aside, letter] : clicks) {
    Click(middle + vec2(aside, 0));
    Input::typed.Raise(letter);
  }
  EXPECT_EQ(field->Words(), "Anna");
  Clipboard::Copy(" Bell of the lane");
  Input::SetKey("Left Ctrl", true);
  PressKey("V");
  Input::SetKey("Left Ctrl", false);
  EXPECT_EQ(field->Words(), "Anna B") << "pasted text is cut to the maximum length";
  Input::SetKey("Backspace", true);
  app.Run(0.3f);
  EXPECT_EQ(field->Words(), "Anna ") << "a short press deletes one letter";
  for (const bool down : {false, true}) Input::SetKey("Backspace", down);
  app.Step();
  EXPECT_EQ(field->Words(), "Anna") << "so does a second one within the same frame";
  app.Run(1);
  Input::SetKey("Backspace", false);
  app.Step();
  EXPECT_EQ(field->Words(), "") << "holding the key deletes the rest";
  Input::typed.Raise("Ben");
  Click(middle + vec2(0, 200));
  EXPECT_FALSE(Control::Focused());
  EXPECT_EQ(done, "Ben");
  for (const float aside : {0, 200}) {
    for (const bool down : {true, false}) {
      Input::SetPointer(1, middle + vec2(0, aside), down);
      app.Step();
    }
    EXPECT_EQ(Control::Focused() == field, aside == 0) << "fingers do the same as the mouse";
  }
}

TEST_F(Interface, ReportsInvisiblePartsThatCoverAButton) {
  Make(R"({"size": [300, 100], "with": {"Button": {"label": "GO"}}})", canvas);
  SceneObject* window = Make(R"({"stretch": true, "with": {"Image": {}, "Group": {}}})", canvas);
  for (const float alpha : {1.f, 0.f}) {
    window->Get<Group>()->alpha = alpha;
    app.Step();
    EXPECT_EQ(ScreenFaults().empty(), alpha > 0);
  }
}

TEST_F(Interface, ReportsWhatAPlayerCannotReadOrReach) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"children": [{"size": [300, 90], "with": {"Button": {}}}, {"with": {"Text": {}}}]})", "blocks the pointer"},
      {R"({"at": [960, 0], "with": {"Image": {}}})", "leaves the safe part"},
      {R"({"with": {"Image": {}}, "children": [{"with": {"Text": {"words": "white"}}}]})", "the same colour"},
      {R"({"size": [300, 2000], "with": {"ScrollView": {"content": "Rows"}}, "children": [
          {"name": "Rows", "size": [300, 3000], "children": [{"stretch": true}]}]})",
       "last entry"}};
  for (const auto& [part, fault] : cases) {
    SceneObject* made = Make(part, canvas);
    app.Step();
    EXPECT_NE(fmt::format("{}", fmt::join(ScreenFaults(), "; ")).find(fault), std::string::npos) << part;
    Destroy(made);
    app.Step();
    EXPECT_TRUE(ScreenFaults().empty());
  }
}

TEST_F(Interface, TheFocusReturnsAfterAWindowCloses) {
  for (const char* name : {"A", "B", "C"})
    Make(fmt::format(R"({{"name": "{}", "at": [{}, 0], "size": [100, 60], "with": {{"Button": {{}}}}}})", name,
                     (*name - 'B') * 200),
         canvas);
  Make(R"({"name": "Other page", "at": [5000, 0], "size": [100, 60], "with": {"Button": {"look": "next"}}})", canvas);
  const auto focus = [] { return Control::Focused() ? Control::Focused()->object->name : ""; };
  PressKey("Right");
  EXPECT_EQ(focus(), "A") << "the suggested button is on another page";
  PressKey("Right");
  SceneObject* window = Make(R"({"size": [2000, 2000], "with": {"Image": {}}})", canvas);
  app.Step();
  EXPECT_EQ(focus(), "");
  Destroy(window);
  app.Step();
  PressKey("Right");
  EXPECT_EQ(focus(), "C");
  PressKey("Right");
  EXPECT_EQ(focus(), "C") << "the focus stays on the visible page";
  Control* last = Control::Focused();
  for (const bool clicks : {true, false}) {
    Control::SetFocus(last);
    last->interactable = false;  // by its own press
    if (clicks) Click({1, 1});
    PressKey("Left");
    EXPECT_EQ(focus(), clicks ? "A" : "B") << "keys go on from a disabled button, unless the player has clicked";
    last->interactable = true;
  }
  Rect::Of(Control::Focused()->object)->SetAt({3000, 0});
  app.Step();
  EXPECT_EQ(focus(), "") << "a button that has left the screen loses the focus";
}

TEST_F(Interface, KeysTurnToTheNextPageUnlessAWindowCoversIt) {
  SceneObject* pages = Make(R"({"size": [1900, 1000], "with": {"ScrollView": {"content": "Pages", "horizontal": true}},
    "children": [{"name": "Pages", "anchor": [0, 0.5], "size": [5000, 1000], "with": {"Rect": {}}, "children": [
      {"name": "Here", "anchor": [0, 0.5], "at": [200, 0], "size": [100, 60], "with": {"Button": {}}},
      {"anchor": [0, 0.5], "at": [200, 100], "size": [100, 60], "with": {"Mask": {}}, "children": [
        {"name": "Hidden", "at": [2000, 0], "size": [100, 60], "with": {"Button": {}}}]},
      {"name": "There", "anchor": [0, 0.5], "at": [3000, 0], "size": [100, 60], "with": {"Button": {}}}]}]})",
                            canvas);
  const auto focus = [] { return Control::Focused() ? Control::Focused()->object->name : ""; };
  for (const char* name : {"Here", "There"}) {
    PressKey("Right");
    EXPECT_EQ(focus(), name);
  }
  pages->Get<ScrollView>()->SetScrollFraction({0, 0});
  Control::SetFocus(nullptr);
  Make(R"({"size": [2000, 2000], "with": {"Image": {}}, "children": [
    {"name": "Buy", "size": [100, 60], "with": {"Button": {}}}]})",
       canvas);
  for (int press = 0; press < 2; ++press) {
    PressKey("Right");
    EXPECT_EQ(focus(), "Buy");
  }
}

TEST_F(Interface, TheFocusStartsAtTheMostUsefulButton) {
  const struct {
    const char *settings, *key, *first;  // `settings`: of the button below "Close"; `first`: what gets the focus
  } cases[] = {{R"("look": "normal")", "Down", "Other"},
               {R"("look": "next", "keys": ["Return"])", "Right", "Other"},
               {R"("keys": ["B"])", "Tab", "Close"},
               {R"("look": "next", "interactable": false)", "Pad Stick Up", "Close"},
               {R"("keys": ["Left"])", "Left", ""}};
  for (const auto& c : cases) {
    SceneObject* page = Make(R"({"children": [
      {"name": "Close", "at": [0, 100], "with": {"Button": {"keys": ["Escape"]}}}]})",
                             canvas);
    Make(fmt::format(R"({{"name": "Other", "with": {{"Button": {{{}}}}}}})", c.settings), page);
    PressKey(c.key);
    const Control* now = Control::Focused();
    EXPECT_EQ(now ? now->object->name : "", c.first) << c.settings;
    Destroy(page);
    app.Step();
  }
}

TEST_F(Interface, WithoutFocusReturnPressesTheSuggestedButton) {
  const struct {
    const char *settings, *other;  // settings of the tested button, and of the one above it
    int first, second;             // clicks after one press of the key, and after two
    bool lit = false;              // a guide points at the button
  } cases[] = {{R"("look": "next")", R"("look": "normal")", 1, 2},
               {R"("look": "next", "costs": true)", R"("look": "normal")", 0, 1},
               {R"("look": "next", "costs": true, "keys": ["Return"])", R"("look": "normal")", 0, 1},
               {R"("look": "next", "costs": true, "offer": true)", R"("look": "normal")", 0, 0},
               {R"("look": "normal")", R"("look": "normal")", 0, 0},
               {R"("look": "next")", R"("keys": ["Return"])", 0, 0},
               {R"("look": "next", "interactable": false)", R"("look": "normal")", 0, 0},
               {R"("next": true)", R"("look": "next")", 1, 2},
               {R"("look": "normal")", R"("next": true)", 1, 2, true},
               {R"("look": "normal")", R"("look": "next", "keys": ["Return"])", 1, 2, true}};
  for (const auto& c : cases) {
    int pressed = 0;
    SceneObject* page = Make(R"({"name": "Page"})", canvas);
    Make(fmt::format(R"({{"at": [0, 100], "with": {{"Button": {{{}}}}}}})", c.other), page);
    Button* button = Make(fmt::format(R"({{"with": {{"Button": {{{}}}}}}})", c.settings), page)->Get<Button>();
    button->onClick.Add([&] { ++pressed; });
    Control::SetGuideTarget(c.lit ? button->object : nullptr);
    for (const int expected : {c.first, c.second}) {
      PressKey("Return");
      EXPECT_EQ(pressed, expected) << c.settings << ", other: " << c.other;
      app.Run(0.3f);  // time for the player to look
    }
    page->SetActive(false);
    app.Step();
    page->SetActive(true);
    EXPECT_FALSE(Control::Focused()) << "closing the page removes the focus";
    Destroy(page);
    app.Step();
  }
}

TEST_F(Interface, NothingIsBoughtBeforeThePlayerCanSeeTheFocusRing) {
  int paid = 0;
  Make(R"({"at": [0, 100], "with": {"Button": {}}})", canvas);
  Button* price = Make(R"({"with": {"Button": {"look": "next", "costs": true}}})", canvas)->Get<Button>();
  price->onClick.Add([&] { ++paid; });
  for (int press = 0; press < 20; ++press) PressKey("Pad A");
  EXPECT_EQ(paid, 0);
  app.Run(0.3f);
  for (int press = 0; press < 2; ++press) PressKey("Pad A");
  EXPECT_EQ(paid, 2) << "the focus ring has been visible long enough";
  PressKey("Up");
  PressKey("Down");
  PressKey("Pad A");
  EXPECT_EQ(paid, 3) << "the arrow keys have shown the focus ring";
}

TEST_F(Interface, TheFocusScrollsAListToItsEnd) {
  for (const int height : {100, 220}) {  // row heights: with and without the middle of the next row in view
    SceneObject* list = Make(R"({"size": [200, 250], "with": {"ScrollView": {"content": "Inside"}, "Mask": {}},
      "children": [{"name": "Inside", "anchor": [0, 1], "size": [200, 500],
        "with": {"StackLayout": {"gap": [0, 0], "fit": true}}}]})",
                             canvas);
    for (int row = 1; row <= 5; ++row)
      Make(fmt::format(R"({{"name": "{}", "size": [200, {}], "with": {{"Button": {{}}}}}})", row, height),
           list->Child("Inside"));
    app.Step();
    for (const char* name : {"1", "2", "3", "4", "5"}) {
      PressKey("Down");
      app.Run(0.5f);
      ASSERT_TRUE(Control::Focused());
      EXPECT_EQ(Control::Focused()->object->name, name) << height;
    }
    Destroy(list);
    app.Step();
  }
}

TEST_F(Interface, ArrowKeysStayInARowToWhichTheListStillScrolls) {
  SceneObject* pages = Make(R"({"size": [1900, 1000],
    "with": {"ScrollView": {"content": "Page", "horizontal": true, "vertical": false}},
    "children": [{"name": "Page", "size": [1900, 1000], "with": {"Rect": {}}, "children": [
      {"name": "List", "size": [600, 200], "with": {"Mask": {}, "ScrollView": {"content": "Page/List/Rows"}},
       "children": [{"name": "Rows", "anchor": [0.5, 1], "size": [600, 800], "with": {"Rect": {}}, "children": [
         {"name": "A", "at": [-100, 340], "size": [100, 60], "with": {"Button": {}}},
         {"name": "B", "at": [100, 340], "size": [100, 60], "with": {"Button": {}}},
         {"name": "C", "at": [-100, 40], "size": [100, 60], "with": {"Button": {}}},
         {"name": "D", "at": [100, 40], "size": [100, 60], "with": {"Button": {}}}]}]}]}]})",
                            canvas);
  for (ScrollView* list : pages->AllInChildren<ScrollView>()) list->onReveal = [](const Rect&) {};  // not there yet
  Control::SetFocus(pages->GetInChildren<Button>());
  for (const auto& [key, name] : {std::pair("Down", "C"), {"Right", "D"}}) {
    PressKey(key);
    ASSERT_TRUE(Control::Focused());
    EXPECT_EQ(Control::Focused()->object->name, name);
  }
}

TEST_F(Interface, ArrowKeysScrollListsWithoutButtons) {
  Make(R"({"at": [0, 300], "size": [100, 60], "with": {"Button": {}}})", canvas);
  SceneObject* list = Make(R"({"size": [400, 400], "with": {"ScrollView": {"content": "Rows"}, "Mask": {}},
    "children": [{"name": "Rows", "anchor": [0, 1], "size": [400, 3000], "with": {"Image": {}}}]})",
                           canvas);
  const auto offset = [&] { return list->Get<ScrollView>()->Offset().y; };
  PressKey("Down");
  EXPECT_EQ(offset(), 0) << "the first press only shows the focus";
  PressKey("Down");
  PressKey("Down");
  const float down = offset();
  EXPECT_GT(down, 50);
  PressKey("Up");
  EXPECT_NEAR(offset(), down / 2, 1);
}

TEST_F(Interface, WidgetsAreRejectedOutsideTheUI) {
  SceneObject* tree = new SceneObject("Tree");
  EXPECT_THROW(tree->Add<Button>(), std::runtime_error) << "a button needs a parent that is part of the UI";
  EXPECT_EQ(tree->Components().size(), 1u);
}

TEST_F(Interface, DraggingAListDoesNotPressItsButtons) {
  SceneObject* list =
      Make(R"({"size": [200, 200], "with": {"ScrollView": {"content": "Inside"}, "Mask": {}}, "children": [
    {"name": "Inside", "anchor": [0, 1], "size": [200, 1000], "with": {"Button": {}}}]})",
           canvas);
  int clicks = 0;
  list->Child("Inside")->Get<Button>()->onClick.Add([&] { ++clicks; });
  Click(middle, middle + vec2(0, 60));
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(list->Get<ScrollView>()->Offset().y, 50);
  list->Get<ScrollView>()->SetOffset({0, 5000});
  EXPECT_EQ(list->Get<ScrollView>()->Offset().y, 800) << "the list stops at the end of its content";
}

}  // namespace
