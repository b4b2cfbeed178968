// Every template of the interface, on every device and held either way: a player can read and touch what it shows.
#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/draw/Quads.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/play/ScreenFaults.h"
#include "engine/scene/App.h"

using namespace engine;

TEST(Content, EveryScreenFitsEveryDevice) {
  TestApp app;
  const auto faultsOf = [&](const std::string& name) {
    SceneObject* shown = Canvas::Show(Template::Load(name));
    shown->SetActive(true);
    app.Run(0.5f, 0.1f);
    Canvas::DrawAll();
    Quads::Clear();
    const std::vector<std::string> faults = ScreenFaults();
    Destroy(shown->Root());
    app.Step();
    return faults;
  };
  for (const char* device : {"phone", "small_phone", "tablet"})
    for (const ScreenOrientation held : {ScreenOrientation::LandscapeLeft, ScreenOrientation::Portrait}) {
      Screen::ShowDevice(device, held);
      app.Step();
      for (const std::string& file : Content::List("templates/ui", ".json")) {
        const std::string name = file.substr(10, file.size() - 15);
        for (const std::string& fault : faultsOf(name))
          ADD_FAILURE() << device << (Screen::Upright() ? " upright" : "") << ", " << name << ": " << fault;
      }
    }
}
