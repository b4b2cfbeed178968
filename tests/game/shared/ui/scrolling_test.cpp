#include "game/Game.h"  // first: opens the namespaces
#include "game/cards/windows/layout/QvGridLayoutGroup.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/ui/ExtensionMethods.h"
#include "game/shared/ui/scrolling/ScrollContent_Section_Tracker.h"
#include "game/shared/ui/scrolling/ScrollRects.h"
#include "tests/engine/interface/Interface.h"

namespace {

struct Scrolling : Interface {
  // Five pages of 600 units in a view of 1000.
  KxScrollSnapBehaviour* Pages(int count = 5) {
    Json page = {{"name", "Page"}, {"size", {600, 300}}, {"with", {{"Image", Json::object()}}}};
    Json pages = {{"size", {1000, 300}},
                  {"with",
                   {{"ScrollView", {{"content", "Pages"}, {"horizontal", true}, {"vertical", false}}},
                    {"KxScrollSnapBehaviour", Json::object()}}},
                  {"children", {{{"name", "Pages"}, {"anchor", {0, 0.5}}, {"children", Json::array()}}}}};
    for (int i = 0; i < count; ++i) pages["children"][0]["children"].push_back(page);
    KxScrollSnapBehaviour* made = Make(pages.dump(), canvas)->Get<KxScrollSnapBehaviour>();
    made->onScrollEnded.Add([this](int ended) { events += fmt::format("ended {} ", ended); });
    made->onScrollToPage.Add([this](int to) { events += fmt::format("to {} ", to); });
    made->onScrolledPercentage.Add([this](float at) { share = at; });
    app.Run(0.1f);
    events.clear();
    return made;
  }
  void Flick(float units, float seconds, float rest = 4) {
    const float unit = canvas->Get<Canvas>()->Scale();
    const int frames = int(std::round(seconds * 60));
    for (int i = 0; i <= frames; ++i) {
      Input::SetPointer(0, middle + vec2(units * unit * float(i) / float(frames), 0), true);
      app.Step();
    }
    Input::SetPointer(0, Input::PointerPosition(), false);
    app.Run(rest);
  }
  std::string events;
  float share = -1;
};

TEST_F(Scrolling, FlicksTurnOnePageAndSlowDragsSnapToTheNearest) {
  KxScrollSnapBehaviour* pages = Pages();
  const struct {
    float units, seconds;
    int from, to;
  } cases[] = {{-70, 0.2f, 0, 1}, {-40, 0.2f, 1, 1},  {90, 0.2f, 1, 0},   {-200, 1, 0, 0},
               {-400, 1, 0, 1},   {-500, 0.2f, 1, 2}, {-500, 0.2f, 4, 4}, {300, 0.2f, 0, 0}};
  for (const auto& one : cases) {
    pages->JumpToPage(one.from);
    events.clear();
    Flick(one.units, one.seconds);
    EXPECT_EQ(pages->CurrentPage(), one.to) << one.units << " units in " << one.seconds << " s from " << one.from;
    EXPECT_EQ(pages->GetNearestPage(), one.to);
    EXPECT_NEAR(pages->Get<ScrollView>()->Offset().x, float(one.to) * 600, 0.1f);
  }

  pages->JumpToPage(1);
  Flick(300, 0.15f, 0.1f);
  Flick(100, 0.15f);
  EXPECT_NEAR(pages->Get<ScrollView>()->Offset().x, 0, 0.1f)
      << "a second flick that interrupts the scrolling still ends at the first page";
}

TEST_F(Scrolling, ScrollingToAPageRaisesItsEventsOnce) {
  KxScrollSnapBehaviour* pages = Pages();
  pages->LerpToPage(2);
  app.Run(3);
  EXPECT_EQ(events, "ended 2 ");
  EXPECT_FLOAT_EQ(share, 0.5f);
  events.clear();
  pages->JumpToPage(99);
  EXPECT_EQ(events, "to 4 ");
  EXPECT_EQ(pages->CurrentPage(), 4);
  pages->NextScreen();
  app.Run(1);
  EXPECT_EQ(events, "to 4 ") << "there is no further page";
  Input::SetPointer(0, middle, false);
  Input::AddScroll(1);
  app.Run(3);
  EXPECT_EQ(events, "to 4 to 3 ended 3 ") << "one notch of the mouse wheel turns one page";
  Pages(1);
  EXPECT_EQ(share, 1);
}

TEST_F(Scrolling, FocusedItemsAreShownWithTheirNeighbours) {
  KxScrollSnapBehaviour* pages = Pages(12);
  pages->centerSelectedItem = false;
  for (const auto& item : pages->Items()) Rect::Of(item->object)->SetSize({200, 300});
  pages->Setup();
  app.Run(0.1f);
  ScrollView* list = pages->Get<ScrollView>();
  const auto reveal = [&](size_t page) {
    list->Reveal(*Rect::Of(pages->Items()[page]->object));
    app.Run(3);
    return list->Offset().x;
  };
  EXPECT_NEAR(reveal(6), 800, 0.1f) << "two neighbours are visible on each side";
  EXPECT_NEAR(reveal(5), 600, 0.1f);
  EXPECT_NEAR(reveal(0), 0, 0.1f);
  pages->JumpToPage(11);
  Input::SetPointer(0, middle, false);
  Input::AddScroll(1);
  app.Run(3);
  EXPECT_NEAR(list->Offset().x, 1600, 0.1f) << "one notch back from the end at 1800, where several pages are in view";

  pages->JumpToPage(6);
  list->object->Add<KxResponsiveScroll>();
  Rect::Of(list->object)->SetSize({900, 300});
  app.Run(1);
  EXPECT_EQ(pages->CurrentPage(), 6) << "rotating the device keeps the page";
}

TEST_F(Scrolling, EndlessListsJumpByOneSetOfItems) {
  const SceneObject* row = Make(R"({"size": [300, 100], "with": {
      "ScrollView": {"content": "Items", "horizontal": true, "vertical": false},
      "HorizontalInfiniteScroll": {"scrollRect": ".", "contentPanelRectTransform": "Items", "horizontalLayoutGroup": "Items"}},
    "children": [{"name": "Items", "anchor": [0, 0.5], "with": {"StackLayout": {"way": "Row", "gap": [10, 0], "fit": true}},
      "children": [{"name": "1"}, {"name": "2"}, {"name": "3"}, {"name": "4"}]}]})",
                                canvas);
  app.Run(0.1f);
  ScrollView* list = row->Get<ScrollView>();
  std::string names;
  for (const SceneObject* item : list->content->Children()) names += item->name;
  EXPECT_EQ(names, "123412341234");
  EXPECT_FLOAT_EQ(list->Offset().x, 440);
  list->SetOffset({-5, 0});
  app.Step();
  EXPECT_FLOAT_EQ(list->Offset().x, 435);
  list->SetOffset({450, 0});
  app.Step();
  EXPECT_FLOAT_EQ(list->Offset().x, 10);
}

