#include "game/core/ExtensionMethods.h"

#include "game/core/text/LocalizationManager.h"

namespace StandardModule::ExtensionMethods {
namespace {

// FNV-1a; a separator keeps "ab", "c" apart from "a", "bc".
Random::Sequence SequenceOf(std::initializer_list<std::string> seeds) {
  if (!seeds.size()) throw std::invalid_argument("Range requires at least one seed value");
  uint64_t hash = 0xCBF29CE484222325ull;
  for (const std::string& seed : seeds)
    for (const char c : seed + '\0') hash = (hash ^ uint8_t(c)) * 0x100000001B3ull;
  return Random::Sequence(hash);
}

}  // namespace

bool IsNullWhiteSpaceOrEmptyJson(std::string_view text) {
  return text.find_first_not_of(" \t\r\n\f\v") == std::string_view::npos || text == "{}" || text == "[]";
}

std::string ToCustomString(TimeSpan timeSpan, CountdownStyle style) {
  return ToCustomString(
      timeSpan,
      LocalizationManager::IsActive() ? LocalizationManager::Instance()->CurrentLanguage().languageCode : "EN", style);
}

std::string ToCustomString(TimeSpan timeSpan, std::string_view languageCode, CountdownStyle style) {
  const bool german = languageCode == "DE";
  const char day = german ? 't' : languageCode == "FR" ? 'j' : 'd';
  const char hour = german ? 's' : 'h', second = german ? 'z' : 's';
  const auto shown = [&](int value) { return style.allowNegatives ? value : std::max(value, 0); };
  const int days = timeSpan.Days(), hours = shown(timeSpan.Hours()), minutes = shown(timeSpan.Minutes());
  if (days > style.minDays && !style.showDaysAsHours) return fmt::format("{}{} {:02}{}", days, day, hours, hour);
  if (days > style.minDays) return fmt::format("{}{} {:02}m", days * 24 + hours, hour, minutes);
  if (days > 0 || timeSpan.Hours() >= 1 || timeSpan.Minutes() >= 1)
    return fmt::format("{}{} {:02}m", std::max(days, 0) * 24 + hours, hour, minutes);
  return fmt::format("{}m {:02}{}", minutes, shown(timeSpan.Seconds()), second);
}

int Range(int minInclusive, int maxExclusive, std::initializer_list<std::string> seeds) {
  return SequenceOf(seeds).Range(minInclusive, maxExclusive);
}
float Range(float minInclusive, float maxExclusive, std::initializer_list<std::string> seeds) {
  return SequenceOf(seeds).Range(minInclusive, maxExclusive);
}

}  // namespace StandardModule::ExtensionMethods
