#include "game/cards/record/player/Session.h"

Session::Session() { Scene::loaded.Add(this, &Session::SceneLoaded); }

void Session::SceneLoaded(Scene* scene) {
  constexpr int menu = 2;  // index in the list of scenes
  if (!loadedStandardMenu) {
    loadedStandardMenu = scene->Index() == menu;
    return;
  }
  Scene::loaded.Remove(this, &Session::SceneLoaded);
  IsNewSession = IsFirstSessionToday = false;
}
