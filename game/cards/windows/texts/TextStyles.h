#pragma once
#include <string>

namespace StandardUI::Scripts::Utils {

// How menus show a player's name: in gold for owners of the season pass.
struct TextStyles {
  // Removes angle brackets, so that a name can't contain markup.
  static std::string ApplyUsernameStyle(const std::string& name, bool isVip);
  static std::string ApplyGoldMaterial(const std::string& text);
  // Cleans up a player's name received from another device: no markup, and short enough for every screen.
  static std::string CleanPlayerName(const std::string& name);
};

}  // namespace StandardUI::Scripts::Utils
