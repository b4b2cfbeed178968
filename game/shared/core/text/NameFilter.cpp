#include "game/shared/core/text/NameFilter.h"

#include "engine/assets/Content.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"

using namespace engine;

namespace {

// By language.
using WordLists = OrderedMap<std::string, std::vector<std::string>>;

const WordLists& UnwantedWords() {
  static const WordLists lists = [] {
    WordLists read;
    constexpr const char* file = "resources/Data/UnwantedNames.json";
    if (const auto text = Content::Read(file))
      FromText(*text, file, read);
    else
      LogError("[NameFilter] {} is missing", file);
    return read;
  }();
  return lists;
}

// Small letters alone: "B.a.d W0rd" reads "badword".
std::string Plain(const std::string& name) {
  static const std::map<char, char> lookAlikes{{'0', 'o'}, {'1', 'i'}, {'3', 'e'}, {'4', 'a'},
                                               {'5', 's'}, {'7', 't'}, {'@', 'a'}, {'$', 's'}};
  std::string plain;
  for (const char c : name) {
    const auto meant = lookAlikes.find(c);
    const char letter = meant == lookAlikes.end() ? char(std::tolower(uint8_t(c))) : meant->second;
    if (std::isalpha(uint8_t(letter)) || uint8_t(letter) >= 128) plain += letter;
  }
  return plain;
}

}  // namespace

bool NameFilter::IsAcceptable(const std::string& name) {
  const std::string plain = Plain(name);
  for (const auto& [language, words] : UnwantedWords())
    for (const std::string& word : words)
      if (plain.find(word) != std::string::npos) return false;
  return true;
}
