#include "game/shared/liveevents/kit/KitLive.h"

#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

REGISTER(KitLive)

// If the page is shown without the game, nothing else loads the save data.
void KitLive::OnStart() {
  if (!SaveFileManager::Available()) {
    (new SceneObject("Save files"))->Add<SaveFileManager>();
    SaveFileManager::UseBackend(std::make_unique<StandardModules::SaveSystem::Backends::LocalBackend>());
  }
  SaveFileManager::AddOnDataLoaded({this, &KitLive::ShowParts});
}

void KitLive::ShowParts() {
  SaveFileManager::SetIsMigrationRequired(false);
  ::ShowParts(parts, true);
}
