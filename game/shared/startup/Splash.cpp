#include "game/shared/startup/Splash.h"

#include "game/shared/ui/NativeDialog.h"

REGISTER(Splash)
REGISTER(DevPreLoad)

void Splash::OnStart() {
  Run([this]() -> Routine {
    const std::shared_ptr<SceneLoad> load = Scene::Load(nextSceneName);
    co_await Until([load] { return load->Done(); });
    if (load->Failed()) ShowDamaged("scenes/" + nextSceneName + ".json");
  });
}

void DevPreLoad::OnCreate() {
  if (!FindByName("__app")) Scene::Load("_preload");  // "__app" is the game manager's object
}
