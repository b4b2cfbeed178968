#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Window.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/SystemBridges.h"
#include "game/shared/device/display/DeviceOrientationHandler.h"
#include "game/shared/device/display/DisplayContextService.h"
#include "game/shared/device/display/IOSDeviceInfo.h"
#include "game/shared/device/display/OrientationUpdater.h"
#include "game/shared/device/display/ScreenOrientationSwitcher.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/engine/interface/Interface.h"

namespace {

using namespace StandardModules::UI::Orientation;
using enum OrientationSupport;
using Service = DisplayContextService;

constexpr ScreenOrientation inPortrait = ScreenOrientation::Portrait, inLandscape = ScreenOrientation::LandscapeLeft;

TEST(OrientationPolicy, FollowsTheDeviceAndThePlayersChoice) {
  const struct {
    OrientationSupport support;
    ivec2 size;
    int preference;
    bool portrait;
    OrientationSupport left;
  } cases[] = {{Portrait | Landscape, {1080, 1920}, Auto, true, Portrait | Landscape},
               {Portrait | Landscape, {1920, 1080}, Auto, false, Portrait | Landscape},
               {Portrait | Landscape, {1080, 1920}, PreferLandscape, false, Landscape},
               {Portrait | Landscape, {1920, 1080}, PreferPortrait, true, Portrait},
               {Landscape, {1080, 1920}, PreferPortrait, false, Landscape},
               {PortraitUpsideDown, {1920, 1080}, PreferLandscape, true, PortraitUpsideDown}};
  for (const auto& c : cases) {
    const std::string which = Names(c.support) + " " + std::to_string(c.preference);
    EXPECT_EQ(OrientationPolicy::SelectPortrait(c.support, c.size.x, c.size.y, c.preference), c.portrait) << which;
    EXPECT_EQ(OrientationPolicy::WithPreference(c.support, c.preference), c.left) << which;
  }
  const OrientationPolicy policy(Portrait, Landscape);
  EXPECT_FALSE(policy.UseTabletLayout(DisplayContext::FoldableInner, false, true));
  EXPECT_TRUE(policy.UseTabletLayout(DisplayContext::FoldableInner, false, false))
      << "phones support only portrait here";
  EXPECT_THROW(OrientationPolicy(Portrait, None), std::invalid_argument);
}

struct Display : Interface {
  int changes = 0;
  void SetUp() override {
    Service::Changed.Add([this] { ++changes; });
    Service::EnsureInstance();
  }
  void Hold(const char* device, ScreenOrientation held) {
    Screen::Allow({});
    Screen::RequestOrientation(ScreenOrientation::AutoRotation);
    Screen::ShowDevice(device, held);
    app.Run(0.1f);
  }
};

TEST_F(Display, ReportsEachChangeOnce) {
  EXPECT_EQ(changes, 1) << "the initial state is reported";
  const std::pair<const char*, std::function<void()>> happenings[] = {
      {"another device", [] { Screen::ShowDevice("tablet", inLandscape); }},
      {"turned", [] { Screen::TurnDevice(inPortrait); }},
      {"another safe area", [] { Device::EditProfile().safeArea.w = 0.9f; }}};
  for (const auto& [what, happens] : happenings) {
    changes = 0;
    happens();
    app.Run(0.2f);
    EXPECT_EQ(changes, 1) << what;
  }
  EXPECT_EQ(Service::Current, DisplayContext::Tablet);
  changes = 0;
  Window::defaultSize = {0, 0};
  app.Run(0.2f);
  EXPECT_EQ(changes, 0) << "a window without a size is no change";
}

TEST_F(Display, RotatesOnlyToAllowedOrientations) {
  const struct {
    const char* device;
    bool phoneLandscape;
    ScreenOrientation held;
    Screen::Permissions allowed;
    SensorOrientation applied;
  } cases[] = {
      {"phone", true, inLandscape, {true, true, true, true}, SensorOrientation::LandscapeLeft},
      {"phone", false, inLandscape, {true, true, false, false}, SensorOrientation::Portrait},
      {"tablet", true, ScreenOrientation::Unknown, {true, true, true, true}, SensorOrientation::LandscapeRight}};
  for (const auto& c : cases) {
    Hold(c.device, c.held);
    const auto handler = Make(
        fmt::format(R"({{"with": {{"DeviceOrientationHandler": {{"allowPhoneLandscape": {}}}}}}})", c.phoneLandscape));
    std::vector<SensorOrientation> told;
    handler->Get<DeviceOrientationHandler>()->OnDeviceOrientationChanged.Add(
        [&](SensorOrientation orientation) { told.push_back(orientation); });
    app.Run(0.1f);
    EXPECT_EQ(Screen::Allowed(), c.allowed) << c.device;
    EXPECT_EQ(told, std::vector{c.applied}) << c.device << ": reported once, even if nothing has changed";
    Destroy(handler);
    app.Step();
  }
}

TEST_F(Display, DetectsPortraitOrientation) {
  const struct {
    const char* device;
    int preference;
    bool phoneLandscape;
    ScreenOrientation held;
    bool vertical;
  } cases[] = {{"phone", Auto, true, inLandscape, false},
               {"phone", Auto, true, inPortrait, true},
               {"phone", PreferLandscape, true, inPortrait, false},
               {"tablet", PreferPortrait, true, inLandscape, true},
               {"phone", Auto, false, inLandscape, true}};
  for (const auto& c : cases) {
    ScreenOrientationSwitcher::isVertical = false;
    Hold(c.device, c.held);
    QvPrefs::SetInt(ScreenOrientationSwitcher::KEY_ORIENTATION, c.preference);
    std::vector<bool> told;
    ScreenOrientationSwitcher::OnOrientationChange.Clear();
    ScreenOrientationSwitcher::OnOrientationChange.Add([&](bool vertical) { told.push_back(vertical); });
    const auto object = Make(
        fmt::format(R"({{"with": {{"ScreenOrientationSwitcher": {{"allowPhoneLandscape": {}}}}}}})", c.phoneLandscape));
    app.Step();
    EXPECT_EQ(ScreenOrientationSwitcher::isVertical, c.vertical) << c.device << c.preference;
    EXPECT_EQ(told, std::vector<bool>(c.vertical ? 2 : 1, c.vertical))
        << "reported at the start, and once more if it changes";
    Destroy(object);
    app.Step();
  }
}

struct Layouts : Display {
  SceneObject* root = nullptr;
  OrientationUpdater* updater = nullptr;
  void SetUp() override {
    Hold("phone", inLandscape);
    Make(R"({"with": {"ScreenOrientationSwitcher": {}, "OrientationTransitionData": {}}})");
    app.Step();
    root = Make(R"({"name": "Panel", "with": {"Group": {}, "OrientationUpdater": {
        "useAnchors": false, "useAnchoredPositionAndSize": true, "canvasGroupsToFadeOutDuringTransition": ["Panel"],
        "phoneLandscapeAnchoredPosition": [10, 0], "phonePortraitAnchoredPosition": [100, 0],
        "tabletPortraitAnchoredPosition": [500, 0]}}})",
                canvas);
    updater = root->Get<OrientationUpdater>();
    app.Step();
  }
  float Place() const { return Rect::Of(root)->At().x; }
};

