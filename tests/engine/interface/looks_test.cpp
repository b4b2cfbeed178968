#include "engine/interface/Button.h"
#include "engine/interface/Slider.h"
#include "engine/interface/TextField.h"
#include "engine/interface/Toggle.h"
#include "tests/engine/interface/Interface.h"

namespace {

// Checks what the UI looks like, on a screen of 320 x 180 pixels, or 1920 x 1080 canvas units.
struct Looks : Interface {
  void SetUp() override {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    if (!Window::Open("test", 320, 180)) GTEST_SKIP() << "no OpenGL here";
    App::headless = false;
  }
  Picture Screenshot() {
    app.Step();
    return Window::Read();
  }
};

// All parts are white, on a dark screen.
TEST_F(Looks, ImagesShowFillGradientAndAlpha) {
  const struct {
    const char *part, *bright;
  } cases[] = {
      {R"("Image": {})", "left right top foot"},
      {R"("Image": {"fill": "Right", "amount": 0.4})", "left"},
      {R"("Image": {"fill": "Left", "amount": 0.4})", "right"},
      {R"("Image": {"fill": "Up", "amount": 0.4})", "foot"},
      {R"("Image": {"fill": "Down", "amount": 0.4})", "top"},
      {R"("Image": {"fill": "Right", "amount": 0})", ""},
      {R"("Image": {"lower": "#000000"})", "top"},
      {R"("Slider": {"knob": false, "fill": "white", "least": 2, "most": 4, "value": 2.8})", "left"},
      {R"("Image": {}, "Group": {"alpha": 0.1})", ""},
      {R"("Image": {"enabled": false})", ""},
      {R"("Text": {"words": "<sprite=coin>", "fontSize": 500, "alignX": "Centre", "colour": "#000000"})", ""},
  };
  const std::pair<const char*, ivec2> places[] = {
      {"left", {-40, 0}}, {"right", {40, 0}}, {"top", {0, -40}}, {"foot", {0, 40}}};
  for (const auto& c : cases) {
    SceneObject* part = Make(fmt::format(R"({{"size": [1500, 600], "with": {{{}}}}})", c.part), canvas);
    const Picture seen = Screenshot();
    std::string bright;
    for (const auto& [name, from] : places)
      if (seen.At(160 + from.x, 90 + from.y)[1] > 130) bright += (bright.empty() ? "" : " ") + std::string(name);
    EXPECT_EQ(bright, c.bright) << c.part;
    Destroy(part);
  }
}

TEST_F(Looks, DifferentSettingsLookDifferent) {
  const char* const pairs[][2] = {
      {R"("Text": {"words": "<color=#FF0000>WIN</color>"})", R"("Text": {"words": "WIN"})"},
      {R"("Text": {"words": "<sprite=trophy>"})", R"("Text": {"words": ""})"},
      {R"("Text": {"words": "A", "alignX": "Right"})", R"("Text": {"words": "A"})"},
      {R"("Image": {"colour": "#FF0000", "grey": true})", R"("Image": {"colour": "#FF0000"})"},
      {R"("Image": {"picture": "UI/LoadingScreens/bg0", "grey": true})",
       R"("Image": {"picture": "UI/LoadingScreens/bg0"})"},
      {R"("Image": {"picture": "UI/LoadingScreens/bg0", "keepShape": true})",
       R"("Image": {"picture": "UI/LoadingScreens/bg0"})"},
      {R"("Image": {"colour": "#000000", "border": "#FFFFFF", "borderWidth": 9})", R"("Image": {"colour": "#000000"})"},
      {R"("Image": {"icon": "star"})", R"("Image": {"icon": "coin"})"},
      {R"("Button": {"label": "BUY", "aside": "53"})", R"("Button": {"label": "BUY", "aside": "35"})"},
      {R"("Button": {"label": "BUY", "icon": "coin"})", R"("Button": {"label": "BUY", "icon": "star"})"},
      {R"("Button": {"label": "BUY", "look": "next"})", R"("Button": {"label": "BUY", "look": "danger"})"},
      {R"("TextField": {"hint": "Name"})", R"("TextField": {})"},
      {R"("CanvasParticles": {"burst": 30, "size": [90, 90], "life": [5, 5]})", R"("Rect": {})"},
  };
  for (const auto& pair : pairs) {
    std::string seen[2];
    for (const int i : {0, 1}) {
      SceneObject* part = Make(fmt::format(R"({{"size": [600, 200], "with": {{{}}}}})", pair[i]), canvas);
      app.Step();
      seen[i] = Screenshot().Png();
      Destroy(part);
    }
    EXPECT_NE(seen[0], seen[1]) << pair[0];
  }
}

// Discs of different colours look the same outside the middle of their black rim.
TEST_F(Looks, ARimHidesTheEdgeBelowIt) {
  constexpr float middleOfRim = 45;  // pixels from the centre; the rim is 10 wide
  Picture seen[2];
  for (const int i : {0, 1}) {
    SceneObject* disc = Make(fmt::format(R"({{"size": [600, 600], "with": {{"Image": {{
          "colour": "{}", "radius": 300, "border": "#000000", "borderWidth": 60}}}}}})",
                                         i ? "#FFFFFF" : "#000000"),
                             canvas);
    seen[i] = Screenshot();
    Destroy(disc);
  }
  int different = 0;
  for (int y = 0; y < 180; ++y)
    for (int x = 0; x < 320; ++x)
      if (glm::distance(vec2(x, y) + 0.5f, vec2(160, 90)) > middleOfRim + 1)
        different += seen[0].At(x, y)[1] != seen[1].At(x, y)[1];
  EXPECT_EQ(different, 0);
}

