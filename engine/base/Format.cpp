#include "engine/base/Format.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>

namespace engine {
namespace {

// Separates the thousands: "1234.5" becomes "1,234.5".
std::string Grouped(std::string number) {
  for (size_t i = std::min(number.find('.'), number.size()); i > 3; i -= 3) number.insert(i - 3, ",");
  return number;
}

// Adds one to the last digit: "1.99" becomes "2.00".
std::string Incremented(std::string number) {
  for (size_t i = number.size(); i-- > 0;)
    if (number[i] == '9') {
      number[i] = '0';
    } else if (number[i] != '.') {
      ++number[i];
      return number;
    }
  return "1" + number;
}

// Formats a number without its sign. Halves are rounded away from zero, as people expect: 2.675 becomes 2.68, although
// its binary value is slightly smaller. So this rounds the shortest decimal text.
std::string Rounded(double number, int decimals) {
  const std::string shortest = fmt::format("{}", std::abs(number));
  const size_t point = shortest.find('.'), firstDropped = point + 1 + size_t(decimals);
  const bool roundsUp = point != std::string::npos && shortest.find('e') == std::string::npos &&
                        firstDropped < shortest.size() && shortest[firstDropped] >= '5';
  if (!roundsUp) return fmt::format("{:.{}f}", std::abs(number), decimals);
  return Incremented(shortest.substr(0, decimals ? firstDropped : point));
}

std::string Localised(std::string text) {
  for (char& c : text) {
    if (c == ',')
      c = numberSigns.thousands;
    else if (c == '.')
      c = numberSigns.point;
  }
  return text;
}

std::string Signed(bool negative, std::string text) {
  const bool zero = text.find_first_of("123456789") == std::string::npos;
  return negative && !zero ? "-" + text : text;
}

std::pair<std::string, std::string> SplitAtPoint(std::string_view text) {
  const size_t point = std::min(text.find('.'), text.size());
  return {std::string(text.substr(0, point)), std::string(text.substr(std::min(point + 1, text.size())))};
}

// Patterns such as 00, 0.## and #,##0, where 0 always shows a digit and # only a significant one.
std::string CustomFormat(double number, std::string_view mask) {
  const auto [wholeMask, decimalMask] = SplitAtPoint(mask);
  const size_t minDigits = size_t(std::ranges::count(wholeMask, '0'));
  const size_t minDecimals = decimalMask.find_last_of('0') + 1;  // 0 if there is none, since npos + 1 is 0
  const auto maxDecimals = std::ranges::count_if(decimalMask, [](char c) { return c == '0' || c == '#'; });

  auto [digits, decimals] = SplitAtPoint(Rounded(number, int(maxDecimals)));
  while (decimals.size() > minDecimals && decimals.back() == '0') decimals.pop_back();
  if (digits == "0") digits.clear();
  if (digits.size() < minDigits) digits.insert(0, minDigits - digits.size(), '0');
  if (wholeMask.find(',') != std::string::npos) digits = Grouped(digits);
  if (!decimals.empty()) digits += "." + decimals;
  return Localised(Signed(number < 0, digits));
}

// A pattern is a letter with an optional number of digits, such as F2, or a mask for CustomFormat().
template <class T>
std::string ByPattern(T number, std::string_view pattern) {
  const char kind = char(std::toupper(pattern[0]));
  int digits = -1;  // if the pattern is only a letter
  const char* end = pattern.data() + pattern.size();
  const bool onlyDigitsFollow = std::from_chars(pattern.data() + 1, end, digits).ptr == end;
  if (!std::isalpha(pattern[0]) || !onlyDigitsFollow) return CustomFormat(double(number), pattern);
  digits = std::min(digits, 99);
  const double value = double(number);
  if (kind == 'D' || kind == 'X') {
    const int64_t whole = int64_t(number);
    std::string text = kind == 'X' ? fmt::format("{:X}", uint64_t(whole)) : std::to_string(whole < 0 ? -whole : whole);
    if (int(text.size()) < digits) text.insert(0, size_t(digits) - text.size(), '0');
    return kind == 'D' && whole < 0 ? "-" + text : text;
  }
  const int decimals = digits < 0 ? 2 : digits;
  if (kind == 'F') return Signed(value < 0, Rounded(value, decimals));
  if (kind == 'N') return Localised(Signed(value < 0, Grouped(Rounded(value, decimals))));
  if (kind == 'P') return Localised(Signed(value < 0, Grouped(Rounded(value * 100, decimals)))) + " %";
  return NumberText(number);  // any other letter
}

template <class T>
std::string Decimal(T number, std::string_view pattern) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
  if (!pattern.empty()) return ByPattern(number, pattern);
  return fmt::format("{}", number == 0 ? T(0) : number);  // never "-0"
}

template <class T>
std::optional<T> ParseAs(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace

std::string NumberText(double number, std::string_view pattern) { return Decimal(number, pattern); }
std::string NumberText(float number, std::string_view pattern) {
  // Converts the shortest text instead of the float itself: as a double, 0.1f would be 0.10000000149.
  return pattern.empty() ? Decimal(number, pattern) : Decimal(std::stod(fmt::format("{}", number)), pattern);
}
std::string NumberText(int64_t number, std::string_view pattern) {
  return pattern.empty() ? std::to_string(number) : ByPattern(number, pattern);
}

std::optional<double> ParseNumber(std::string_view text) { return ParseAs<double>(text); }
std::optional<int64_t> ParseInteger(std::string_view text) { return ParseAs<int64_t>(text); }

std::string FormatValue::Text(std::string_view pattern) const {
  return std::visit(
      [&](const auto& held) -> std::string {
        using T = std::decay_t<decltype(held)>;
        if constexpr (std::is_same_v<T, std::string>)
          return held;
        else if constexpr (std::is_same_v<T, DateTime>)
          return pattern.empty() ? held.Text() : held.Text(pattern);
        else if constexpr (std::is_same_v<T, TimeSpan>)
          return held.Text(pattern.empty() ? "hh:mm:ss" : pattern);
        else
          return NumberText(held, pattern);
      },
      value);
}

std::string FillPlaceholders(std::string_view text, std::span<const FormatValue> values) {
  std::string filled;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
      filled += c;
      ++i;
      continue;
    }
    const size_t end = c == '{' ? text.find('}', i) : std::string_view::npos;
    if (end == std::string_view::npos) {
      filled += c;
      continue;
    }
    std::string_view placeholder = text.substr(i + 1, end - i - 1), pattern;
    if (const size_t colon = placeholder.find(':'); colon != std::string_view::npos) {
      pattern = placeholder.substr(colon + 1);
      placeholder = placeholder.substr(0, colon);
    }
    const size_t comma = std::min(placeholder.find(','), placeholder.size());
    const auto index = ParseInteger(placeholder.substr(0, comma));
    if (!index || *index < 0 || size_t(*index) >= values.size()) {
      filled += c;
      continue;
    }
    std::string value = values[*index].Text(pattern);
    const int64_t width = comma < placeholder.size() ? ParseInteger(placeholder.substr(comma + 1)).value_or(0) : 0;
    const size_t minWidth = size_t(std::min<int64_t>(std::abs(width), 1000));
    if (value.size() < minWidth) value.insert(width < 0 ? value.size() : 0, minWidth - value.size(), ' ');
    filled += value;
    i = end;
  }
  return filled;
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view whiteSpace = " \t\r\n";
  const size_t first = text.find_first_not_of(whiteSpace);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(whiteSpace) - first + 1);
}