TEST_F(Layouts, AnimateWhenTheDeviceIsRotated) {
  EXPECT_EQ(Place(), 10);
  Screen::TurnDevice(inPortrait);
  app.Run(0.1f, 0.01f);
  EXPECT_GT(Place(), 10);
  EXPECT_LT(Place(), 100);
  EXPECT_EQ(root->Get<Group>()->alpha, 0);
  root->SetActive(false);
  EXPECT_EQ(root->Get<Group>()->alpha, 1) << "a part hidden during the transition must not stay transparent";
  root->SetActive(true);
  EXPECT_EQ(Place(), 100) << "a part that was hidden is in place at once";
  Screen::TurnDevice(inLandscape);
  app.Run(1, 0.01f);
  EXPECT_EQ(Place(), 10);
  EXPECT_EQ(root->Get<Group>()->alpha, 1);
}

TEST_F(Layouts, SetMembersOfOtherParts) {
  const auto canvasPart = canvas->Get<Canvas>();
  const struct {
    const char* path;
    float value;
    Json result;
  } cases[] = {{"layer", 2.5f, 2}, {"layer", 3.5f, 4}, {"noSuchThing", 1, nullptr}, {"least.x", 1, nullptr}};
  for (const auto& c : cases) {
    updater->SetKeyDataField(canvasPart, c.path, c.value);
    if (!c.result.is_null()) EXPECT_EQ(updater->GetKeyDataField(canvasPart, c.path), c.result) << c.path;
  }
  EXPECT_EQ(canvasPart->least, vec2(1600, 1080)) << "parts of a value can't be set";
}

