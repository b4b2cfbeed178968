#pragma once
#include <string>

// Shows a short message over the card menu. Does nothing if the menu isn't open or the message is empty.
void ToastInMenu(const std::string& message);
// The same in response to a tap: appears at once, in place of the previous message.
void ToastInMenuNow(const std::string& message);
