#pragma once
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "engine/base/DateTime.h"
#include "engine/base/Enum.h"

namespace engine {

// What a place of a text can be filled with.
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

// How the player's language writes numbers: 1,234.5 or 1.234,5.
struct NumberSigns {
  char thousands = ',', point = '.';
};
inline NumberSigns numberSigns;

// Fills the places of a text: {0}, {1:F2} fixed decimals, {2:D2} at least two digits, {0:X4}, {0:yyyyMMdd},
// {0,-10} aligned. These are the same on every device, also for programs to read. For players there are {0:N0} with
// thousands separated, {0:N2}, {0:P0} per cent and {0:0.##}, written with `numberSigns`. {{ and }} are braces; places
// without a value and stray braces stay as they are.
std::string FillPlaces(std::string_view text, std::span<const FormatValue> values);
template <class... A>
std::string Format(std::string_view text, const A&... values) {
  if constexpr (sizeof...(A) == 0)
    return FillPlaces(text, {});
  else {
    const FormatValue list[] = {FormatValue(values)...};
    return FillPlaces(text, list);
  }
}

// A number as text by one of the patterns above; without a pattern, the shortest text that reads back as the same
// number.
std::string NumberText(double number, std::string_view pattern = {});
std::string NumberText(float number, std::string_view pattern = {});
std::string NumberText(int64_t number, std::string_view pattern = {});

// The whole text as a number, in the form that code writes; none for anything else.
std::optional<double> ParseNumber(std::string_view text);
std::optional<int64_t> ParseWhole(std::string_view text);

std::string_view Trimmed(std::string_view text);  // without the white space around it
std::string LowerCase(std::string text);          // ASCII letters only: stored keys are made by it
std::string UpperCase(std::string text);          // also letters with accents, from à to þ; keys of experiments, too
uint32_t Capital(uint32_t letter);                // the same for one letter, by its number in Unicode
// What stands between the marks, also empty pieces: "a,,b" has three. As with lines, there is none behind a last mark.
std::vector<std::string> Pieces(std::string_view text, char mark);
bool HasAny(std::string_view text, std::initializer_list<std::string_view> parts);

// At most `count` characters, never cut within one.
std::string FirstCharacters(std::string_view text, size_t count);

}  // namespace engine