TEST_F(Scrolling, TheVisibleSectionIsHighlighted) {
  SceneObject* root = Make(R"({"size": [300, 100], "with": {
      "ScrollView": {"content": "Items", "horizontal": true, "vertical": false},
      "ScrollContent_Section_Tracker": {"scrollRect": ".", "sections": [
        {"sectionButton": "A", "startPercentage": 0, "endPercentage": 0.3},
        {"textObject": "B", "sectionButton": "B", "startPercentage": 0.3, "endPercentage": 0.7},
        {"textObject": "C", "sectionButton": "C", "startPercentage": 0.7, "endPercentage": 1}]}},
    "children": [{"name": "Items", "anchor": [0, 0.5], "size": [1300, 100]},
      {"name": "A", "with": {"Button": {}}}, {"name": "B", "with": {"Button": {}, "Text": {}}},
      {"name": "C", "with": {"Button": {}, "Text": {}}}]})",
                           canvas);
  app.Run(0.1f);
  ScrollView* list = root->Get<ScrollView>();
  ScrollContent_Section_Tracker* sections = root->Get<ScrollContent_Section_Tracker>();
  // Section 7 doesn't exist, so nothing moves
  for (const auto& [i, goal] : {std::pair(1, 0.5f), {2, 1.f}, {0, 0.f}, {7, 0.f}}) {
    sections->ScrollToSection(i);
    app.Run(0.6f);
    EXPECT_FLOAT_EQ(list->ScrollFraction().x, goal) << i;
    EXPECT_EQ(root->Child("B")->transform->Scale().x, i == 1 ? 1.2f : 1) << i;
    EXPECT_EQ(root->Child("C")->Get<Button>()->interactable, i != 2) << i;
  }
}

TEST_F(Scrolling, OddNumbersOfItemsAreStaggered) {
  SceneObject* grid = Make(
      R"({"size": [320, 400], "with": {"QvGridLayoutGroup": {"cell": [100, 80], "gap": [10, 20], "applyOddOffset": true}},
    "children": [{"name": "1"}, {"name": "2"}, {"name": "3"}, {"name": "4"}, {"name": "5"}]})",
      canvas);
  const auto heights = [&] {
    app.Step();
    std::string all;
    for (const SceneObject* o : grid->Children()) all += fmt::format("{} ", Rect::Of(o)->At().y);
    return all;
  };
  EXPECT_EQ(heights(), "-40 10 -40 -90 -140 ");
  grid->Children().back()->SetActive(false);
  EXPECT_EQ(heights().substr(0, 18), "-40 -40 -40 -140 -");
}

}  // namespace

TEST_F(Scrolling, ItemsCanBeScrolledToTheCentre) {
  using namespace StandardUI::ExtensionMethods;
  ScrollView* list = Make(R"({"size": [400, 200], "with": {"ScrollView": {"content": "Road", "horizontal": true}},
    "children": [{"name": "Road", "anchor": [0, 0], "size": [2000, 1200], "children": [
      {"name": "Item", "anchor": [0, 0], "size": [100, 100]}]}]})",
                          canvas)
                         ->Get<ScrollView>();
  Rect* item = Rect::Of(list->content->Children()[0]);
  // The middle of the view is at 200 of 2000 units across and 100 of 1200 up, which leaves 1600 and 1000 to scroll.
  const struct {
    float along;  // the item's lower left corner, units
    Axis axis;
    float share;
  } cases[] = {{0, Axis::Horizontal, 0},    {950, Axis::Horizontal, 0.5f}, {1900, Axis::Horizontal, 1},
               {550, Axis::Vertical, 0.5f}, {300, Axis::Vertical, 0.25f},  {1100, Axis::Vertical, 1}};
  for (const auto& one : cases)
    for (const float from : {0.f, 0.3f, 1.f}) {
      list->SetScrollFraction(vec2(from));
      item->SetAt(vec2(one.along));
      EXPECT_NEAR(GetNormalizedPositionToCenter(*list, *item, one.axis), one.share, 1e-4f) << one.along;
    }
  EXPECT_EQ(TransformBoundsTo(nullptr, *item).high, vec2(0));
}

TEST(MenuHelpers, MapClampsToTheTargetRange) {
  using StandardUI::ExtensionMethods::Map;
  for (const auto& [value, share] : {std::pair(30.f, 0.8f), {100.f, 0.875f}, {200.f, 0.95f}})
    EXPECT_FLOAT_EQ(Map(value, 50, 150, 0.8f, 0.95f), share);
}
