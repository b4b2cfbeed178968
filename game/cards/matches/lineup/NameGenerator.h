#pragma once
#include <string>
#include <vector>

namespace StandardUI::Scripts::Utils {

// Names like "SpicyBay42". There are two sets of words: one for computer opponents, one for players.
class NameGenerator {
 public:
  static std::string Adjective(bool AI);
  static std::string Noun(bool AI);
  static std::string NewName(bool AI);
  static std::string GenerateName(int maxLength, bool AI);  // one that the filter for names accepts
  // Whether a computer opponent of this name owns the season's pass: always the same answer for the same name.
  static bool AiNameIsVip(const std::string& name, float vipChance);

  static std::vector<std::string> Words(const std::string& list);  // each once
};

}  // namespace StandardUI::Scripts::Utils

using StandardUI::Scripts::Utils::NameGenerator;
