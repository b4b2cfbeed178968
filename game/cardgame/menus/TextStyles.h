#pragma once
#include <string>

namespace StandardUI::Scripts::Utils {

// How the menus write the name of a player: in gold for who owns the season's pass.
struct TextStyles {
  // A name is never markup: what could be one is left out.
  static std::string ApplyUsernameStyle(const std::string& name, bool isVip);
  static std::string ApplyGoldMaterial(const std::string& text);
};

}  // namespace StandardUI::Scripts::Utils
