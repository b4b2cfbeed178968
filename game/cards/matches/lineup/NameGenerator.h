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
  // A name that the name filter accepts. It is cut off if none is short enough.
  static std::string GenerateName(int maxLength, bool AI);
  // Whether a computer opponent with this name owns the season pass. The same name always gives the same answer.
  static bool AiNameIsVip(const std::string& name, float vipChance);

  static std::vector<std::string> Words(const std::string& list);  // the words in a file, without duplicates
};

}  // namespace StandardUI::Scripts::Utils

using StandardUI::Scripts::Utils::NameGenerator;
