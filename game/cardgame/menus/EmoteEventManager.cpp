#include "game/cardgame/menus/EmoteEventManager.h"

REGISTER(EmoteEventManager)

void EmoteEventManager::SendEmote(int, bool, bool) { NotBuilt("EmoteEventManager::SendEmote"); }
void EmoteEventManager::OnCreate() { NotBuilt("EmoteEventManager::OnCreate"); }
