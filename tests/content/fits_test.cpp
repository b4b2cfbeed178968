// Checks that players can read and touch everything on every screen: in every language, on every device and in both
// orientations.
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/assets/Content.h"
#include "engine/base/Json.h"
#include "engine/draw/Quads.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/play/ScreenFaults.h"
#include "engine/scene/App.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "tests/content/Templates.h"

using namespace engine;

namespace {

// Templates that fill a canvas, or that are part of the game's own canvas; all others are parts of these. The pages
// that show the UI kit are not screens. A new screen outside templates/ui would not be checked.
std::vector<std::string> Screens() {
  std::set<std::string> placed;
  const Json canvas = ParseJson(Content::ReadOrThrow("templates/ui/canvas.json"), "canvas");
  for (const Json& child : canvas.at("children")) placed.insert(child.value("from", ""));  // some have no template
  std::vector<std::string> screens;
  for (const std::string& name : TemplatesIn("templates/ui")) {
    const SceneObject* templateRoot = Template::Load(name);
    const Rect* rect = Rect::Of(templateRoot);
    if (!name.starts_with("ui/kit") && name != "ui/canvas" &&
        (placed.contains(name) || templateRoot->Get<Canvas>() || (rect && rect->Stretch())))
      screens.push_back(name);
  }
  return screens;
}

// The devices in content/devices that have a screen of their own. On a desktop the window can have any size.
std::vector<std::string> Devices() {
  std::vector<std::string> devices;
  for (const std::string& path : Content::List("devices", ".json"))
    if (ParseJson(Content::ReadOrThrow(path), path).contains("screen"))
      devices.push_back(std::filesystem::path(path).stem().string());
  return devices;
}

}  // namespace

TEST(Content, EveryScreenFitsEveryDevice) {
  TestApp app;
  const std::vector<std::string> screens = Screens(), devices = Devices();
  ASSERT_FALSE(screens.empty() || devices.empty());
  const auto faultsOf = [&](const std::string& name) {
    const bool isOfCardGame = name.starts_with("ui/cards/");
    SceneObject* shown = Canvas::Show(Template::Load(name), isOfCardGame ? "ui/cards/overlay" : "ui/overlay");
    const Ref<SceneObject> root = shown->Root();  // some windows close by themselves when they have nothing to show
    if (!shown->Get<Canvas>()) Rect::Of(shown)->SetStretch(true);
    shown->SetActive(true);
    app.Run(0.5f, 0.1f);
    Canvas::DrawAll();
    Quads::Clear();
    const std::vector<std::string> errors = ScreenFaults();
    if (root) Destroy(root.Get());
    app.Step();
    return errors;
  };
  for (const LocalizedLanguage& language : std::vector(LocalizationManager::Instance()->Languages())) {
    LocalizationManager::Instance()->SetLocalizedLanguage(language);
    SCOPED_TRACE(language.languageName);
    for (const std::string& device : devices)
      for (const ScreenOrientation orientation : {ScreenOrientation::LandscapeLeft, ScreenOrientation::Portrait}) {
        ASSERT_TRUE(Screen::ShowDevice(device, orientation));
        app.Step();
        for (const std::string& name : screens)
          if (!Screen::IsPortrait() || !name.starts_with("ui/cards/"))  // the card game is always in landscape
            for (const std::string& fault : faultsOf(name))
              ADD_FAILURE() << device << (Screen::IsPortrait() ? " in portrait" : "") << ", " << name << ": " << fault;
      }
  }
}
