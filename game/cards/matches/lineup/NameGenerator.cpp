#include "game/cards/matches/lineup/NameGenerator.h"

#include "engine/assets/Content.h"
#include "game/cards/record/matches/Arena.h"
#include "game/shared/core/text/NameFilter.h"

namespace {

constexpr int minSensibleLength = 10;
constexpr int mostAttempts = 1000;
constexpr int highestNumber = 98;

const std::vector<std::string>& WordList(bool noun, bool AI) {
  static const std::vector<std::string> playerWords[] = {NameGenerator::Words("adjectives"),
                                                         NameGenerator::Words("nouns")};
  static const std::vector<std::string> aiWords[] = {NameGenerator::Words("adjectives_ai"),
                                                     NameGenerator::Words("nouns_ai")};
  return AI ? aiWords[noun] : playerWords[noun];
}

// "sun-baked" becomes "Sun-Baked".
std::string InTitleCase(std::string word) {
  bool atWordStart = true;
  for (char& c : word) {
    if (atWordStart) c = char(std::toupper(uint8_t(c)));
    atWordStart = c == '-';
  }
  return word;
}

std::string AnyWord(bool noun, bool AI) {
  const std::vector<std::string>& words = WordList(noun, AI);
  return words.empty() ? "" : InTitleCase(Random::OneOf(words));
}

}  // namespace

std::vector<std::string> NameGenerator::Words(const std::string& list) {
  std::vector<std::string> words;
  const std::string file = "resources/Names/" + list + ".txt";
  const auto text = Content::Read(file);
  if (!text) {
    LogError("[NameGenerator] {} is missing", file);
    return words;
  }
  std::set<std::string> seen;
  std::istringstream stream(*text);
  for (std::string word; std::getline(stream, word);)
    if (!word.empty() && seen.insert(word).second) words.push_back(word);
  return words;
}

std::string NameGenerator::Adjective(bool AI) { return AnyWord(false, AI); }
std::string NameGenerator::Noun(bool AI) { return AnyWord(true, AI); }

std::string NameGenerator::NewName(bool AI) {
  const std::string adjective = Adjective(AI);
  return adjective + Noun(AI) + fmt::format("{:02}", Random::Range(0, highestNumber + 1));
}

std::string NameGenerator::GenerateName(int maxLength, bool AI) {
  if (maxLength < minSensibleLength) LogWarning("Warning - Attempting to generate name with too short length");
  std::string tooLong;  // passes the filter, but is too long
  for (int attempt = 0; attempt < mostAttempts; ++attempt) {
    std::string name = NewName(AI);
    if (!NameFilter::IsAcceptable(name)) continue;
    if (int(name.size()) <= maxLength) return name;
    tooLong = std::move(name);
  }
  return tooLong.substr(0, size_t(std::max(maxLength, 0)));
}

bool NameGenerator::AiNameIsVip(const std::string& name, float vipChance) {
  if (Arena::instance && !Arena::instance->showSeasons) vipChance = 0;
  int sum = 0;
  for (char c : name) sum += uint8_t(c);
  Random::Sequence chance(uint64_t(sum % 100));
  return vipChance * 100 > float(chance.Range(0, 100));
}
