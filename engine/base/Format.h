#pragma once
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "engine/base/DateTime.h"
#include "engine/base/Enum.h"

namespace engine {

// A value that can be inserted into a text.
class FormatValue {
 public:
  template <class T>
    requires std::is_arithmetic_v<T>
  FormatValue(T number) {
    if constexpr (std::is_same_v<T, bool>)
      value = std::string(number ? "True" : "False");
    else if constexpr (std::is_same_v<T, char>)
      value = std::string(1, number);
    else if constexpr (std::is_same_v<T, float>)
      value = number;
    else if constexpr (std::is_floating_point_v<T>)
      value = double(number);
    else
      value = int64_t(number);
  }
  template <class T>
    requires std::is_convertible_v<T, std::string_view>
  FormatValue(const T& text) : value(std::string(std::string_view(text))) {}
  template <class E>
    requires std::is_enum_v<E>
  FormatValue(E named) {
    if (const std::string_view name = NameOf(named); !name.empty())
      value = std::string(name);
    else
      value = int64_t(named);
  }
  FormatValue(const DateTime& time) : value(time) {}
  FormatValue(TimeSpan span) : value(span) {}

  std::string Text(std::string_view pattern = {}) const;

 private:
  std::variant<std::string, int64_t, double, float, DateTime, TimeSpan> value;
};

// The separators for numbers in the player's language: 1,234.5 or 1.234,5.
struct NumberSigns {
  char thousands = ',', point = '.';
};
inline NumberSigns numberSigns;

// Replaces the placeholders in a text: {0}, {1:F2} with fixed decimals, {2:D2} with at least two digits, {0:X4} in
// hexadecimal, {0:yyyyMMdd} for dates, {0,-10} for alignment. These look the same on every device, so programs can read
// them. {0:N0} and {0:N2} with thousands separators, {0:P0} in per cent and {0:0.##} are for players, and use
// `numberSigns`. {{ and }} are literal braces. Placeholders without a value and unmatched braces stay as they are.
std::string FillPlaceholders(std::string_view text, std::span<const FormatValue> values);
template <class... A>
std::string Format(std::string_view text, const A&... values) {
  if constexpr (sizeof...(A) == 0)
    return FillPlaceholders(text, {});
  else {
    const FormatValue list[] = {FormatValue(values)...};
    return FillPlaceholders(text, list);
  }
}

// Formats a number with one of the patterns above. Without a pattern, returns the shortest text that is read back as
// the same number.
std::string NumberText(double number, std::string_view pattern = {});
std::string NumberText(float number, std::string_view pattern = {});
std::string NumberText(int64_t number, std::string_view pattern = {});

// Parse a number that makes up the whole text, written as in code. Return nothing for any other text.
std::optional<double> ParseNumber(std::string_view text);
std::optional<int64_t> ParseInteger(std::string_view text);

std::string_view Trimmed(std::string_view text);  // without surrounding white space
std::string LowerCase(std::string text);          // ASCII letters only; stored keys depend on it
std::string UpperCase(std::string text);  // also accented letters, from à to þ; the keys of experiments depend on it
uint32_t Capital(uint32_t letter);        // the same for a single Unicode code point
// Splits a text at each `mark`. Keeps empty pieces, so "a,,b" has three, but adds none after a mark at the end.
std::vector<std::string> SplitAt(std::string_view text, char mark);
bool HasAny(std::string_view text, std::initializer_list<std::string_view> parts);

// At most `count` characters. Never splits a UTF-8 character.
std::string FirstCharacters(std::string_view text, size_t count);

}  // namespace engine
