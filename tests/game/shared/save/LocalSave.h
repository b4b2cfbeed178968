#pragma once
#include "engine/scene/App.h"
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

// Loads the save data on this device, as start-up does for a player who never signed in and has no data of an older
// version. A SaveFileManager has to exist. If there is a PlayerInfo, it has its data afterwards.
inline void LoadLocalSave(engine::TestApp& app) {
  SaveFileManager::AddOnDataLoaded([] { SaveFileManager::SetIsMigrationRequired(false); });
  SaveFileManager::UseBackend(std::make_unique<StandardModules::SaveSystem::Backends::LocalBackend>());
  for (int i = 0; i < 5; ++i) app.Step();
}
