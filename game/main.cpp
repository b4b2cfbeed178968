#include <fstream>

#include "engine/assets/Content.h"
#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/platform/Window.h"
#include "game/vehicles/CarManager.h"

int main(int count, char** arguments) {
  if (!Window::Open("Rovanta", 1280, 720)) return 1;
  App::headless = false;
  View::SetEnvironment("day");
  App::firstScene = "first_drive";
  App::Start();
  for (int i = 0; i < std::atoi(arguments[2]); ++i) {
    App::Step(1 / 60.f);
    if (count > 3)
      if (auto car = CarManager::Instance()->currentCar) car->gasInput = 1;
    if (i % 60 == 59)
      Log("{} calls, {} triangles, {:.1f} ms", View::last.calls, View::last.triangles, View::last.milliseconds);
  }
  std::ofstream(arguments[1], std::ios::binary) << Window::Read().Png();
  App::Shutdown();
  Window::Close();
}
