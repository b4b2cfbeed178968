#include "game/garage/skins/SkinObtainedPopup.h"

REGISTER(SkinObtainedPopup)
void SkinObtainedPopup::Populate(const std::string&) { NotBuilt("SkinObtainedPopup::Populate"); }
