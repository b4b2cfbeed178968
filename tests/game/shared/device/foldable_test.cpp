#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "game/shared/device/display/foldable/DuoEdges.h"
#include "game/shared/device/display/foldable/DuoFits.h"
#include "game/shared/device/display/foldable/DuoLayoutOverrides.h"
#include "tests/engine/interface/Interface.h"

namespace {

using Service = DuoDisplay::Service;

// A folding phone, 1000 pixels across. 12 % on its right and 7.5 % on its left are outside the safe area.
struct Folding : Interface {
  void SetUp() override {
    Device::EditProfile().screen = {1000, 600};
    Device::EditProfile().dotsPerInch = 200;
    Device::EditProfile().safeArea = {0.075f, 0, 0.88f, 1};
    Window::Resize({1000, 600});
    Service::EnsureInstance();
    app.Step();
  }
  void Fold(std::optional<StandardModules::UI::Orientation::FoldableDisplay> display) {
    Service::foldable = display;
    app.Run(0.1f);
  }
  static constexpr StandardModules::UI::Orientation::FoldableDisplay outer{}, inner{.inner = true, .expanded = true};
};

TEST_F(Folding, EdgePartsUseTheSpaceBesideTheCamera) {
  const float unit = canvas->Get<Canvas>()->Scale();  // pixels
  const auto at = [](SceneObject* part) { return Rect::Of(part)->At().x; };
  SceneObject* low = Make(R"({"anchor": [1, 0], "with": {"DuoEdgeFit": {}}})", canvas);
  SceneObject* high = Make(R"({"anchor": [1, 1], "with": {"DuoEdgeFit": {}}})", canvas);
  SceneObject* list = Make(R"({"with": {"StackLayout": {"padding": [4, 0, 0, 0]}, "DuoSafeAreaPadding": {}}})", canvas);
  SceneObject* corner = Make(R"({"at": [5, 0], "with": {"DuoCameraCornerClearance": {}}})", canvas);
  app.Run(0.1f);
  for (SceneObject* part : {low, high}) EXPECT_EQ(at(part), 0) << "nothing changes on other devices";
  Fold(outer);
  // The camera in the lower corner covers 100 of the 120 pixels outside the safe area.
  EXPECT_NEAR(at(low) * unit, 20, 0.1f);
  EXPECT_NEAR(at(high) * unit, 120, 0.1f);
  EXPECT_EQ(list->Get<StackLayout>()->padding.x, 4 + std::nearbyint(75 / unit));
  EXPECT_NEAR((at(corner) - 5) * unit, 75, 0.1f);
  Rect::Of(corner)->SetAt({50, 0});  // moved by other code
  app.Run(0.1f);
  EXPECT_NEAR((at(corner) - 50) * unit, 75, 0.1f);
  Fold({});
  EXPECT_EQ(at(low), 0);
  EXPECT_EQ(at(high), 0);
  EXPECT_EQ(at(corner), 50);
  EXPECT_EQ(list->Get<StackLayout>()->padding.x, 4);
}

TEST_F(Folding, LayoutOverridesApplyOnlyToTheirDisplay) {
  SceneObject* root = Make(R"({"name": "Root", "children": [{"name": "Part", "at": [1, 2], "with": {"Rect": {}}}],
    "with": {"DuoLayoutOverrides": {"entries": [
      {"target": "Root/Part", "displays": "InnerExpanded", "fields": "Position", "position": [70, 80]},
      {"target": "Root/Part", "displays": "Outer", "fields": "Scale", "scale": [2, 2]}]}}})",
                           canvas);
  Rect& part = *Rect::Of(root->Child("Part"));
  const auto& overrides = *root->Get<DuoLayoutOverrides>();
  Fold(inner);
  EXPECT_EQ(part.At(), vec2(70, 80));
  EXPECT_EQ(overrides.CorrectionCount(), 0);
  part.SetAt({0, 0});
  app.Run(0.1f);
  EXPECT_EQ(part.At(), vec2(70, 80));
  EXPECT_EQ(overrides.CorrectionCount(), 1);
  Fold(outer);
  EXPECT_EQ(part.At(), vec2(1, 2));
  EXPECT_EQ(part.Scale(), vec3(2, 2, 1));
  Fold({});
  EXPECT_EQ(part.Scale(), vec3(1));
}

TEST_F(Folding, ContentGrowsToFillTheInnerDisplay) {
  SceneObject* root = Make(R"({"name": "Root", "size": [1000, 700], "children": [
      {"name": "Group", "at": [-400, 0], "size": [100, 400], "with": {"Rect": {}}},
      {"name": "Page", "size": [400, 100], "with": {"Rect": {}, "DuoContentFit": {"fitWidth": false}}}],
    "with": {"DuoTrackFit": {"groupRoots": ["Root/Group"], "measuredContent": ["Root/Group"]}}})",
                           canvas);
  const Rect &group = *Rect::Of(root->Child("Group")), &page = *Rect::Of(root->Child("Page"));
  const auto& track = *root->Get<DuoTrackFit>();
  const auto left = [&] { return group.Position().x - 50 * group.Scale().x; };
  const float before = left();
  Fold(inner);
  EXPECT_NEAR(track.AppliedScale(), 1.35f, 1e-4f) << "1.6 would fit, but the scale is limited";
  EXPECT_NEAR(left(), before, 0.01f);
  EXPECT_NEAR(group.Position().y, 10, 0.01f) << "the middle between 20 free above and 40 below";
  EXPECT_NEAR(page.Scale().x, 1.5f, 1e-4f);
  Fold({});
  EXPECT_EQ(group.At(), vec2(-400, 0));
  EXPECT_EQ(page.Scale(), vec3(1));

  EXPECT_EQ(DuoTrackFit::TrimWidth(110, 100, 1, 200, 0.5f), 10);
  EXPECT_EQ(DuoTrackFit::TrimWidth(900, 100, 1, 200, 0.5f), 100) << "at least half of the width remains";
}

}  // namespace
