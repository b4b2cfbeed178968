#include "engine/draw/Quads.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "tests/engine/interface/Interface.h"

namespace {

struct Lists : Interface {
  ScrollView* Show(const std::string& content, const char* settings = "") {
    return Make(fmt::format(R"({{"size": [200, 200], "with": {{"Mask": {{}}, "ScrollView": {{"content": "Inside"{}}}}},
                                 "children": [{{"name": "Inside", {}}}]}})",
                            settings, content),
                canvas)
        ->Get<ScrollView>();
  }
  // The area of the content, relative to the lower left corner of the list.
  Box ContentBox(const ScrollView* list) {
    const Rect& inner = *Rect::Of(list->content.Get());
    const vec2 low = vec2(list->GetRect().FromWorld(inner.ToWorld(vec3(inner.Low(), 0)))) - list->GetRect().Low();
    return {low, low + inner.Extent()};
  }
  void Drag(vec2 by, int frames) {
    for (int i = 0; i <= frames; ++i) {
      Input::SetPointer(0, middle + by * (float(i) / float(frames)), true);
      app.Step();
    }
  }
  void Release() {
    Input::SetPointer(0, Input::PointerPosition(), false);
    app.Step();
  }
  int CountShapes() {
    Canvas::DrawAll();
    const int count = Quads::Count();
    Quads::Clear();
    return count;
  }
};

TEST_F(Lists, ScrollingStopsAtTheEndsOfTheContent) {
  const char* const placings[] = {R"("anchor": [0, 1])", R"("anchor": [0.5, 0.5])",
                                  R"("anchor": [1, 0], "at": [30, 9])",
                                  R"("anchorMin": [0, 0], "anchorMax": [1, 1], "pivot": [0.3, 0.8])"};
  for (const char* placing : placings) {
    ScrollView* list = Show(fmt::format(R"({}, "size": [500, 1000])", placing), R"(, "horizontal": true)");
    const vec2 room = ContentBox(list).high - ContentBox(list).low - vec2(200);
    const struct {
      vec2 share;  // scroll position as a fraction
      vec2 low;    // lower left corner of the content
    } ends[] = {{{0, 1}, {0, -room.y}}, {{1, 0}, {-room.x, 0}}, {{0.5f, 0.25f}, room * vec2(-0.5f, -0.25f)}};
    for (const auto& end : ends) {
      list->SetScrollFraction(end.share);
      EXPECT_NEAR(glm::distance(ContentBox(list).low, end.low), 0, 0.01f) << placing;
      EXPECT_NEAR(glm::distance(list->ScrollFraction(), end.share), 0, 1e-3f) << placing;
    }
    list->SetOffset({-50, 5000});
    EXPECT_NEAR(glm::distance(ContentBox(list).low, vec2(0)), 0, 0.01f) << placing;
  }
}

TEST_F(Lists, SmallContentStaysPutAndShrunkContentScrollsBack) {
  ScrollView* page = Show(R"("anchor": [0.5, 0.5], "size": [100, 80])");
  Drag({0, 60}, 3);
  EXPECT_EQ(ContentBox(page).low, vec2(50, 60));
  Rect& inner = *Rect::Of(page->content.Get());
  inner.SetSize({100, 900});
  page->SetOffset({0, 600});
  inner.SetSize({100, 300});
  app.Step();
  EXPECT_EQ(page->Offset().y, 100);
}

TEST_F(Lists, AFlickKeepsScrollingAfterRelease) {
  ScrollView* list = Show(R"("anchor": [0, 1], "size": [200, 5000])");
  std::string dragEvents;
  list->onBeginDrag.Add([&] { dragEvents += "begin "; });
  list->onDrag.Add([&] { dragEvents += dragEvents.ends_with("drag ") ? "" : "drag "; });
  list->onEndDrag.Add([&] { dragEvents += "end "; });
  Drag({0, 200}, 5);
  Release();
  const float atRelease = list->Offset().y;
  EXPECT_GT(list->Velocity().y, 500);
  app.Run(0.2f);
  EXPECT_GT(list->Offset().y, atRelease + 100);
  EXPECT_EQ(dragEvents, "begin drag end ");

  Drag({0, 0}, 1);
  EXPECT_EQ(list->Velocity().y, 0) << "a touch stops the list";
  Release();
  Drag({0, 200}, 5);
  const float held = list->Offset().y;
  app.Run(0.5f);
  Release();
  app.Run(0.2f);
  EXPECT_NEAR(list->Offset().y, held, 1);

  Drag({0, 200}, 5);
  Release();
  list->object->SetActive(false);
  list->object->SetActive(true);
  list->SetOffset({0, 0});
  app.Run(0.2f);
  EXPECT_EQ(list->Offset().y, 0) << "a list that is opened again doesn't glide on";
}

