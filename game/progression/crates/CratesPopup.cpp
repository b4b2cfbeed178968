#include "game/progression/crates/CratesPopup.h"

REGISTER(CratesPopup)
void CratesPopup::OpenCratesPopup() { NotBuilt("CratesPopup::OpenCratesPopup"); }
void CratesPopup::OpenCratesPopupFrom(UIState) { NotBuilt("CratesPopup::OpenCratesPopupFrom"); }
void CratesPopup::CloseCratesPopup() { NotBuilt("CratesPopup::CloseCratesPopup"); }
