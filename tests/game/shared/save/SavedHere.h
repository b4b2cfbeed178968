#pragma once
#include "engine/scene/App.h"
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"

// Loads what is saved on this device, as start-up does for a player who never signed in. Nothing is to be taken over
// from an older version. A SaveFileManager must be there; a PlayerInfo that is there has its data afterwards.
inline void LoadWhatIsSavedHere(engine::TestApp& app) {
  SaveFileManager::AddOnDataLoaded([] { SaveFileManager::SetIsMigrationRequired(false); });
  SaveFileManager::UseBackend(std::make_unique<StandardModules::SaveSystem::Backends::LocalBackend>());
  for (int i = 0; i < 5; ++i) app.Step();
}
