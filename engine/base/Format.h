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
  char thousands = ',';  // between groups of three digits
  char point = '.';      // before the decimals
};
inline NumberSigns numberSigns;

// Replaces the placeholders in a text with values. These look the same on every device, so programs can read them:
//
//   {0}           the first value
//   {1:F2}        the second value, with two decimals
//   {0:D2}        a whole number, with at least two digits
//   {0:X4}        hexadecimal, with at least four digits
//   {0:yyyyMMdd}  a date, see DateTime::Text()
//   {0,10}        aligned to the right, with a width of ten; {0,-10}: to the left
//
// These are for players, and use the separators in `numberSigns`:
//
//   {0:N2}        with thousands separators and two decimals
//   {0:P0}        in per cent, without decimals
//   {0:0.##}      with up to two decimals
//
// {{ and }} are literal braces. Placeholders without a value and unmatched braces stay as they are.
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

// Formats a number. The pattern is what follows the colon in a placeholder: "F2" or "0.##". Without a pattern, returns
// the shortest text that is read back as the same number.
std::string NumberText(double number, std::string_view pattern = {});
std::string NumberText(float number, std::string_view pattern = {});
std::string NumberText(int64_t number, std::string_view pattern = {});

// Parse a text that consists of a single number, with a decimal point in every language. Return nothing for any other
// text.
std::optional<double> ParseNumber(std::string_view text);
std::optional<int64_t> ParseInteger(std::string_view text);

std::string_view Trimmed(std::string_view text);  // without surrounding white space
std::string LowerCase(std::string text);          // ASCII letters only; stored keys depend on it
// Converts accented letters, from à to þ, too. The stored keys of A/B tests depend on it.
std::string UpperCase(std::string text);
uint32_t Capital(uint32_t letter);  // UpperCase() for a single Unicode code point
// Splits a text at each separator. Keeps empty pieces, so "a,,b" has three, but adds none after a separator at the end.
std::vector<std::string> SplitAt(std::string_view text, char separator);
bool ContainsAny(std::string_view text, std::initializer_list<std::string_view> substrings);

uint32_t NextCode(std::string_view utf8, size_t& at);  // reads one character, and moves `at` to the next one
// At most `count` characters. Never splits a UTF-8 character.
std::string FirstCharacters(std::string_view text, size_t count);

}  // namespace engine
