#pragma once
#include "game/Game.h"

// Hides a scene from the player, as long as it lives, while its parts come together.
struct LoadingCover {
  Ref<SceneObject> shown = CopyObject(Template::Load("ui/loading_cover"));
  ~LoadingCover() { Destroy(shown.Get()); }
};
