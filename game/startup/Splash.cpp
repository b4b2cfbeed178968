#include "game/startup/Splash.h"

REGISTER(Splash)
REGISTER(DevPreLoad)

void Splash::OnStart() {
  Run([this]() -> Routine { co_await Scene::Load(nextSceneName); });
}

void DevPreLoad::OnCreate() {
  if (!FindByName("__app")) Scene::Load("_preload");
}
