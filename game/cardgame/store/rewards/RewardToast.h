#pragma once
#include <string>

enum class ChestType : int;

void RewardToast(const std::string& message);  // over the menus, if they are open
std::string ChestTitle(ChestType chestType);   // in the player's language
