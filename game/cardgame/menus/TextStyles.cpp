#include "game/cardgame/menus/TextStyles.h"

#include <algorithm>

namespace StandardUI::Scripts::Utils {

std::string TextStyles::ApplyUsernameStyle(const std::string& name, bool isVip) {
  std::string plain = name;
  std::erase_if(plain, [](char c) { return c == '<' || c == '>'; });
  return plain.empty() || !isVip ? plain : ApplyGoldMaterial(plain);
}

std::string TextStyles::ApplyGoldMaterial(const std::string& text) {
  return "<font=\"LeagueSpartan-Bold SDF Plain\" material=\"LeagueSpartan-Bold Atlas Material Gold\"><color=white>" +
         text + "</color>\u200B</font>";
}

}  // namespace StandardUI::Scripts::Utils
