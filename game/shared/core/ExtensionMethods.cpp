#include "game/shared/core/ExtensionMethods.h"

#include "engine/base/Crypto.h"
#include "game/shared/core/text/Say.h"

namespace StandardModule::ExtensionMethods {

Seed::Seed(int64_t number) : Seed(std::to_string(number)) {}
Seed::Seed(std::string_view text) : code(int(TextHash(text))) {}

int Hash(const std::vector<Seed>& seeds) {
  if (seeds.empty()) throw std::invalid_argument("Range requires at least one seed value");
  // Don't put separators between the codes: that would change numbers that were already drawn for today.
  std::string codes;
  for (const Seed& seed : seeds) codes += std::to_string(seed.code);
  return int(TextHash(codes));
}

bool IsNullWhiteSpaceOrEmptyJson(std::string_view text) {
  return text.find_first_not_of(" \t\r\n\f\v") == std::string_view::npos || text == "{}" || text == "[]";
}

DateTime Next(DateTime from, int dayOfWeek) {
  const int today = from.DayOfWeek();
  return from.Date().AddDays(dayOfWeek > today ? dayOfWeek - today : dayOfWeek + 7 - today);
}

std::string ToCustomString(TimeSpan timeSpan, CountdownStyle style) {
  return ToCustomString(
      timeSpan,
      LocalizationManager::IsActive() ? LocalizationManager::Instance()->CurrentLanguage().languageCode : "EN", style);
}

std::string ToCustomString(TimeSpan timeSpan, std::string_view languageCode, CountdownStyle style) {
  constexpr char hour = 'h', second = 's';  // in all languages: "s" for the German "Stunden" would look like seconds
  char day = 'd';
  if (languageCode == "DE") day = 't';
  if (languageCode == "FR") day = 'j';
  const auto shown = [&](int value) { return style.allowNegatives ? value : std::max(value, 0); };
  const auto text = [](int first, char unit, int rest, char restUnit) {
    return Format("{0}{1} {2:D2}{3}", first, unit, rest, restUnit);
  };
  const int days = timeSpan.Days(), hours = shown(timeSpan.Hours()), minutes = shown(timeSpan.Minutes());
  if (days > style.minDays && !style.showDaysAsHours) return text(days, day, hours, hour);
  // Days that are not shown count as hours.
  if (timeSpan >= TimeSpan::Minutes(1)) return text(std::max(days, 0) * 24 + hours, hour, minutes, 'm');
  return text(minutes, 'm', shown(timeSpan.Seconds()), second);
}

std::string DaysHoursMinutes(TimeSpan left) {
  return SayTagged("txtSeasonTimeLeft", "{0:D2}d {1:D2}h {2:D2}m", left.Days(), left.Hours(), left.Minutes());
}

int Range(int minInclusive, int maxExclusive, const std::vector<Seed>& seeds) {
  return seeds.empty() ? Random::Range(minInclusive, maxExclusive)
                       : Random::Sequence(uint32_t(Hash(seeds))).Range(minInclusive, maxExclusive);
}
float Range(float minInclusive, float maxExclusive, const std::vector<Seed>& seeds) {
  return seeds.empty() ? Random::Range(minInclusive, maxExclusive)
                       : Random::Sequence(uint32_t(Hash(seeds))).Range(minInclusive, maxExclusive);
}

}  // namespace StandardModule::ExtensionMethods