TEST_F(Lists, FollowThePointerBelowACanvasWithAnotherScale) {
  Make(R"({"with": {"Canvas": {"layer": 9, "least": [800, 540]}}})");
  const ScrollView* list = Show(R"("anchor": [0, 1], "size": [200, 5000])");
  Drag({0, 60}, 3);
  EXPECT_NEAR(list->Offset().y * canvas->Get<Canvas>()->Scale(), 60, 0.1f);
}

TEST_F(Lists, ALockedListLetsTheOuterListScroll) {
  ScrollView* outer = Show(R"("anchor": [0, 1], "size": [200, 5000])");
  SceneObject* inside = Make(R"({"anchor": [0, 1], "size": [200, 900], "with": {"ScrollView": {"content": "Rows"}},
                                 "children": [{"name": "Rows", "anchor": [0, 1], "size": [200, 2000]}]})",
                             outer->content.Get());
  ScrollView* inner = inside->Get<ScrollView>();
  const struct {
    bool locked;
    float innerMoves, outerMoves;
  } cases[] = {{false, 1, 0}, {true, 0, 1}};
  for (const auto& c : cases) {
    inner->interactable = !c.locked;
    inner->SetVelocity(vec2(0));
    outer->SetVelocity(vec2(0));
    inner->SetOffset({0, 100});
    outer->SetOffset({0, 100});
    Input::SetPointer(0, middle, false);
    Input::AddScroll(-1);
    app.Step();
    EXPECT_EQ(inner->Offset().y, 100 + c.innerMoves * inner->notch);
    EXPECT_EQ(outer->Offset().y, 100 + c.outerMoves * outer->notch);
    Drag({0, 100}, 2);
    EXPECT_EQ(inner->Offset().y > 200, c.innerMoves > 0);
    EXPECT_EQ(outer->Offset().y > 200, c.outerMoves > 0);
    Release();
  }
}

TEST_F(Lists, TheMouseWheelScrollsHorizontalListsToo) {
  const struct {
    const char* ways;
    vec2 moves;
  } cases[] = {{R"(, "horizontal": true, "vertical": false)", {1, 0}},
               {R"(, "horizontal": false, "vertical": true)", {0, 1}},
               {R"(, "horizontal": true, "vertical": true)", {0, 1}}};
  for (const auto& [ways, moves] : cases) {
    ScrollView* list = Show(R"("anchor": [0, 1], "size": [5000, 5000])", ways);
    Input::SetPointer(0, middle, false);
    Input::AddScroll(-1);
    app.Step();
    EXPECT_EQ(list->Offset(), moves * list->notch) << ways;
    Destroy(list->object);
  }
}

TEST_F(Lists, LongListsDrawOnlyVisibleRows) {
  ScrollView* list = Show(R"("anchor": [0, 1], "size": [200, 0], "with": {"StackLayout": {"fit": true}})");
  const auto add = [&](int rows) {
    for (int i = 0; i < rows; ++i)
      Make(R"({"size": [200, 100], "with": {"Image": {}}, "children": [{"name": "Mark", "with": {"Image": {}}}]})",
           list->content.Get());
    app.Step();
  };
  add(6);
  const int few = CountShapes();
  add(300);
  EXPECT_EQ(CountShapes(), few);
  list->SetScrollFraction({0, 0.5f});
  EXPECT_NEAR(CountShapes(), few, 4);

  // A row outside the view is drawn as soon as one of its parts comes into view, but without its other parts.
  const int before = CountShapes();
  const auto& rows = list->content->Children();
  rows.back()->Child("Mark")->transform->SetWorldPosition({0, 0, 0});
  EXPECT_EQ(CountShapes(), before + 2);
  SceneObject* added = Make(R"({"with": {"Image": {}}})", rows.front());
  EXPECT_EQ(CountShapes(), before + 2);
  Rect::Of(added)->SetSize({10, 1e5f});
  EXPECT_EQ(CountShapes(), before + 4);
}

