#include "game/cardgame/menus/EmoteDisplayManager.h"

REGISTER(EmoteDisplayManager)

void EmoteDisplayManager::InitializeEmoteButtons(const std::vector<int>&) {
  NotBuilt("EmoteDisplayManager::InitializeEmoteButtons");
}
void EmoteDisplayManager::OpenEmotePanel() { NotBuilt("EmoteDisplayManager::OpenEmotePanel"); }
void EmoteDisplayManager::CloseEmotePanel() { NotBuilt("EmoteDisplayManager::CloseEmotePanel"); }
void EmoteDisplayManager::ShowOpenEmotePanelButton() { NotBuilt("EmoteDisplayManager::ShowOpenEmotePanelButton"); }
void EmoteDisplayManager::HideOpenEmotePanelButton() { NotBuilt("EmoteDisplayManager::HideOpenEmotePanelButton"); }
void EmoteDisplayManager::SetOpenEmotesInteractable(bool) {
  NotBuilt("EmoteDisplayManager::SetOpenEmotesInteractable");
}
