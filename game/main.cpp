#include <chrono>
#include <fstream>

#include "engine/assets/Content.h"
#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/physics/RigidBody.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

using namespace engine;

int main(int count, char** arguments) {
  if (!Window::Open("Rovanta", 1280, 720)) return 1;
  App::headless = false;
  App::firstScene = "";
  App::Start();
  View::SetEnvironment(count > 9 ? arguments[9] : "day");
  Scene::LoadNow("game_newroadnetwork");
  if (count > 10) {
    const char* names[] = {"Pipkin", "Skitter", "Bellwick"};
    std::vector<std::string> all = Content::List("templates/Playable Cars", ".json");
    int i = 0;
    for (const std::string& path : all) {
      if (i >= 10) break;
      const std::string name = std::filesystem::path(path).stem();
      SceneObject* car = CopyAt(Template::Load("Playable Cars/" + name), {40 + 3.4f * float(i % 5), 85.62f, 1018 + 6.0f * float(i / 5)}, FromEuler({0, 200 + 8.f * float(i), 0}));
      car->Get<RigidBody>()->SetKinematic(true);
      ++i;
    }
    (void)names;
  }
  Camera* camera = (new SceneObject("Camera"))->Add<Camera>();
  const auto n = [&](int i) { return float(std::atof(arguments[i])); };
  camera->transform->SetPosition({n(2), n(3), n(4)});
  camera->transform->LookAt({n(5), n(6), n(7)});
  camera->fieldOfView = n(8);
  for (int i = 0; i < 30; ++i) {
    App::Step(1 / 60.f);
    if (i % 10 == 9)
      Log("{} calls, {} triangles, {:.1f} ms", View::last.calls, View::last.triangles, View::last.milliseconds);
  }
  std::ofstream(arguments[1], std::ios::binary) << Window::Read().Png();
}