TEST_F(Lists, RowsDivideTheirWidthByLayoutHints) {
  const struct {
    float room;
    const char *first, *second, *third;
    vec3 widths;
  } cases[] = {
      {600, "", "", "", {100, 100, 100}},
      {600, R"("preferred": [250, -1])", "", "", {250, 100, 100}},
      {600, R"("least": [150, -1])", "", R"("ignore": true)", {150, 100, 100}},
      {600, R"("grow": 1)", R"("grow": 3)", "", {125, 375, 100}},
      {600, R"("grow": 1, "preferred": [200, -1])", R"("grow": 1)", "", {350, 150, 100}},
      {400,
       R"("preferred": [300, -1], "least": [100, -1])",
       R"("preferred": [200, -1], "least": [100, -1])",
       "",
       {167, 133, 100}},
      {200, R"("preferred": [300, -1], "least": [80, -1])", "", "", {80, 100, 100}},
  };
  for (const auto& c : cases) {
    SceneObject* row = Make(R"({"with": {"StackLayout": {"way": "Row", "gap": [0, 0]}}})", canvas);
    Rect::Of(row)->SetSize({c.room, 50});
    for (const char* hint : {c.first, c.second, c.third})
      Make(fmt::format(R"({{"with": {{"LayoutHint": {{{}}}}}}})", hint), row);
    app.Step();
    app.Step();
    for (int i = 0; i < 3; ++i)
      EXPECT_NEAR(Rect::Of(row->Children()[i])->Extent().x, c.widths[i], 0.5f) << c.first << c.second << i;
  }
}

TEST_F(Lists, StackLayoutsAlignTheirChildren) {
  const struct {
    const char *way, *align;
    vec2 low;  // lower left corner of the part, in a layout of 300 x 200 canvas units
  } cases[] = {{"Row", "[0, 1]", {0, 150}},
               {"Row", "[0.5, 0.5]", {100, 75}},
               {"Row", "[1, 0]", {200, 0}},
               {"Column", "[0, 0]", {0, 0}},
               {"Column", "[1, 1]", {200, 150}}};
  for (const auto& c : cases) {
    SceneObject* row =
        Make(fmt::format(R"({{"size": [300, 200], "with": {{"StackLayout": {{"way": "{}", "align": {}}}}},
      "children": [{{"name": "Part", "size": [100, 50]}}]}})",
                         c.way, c.align),
             canvas);
    app.Step();
    const Rect &whole = *Rect::Of(row), &part = *Rect::Of(row->Child("Part"));
    EXPECT_EQ(vec2(whole.FromWorld(part.ToWorld(vec3(part.Low(), 0)))) - whole.Low(), c.low) << c.way << c.align;
    row->Get<StackLayout>()->SetEnabled(false);
    Rect::Of(row->Child("Part"))->SetAt({7, 7});
    app.Step();
    EXPECT_EQ(part.At(), vec2(7)) << "a disabled layout moves nothing";
    Destroy(row);
  }
}

TEST_F(Lists, GridsFillLineByLine) {
  const std::pair<const char*, std::array<vec2, 5>> cases[] = {{"false", {vec2(0, 0), {1, 0}, {0, 1}, {1, 1}, {0, 2}}},
                                                               {"true", {vec2(0, 0), {0, 1}, {0, 2}, {1, 0}, {1, 1}}}};
  for (const auto& [downFirst, cells] : cases) {
    SceneObject* grid = Make(fmt::format(R"({{"size": [230, 170], "with": {{"StackLayout": {{"way": "Grid",
      "cell": [100, 50], "gap": [10, 10], "downFirst": {}}}}}}})",
                                         downFirst),
                             canvas);
    for (size_t i = 0; i < cells.size(); ++i) Make("{}", grid);
    app.Step();
    const auto place = [&](size_t i) { return vec2(grid->Children()[i]->transform->Position()); };
    for (size_t i = 0; i < cells.size(); ++i)
      EXPECT_EQ(place(i) - place(0), cells[i] * vec2(110, -60)) << downFirst << " " << i;
  }
}

}  // namespace
