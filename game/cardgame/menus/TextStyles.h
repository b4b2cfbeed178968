#pragma once
#include <string>

namespace StandardUI::Scripts::Utils {

// How the menus write the name of a player: in gold for who owns the season's pass.
struct TextStyles {
  static std::string ApplyUsernameStyle(const std::string& name, bool isVip) {
    return name.empty() || !isVip ? name : ApplyGoldMaterial(name);
  }
  static std::string ApplyGoldMaterial(const std::string& text) {
    return "<font=\"LeagueSpartan-Bold SDF Plain\" material=\"LeagueSpartan-Bold Atlas Material Gold\"><color=white>" +
           text + "</color>\u200B</font>";
  }
};

}  // namespace StandardUI::Scripts::Utils