TEST(DeviceFacts, ParseModelNamesAndFontSizes) {
  const struct {
    const char* text;
    const char* result;
  } models[] = {{"iPhone14,3", "[iPhone m:14 sm:3 t:Phone]"},
                {"iPad13,18", "[iPad m:13 sm:18 t:Tablet]"},
                {"iPhone", "[iPhone m:0 sm:0 t:Phone]"},
                {"iPhone 12", "[iPhone m:0 sm:0 t:Phone]"},
                {"x86_64", "[NONE m:-1 sm:-1 t:Other]"}};
  for (const auto& model : models) EXPECT_EQ(IOSDeviceInfo::ParseInfo(model.text).ToString(), model.result);

  const std::pair<float, SystemFontSize> sizes[] = {{0.89f, SystemFontSize::Small},
                                                    {0.9f, SystemFontSize::Medium},
                                                    {1.15f, SystemFontSize::Medium},
                                                    {1.3f, SystemFontSize::Large},
                                                    {1.31f, SystemFontSize::ExtraLarge}};
  for (const auto& [scale, size] : sizes) {
    Device::EditProfile().fontScale = scale;
    EXPECT_EQ(SystemFontChecker::GetSystemFontSize(), size) << scale;
  }
}

TEST(DeviceFacts, RecogniseTabletsAndExcludedDevices) {
  TestApp app;
  const struct {
    ivec2 screen;
    float dotsPerInch;
    bool tablet;
  } screens[] = {
      {{1080, 2400}, 400, false}, {{1080, 1920}, 400, false}, {{1600, 2560}, 320, true}, {{720, 1280}, 0, true}};
  for (const auto& s : screens)
    EXPECT_EQ(DeviceInfo::IsTablet(s.screen.x, s.screen.y, s.dotsPerInch), s.tablet) << s.screen.x << ' ' << s.screen.y;

  StandardModules::DeviceInfo::DeviceExclusionInfo weak{.memoryThreshold = 2000, .minimumSdkVersion = 26};
  weak.AddNames("old phone 3, Brick,");
  const struct {
    const char* model;
    int memory, system;
    bool excluded;
  } devices[] = {{"Maker Old-Phone3", 4096, 30, true},
                 {"New Phone", 4096, 30, false},
                 {"New Phone", 1999, 30, true},
                 {"New Phone", 4096, 25, true},
                 {"n/a", 0, 0, false}};
  for (const auto& d : devices)
    EXPECT_EQ(DeviceInfo::IsExcluded(weak, d.model, d.memory, d.system), d.excluded) << d.model << d.memory << d.system;

  EXPECT_TRUE(DeviceInfo::IsColdStart());
  EXPECT_FALSE(DeviceInfo::IsColdStart()) << "only the first start after a reboot is a cold start";
  const auto file = Files::CacheFolder() / "Rovanta_Rovanta_coldBootTime";
  ASSERT_TRUE(std::filesystem::remove(file));
  std::filesystem::create_symlink(file, file);  // can't be read
  EXPECT_FALSE(DeviceInfo::IsColdStart());
}

}  // namespace
