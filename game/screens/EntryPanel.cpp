#include "game/screens/EntryPanel.h"

REGISTER(EntryPanel)
void EntryPanel::SetEntry(const SharedMission&) { NotBuilt("EntryPanel::SetEntry"); }
void EntryPanel::UpdatePanel() { NotBuilt("EntryPanel::UpdatePanel"); }
