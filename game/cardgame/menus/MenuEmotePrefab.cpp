#include "game/cardgame/menus/MenuEmotePrefab.h"

REGISTER(MenuEmotePrefab)

void MenuEmotePrefab::ShowEmoteAnimation() { NotBuilt("MenuEmotePrefab::ShowEmoteAnimation"); }
void MenuEmotePrefab::CancelEmoteAnimation() { NotBuilt("MenuEmotePrefab::CancelEmoteAnimation"); }
void MenuEmotePrefab::OnClick() { NotBuilt("MenuEmotePrefab::OnClick"); }
void MenuEmotePrefab::Init(const EmoteCosmetic*, ScrollView*, bool, bool, Action<>) {
  NotBuilt("MenuEmotePrefab::Init");
}
void MenuEmotePrefab::Init(int, ScrollView*, bool, bool, Action<>) { NotBuilt("MenuEmotePrefab::Init"); }
