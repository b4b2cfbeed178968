#include "game/cards/windows/texts/TextStyles.h"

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

std::string TextStyles::CleanPlayerName(const std::string& name) {
  constexpr size_t longest = 20;  // letters; the game's own names are shorter
  std::string plain = ApplyUsernameStyle(name, false);
  std::erase_if(plain, [](char c) { return c < ' ' || c > '~'; });
  return plain.substr(0, longest);
}

}  // namespace StandardUI::Scripts::Utils