TEST_F(Looks, AShortBarStaysWithinItsRoundEnd) {
  Make(R"({"size": [1500, 600], "with": {"Image": {"radius": 300, "fill": "Right", "amount": 0.05}}})", canvas);
  const Picture seen = Screenshot();
  EXPECT_GT(seen.At(41, 90)[1], 130) << "in the middle";
  EXPECT_LT(seen.At(41, 60)[1], 130) << "at the corner";
}

// Each change to a control is visible, and leaves no trace once it is undone.
TEST_F(Looks, ControlsShowTheirState) {
  Make(R"({"at": [-600, 0], "size": [300, 100], "with": {"Button": {"look": "tab", "label": "GO"}}})", canvas);
  Make(R"({"at": [-200, 0], "size": [200, 100], "with": {"Toggle": {"look": "switch"}}})", canvas);
  Make(R"({"at": [400, 0], "size": [600, 100], "with": {"TextField": {"hint": "Name"}}})", canvas);
  Button* button = canvas->GetInChildren<Button>();
  Toggle* toggle = canvas->GetInChildren<Toggle>();
  TextField* field = canvas->GetInChildren<TextField>();
  const auto focus = [](Control* control) { return [=] { Control::SetFocus(control); }; };
  const struct {
    const char* what;
    std::function<void()> begin, end;
  } cases[] = {{"selected", [&] { button->chosen = true; }, [&] { button->chosen = false; }},
               {"disabled", [&] { button->interactable = false; }, [&] { button->interactable = true; }},
               {"button in focus", focus(button), focus(nullptr)},
               {"pressed", [&] { Input::SetPointer(0, {60, 90}, true); }, [&] { Input::SetPointer(0, {1, 1}, false); }},
               {"on", [&] { toggle->Switch(true); }, [&] { toggle->Switch(false); }},
               {"switch in focus", focus(toggle), focus(nullptr)},
               {"filled in", [&] { field->SetWords("Ben"); }, [&] { field->SetWords(""); }},
               {"field in focus", focus(field), focus(nullptr)}};
  const Picture before = Screenshot();
  for (const auto& c : cases) {
    c.begin();
    app.Run(0.3f);
    EXPECT_NE(Screenshot().pixels, before.pixels) << c.what;
    c.end();
    app.Run(0.3f);
    EXPECT_EQ(Screenshot().pixels, before.pixels) << "no longer " << c.what;
  }
  toggle->SetOn(true);
  const Picture shown = Screenshot();
  app.Run(0.3f);
  EXPECT_EQ(Screenshot().pixels, shown.pixels) << "a switch should only slide when it is pressed";

  button->look = "next";
  const Picture asked = Screenshot();
  app.Run(4);
  EXPECT_NE(Screenshot().pixels, asked.pixels) << "the suggested button should pulse while the player hesitates";
  button->interactable = false;
  const Picture off = Screenshot();
  app.Run(1);
  EXPECT_EQ(Screenshot().pixels, off.pixels) << "but not while it is disabled";
}

}  // namespace
