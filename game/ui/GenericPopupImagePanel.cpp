#include "game/ui/GenericPopupImagePanel.h"

REGISTER(GenericPopupImagePanel)
void GenericPopupImagePanel::SetActive(bool, Imagetype) { NotBuilt("GenericPopupImagePanel::SetActive"); }
void GenericPopupImagePanel::Reset() { NotBuilt("GenericPopupImagePanel::Reset"); }
