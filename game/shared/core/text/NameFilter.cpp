#include "game/shared/core/text/NameFilter.h"

#include "engine/assets/Content.h"
#include "engine/base/Format.h"
#include "engine/base/Members.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"

using namespace engine;

namespace {

struct NameLists {
  OrderedMap<std::string, std::vector<std::string>> Unwanted;  // by language
  std::vector<std::string> Innocent;                           // people's names that contain an unwanted word
};
FIELDS(NameLists, Unwanted, Innocent)

const NameLists& Lists() {
  static const NameLists lists = [] {
    NameLists read;
    constexpr const char* file = "resources/Data/UnwantedNames.json";
    if (const auto text = Content::Read(file))
      FromText(*text, file, read);
    else
      LogError("[NameFilter] {} is missing", file);
    return read;
  }();
  return lists;
}

// In lower case, and only with letters: "B.a.d W0rd" becomes "badword".
std::string Normalised(const std::string& name) {
  static const std::map<char, char> lookAlikes{{'0', 'o'}, {'1', 'i'}, {'3', 'e'}, {'4', 'a'},
                                               {'5', 's'}, {'7', 't'}, {'@', 'a'}, {'$', 's'}};
  std::string plain;
  for (const char c : name) {
    const auto found = lookAlikes.find(c);
    const char letter = found == lookAlikes.end() ? char(std::tolower(uint8_t(c))) : found->second;
    if (std::isalpha(uint8_t(letter)) || uint8_t(letter) >= 128) plain += letter;
  }
  return plain;
}

// Whether this is an innocent name, perhaps with digits or signs around it: "Nazir99" is, but "Nazi4" and "Nazi-A"
// aren't "Nazia".
bool IsInnocent(const std::string& part) {
  constexpr const char* letters = "abcdefghijklmnopqrstuvwxyz";
  const std::string small = LowerCase(part);
  const size_t first = small.find_first_of(letters);
  return first != small.npos &&
         Contains(Lists().Innocent, small.substr(first, small.find_last_of(letters) + 1 - first));
}

}  // namespace

bool NameFilter::IsAcceptable(const std::string& name) {
  // A word that spans several parts only counts if it starts at the beginning of one: "Crash It" is acceptable.
  std::string rest;  // the name from this part on
  for (const std::string& part : SplitAt(name, ' ') | std::views::reverse) {
    const std::string plain = Normalised(part);
    rest = plain + rest;
    const bool isInnocent = IsInnocent(part);
    for (const auto& [language, words] : Lists().Unwanted)
      for (const std::string& word : words) {
        const bool isLatin = uint8_t(word[0]) < 128;
        if (isInnocent && isLatin) continue;  // but the name may have a word in another script beside it
        if (plain.find(word) != std::string::npos || rest.starts_with(word)) return false;
      }
  }
  return true;
}
