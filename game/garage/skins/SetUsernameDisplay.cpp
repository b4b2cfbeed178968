#include "game/garage/skins/SetUsernameDisplay.h"

REGISTER(SetUsernameDisplay)
void SetUsernameDisplay::SetUsername(const std::string&) { NotBuilt("SetUsernameDisplay::SetUsername"); }
