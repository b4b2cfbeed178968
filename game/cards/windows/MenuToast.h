#pragma once
#include <string>

// A short message over the open card menu. Without the menu, and without words, nothing shows.
void ToastInMenu(const std::string& message);
// The same as the answer to a tap: at once, in place of the last one.
void AnswerInMenu(const std::string& message);
