#pragma once
#include <string>

// A short message over the open card menu. Without the menu, and without words, nothing shows.
void ToastInMenu(const std::string& message);