std::string LowerCase(std::string text) {
  for (char& c : text) c = char(std::tolower(uint8_t(c)));
  return text;
}
uint32_t Capital(uint32_t letter) {
  constexpr uint32_t divisionSign = 0xF7;  // the sign ÷ is in the middle of the accented letters
  const bool small = (letter >= 'a' && letter <= 'z') || (letter >= 0xE0 && letter <= 0xFE && letter != divisionSign);
  return small ? letter - 0x20 : letter;
}
std::string UpperCase(std::string text) {
  constexpr uint32_t offset = 0x40;  // UTF-8 encodes À to ÿ as C3 and the code point minus this
  for (size_t i = 0; i < text.size(); ++i) {
    const uint8_t byte = uint8_t(text[i]);
    if (byte < 0x80)
      text[i] = char(Capital(byte));
    else if (i > 0 && text[i - 1] == '\xC3')
      text[i] = char(Capital(byte + offset) - offset);
  }
  return text;
}

std::vector<std::string> SplitAt(std::string_view text, char separator) {
  std::vector<std::string> pieces;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    pieces.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return pieces;
}

bool ContainsAny(std::string_view text, std::initializer_list<std::string_view> substrings) {
  return std::any_of(substrings.begin(), substrings.end(),
                     [&](std::string_view substring) { return text.find(substring) != text.npos; });
}

uint32_t NextCode(std::string_view text, size_t& at) {
  const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : uint8_t(0); };
  const uint8_t first = byte(at++);
  // The first byte of several begins with as many ones as there are bytes.
  const int more = std::clamp(std::countl_one(first) - 1, 0, 3);
  uint32_t code = more == 0 ? first : first & (0x3f >> more);
  for (int i = 0; i < more && (byte(at) & 0xc0) == 0x80; ++i) code = code << 6 | (byte(at++) & 0x3f);
  return code;
}

std::string FirstCharacters(std::string_view text, size_t count) {
  size_t end = 0;
  for (; end < text.size(); ++end) {
    const bool insideCharacter = (uint8_t(text[end]) & 0xC0) == 0x80;
    if (insideCharacter) continue;
    if (count == 0) break;
    --count;
  }
  return std::string(text.substr(0, end));
}

}  // namespace engine
