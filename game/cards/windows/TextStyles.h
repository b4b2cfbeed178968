#pragma once
#include <string>

namespace StandardUI::Scripts::Utils {

// How the menus write the name of a player: in gold for owners of the season's pass.
struct TextStyles {
  // A name is never markup: what could be one is left out.
  static std::string ApplyUsernameStyle(const std::string& name, bool isVip);
  static std::string ApplyGoldMaterial(const std::string& text);
  // What another program says its player is called: no markup, and short enough for every screen.
  static std::string NameOfOther(const std::string& name);
};

}  // namespace StandardUI::Scripts::Utils
