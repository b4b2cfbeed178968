#include "game/cardgame/menus/Emote.h"

REGISTER(Emote)

void Emote::ShowEmote(bool) { NotBuilt("Emote::ShowEmote"); }
void Emote::HideEmote() { NotBuilt("Emote::HideEmote"); }
void Emote::OnUpdate() { NotBuilt("Emote::OnUpdate"); }
void Emote::OnLateUpdate() { NotBuilt("Emote::OnLateUpdate"); }
