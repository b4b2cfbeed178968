#pragma once
#include <algorithm>
#include <array>
#include <cctype>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

// Converts enumerators to their names and back, without a list of them: NameOf(type), Parse<MissionType>("Race"). Works
// for values from −1 to 127.
namespace engine {
namespace detail {

// The compiler's text for this function contains the names of `values`. ReadEnumNames() extracts them.
template <class E, E... values>
constexpr std::string_view EnumText() {
  return __PRETTY_FUNCTION__;
}

constexpr int enumFirst = -1, enumCount = 129;

// Whether E can hold −1, or a 64-bit number that becomes −1 in NameOf(). If not, EnumText() begins at 0.
template <class E, class U = std::underlying_type_t<E>>
constexpr bool hasMinusOne = std::is_signed_v<U> || sizeof(U) == sizeof(long long);

template <class E, int... i>
std::string_view EnumText(std::integer_sequence<int, i...>) {
  return EnumText<E, static_cast<E>(i + (hasMinusOne<E> ? enumFirst : 0))...>();
}

using EnumNameList = std::array<std::string_view, enumCount>;
EnumNameList ReadEnumNames(std::string_view text, bool fromMinusOne);

template <class E>
const EnumNameList& EnumNames() {
  constexpr int count = hasMinusOne<E> ? enumCount : enumCount - 1;
  static const EnumNameList names =
      ReadEnumNames(EnumText<E>(std::make_integer_sequence<int, count>()), hasMinusOne<E>);
  return names;
}

}  // namespace detail

template <class E>
  requires std::is_enum_v<E>
std::string_view NameOf(E value) {  // empty for a value without a name
  const long long i = (long long)value - detail::enumFirst;
  return i < 0 || i >= detail::enumCount ? std::string_view() : detail::EnumNames<E>()[i];
}

template <class E>
std::optional<E> Parse(std::string_view name) {
  if (name.empty()) return {};
  for (int i = 0; i < detail::enumCount; ++i)
    if (detail::EnumNames<E>()[i] == name) return E(i + detail::enumFirst);
  return {};
}

// Finds an enumerator by its name, ignoring case, or by its number. Never finds −1.
template <class E>
std::optional<E> ParseAnyCase(std::string_view word) {
  const auto same = [](char a, char b) { return std::tolower(a) == std::tolower(b); };
  for (int i = 0; i < detail::enumCount + detail::enumFirst; ++i) {
    const std::string_view name = NameOf(E(i));
    if (!name.empty() && (std::ranges::equal(name, word, same) || word == std::to_string(i))) return E(i);
  }
  return {};
}

// The number of values in an enum that begins at 0, given its last value: for tables with a row per value. Doesn't
// compile if another value has been added after the last one.
template <auto last>
constexpr size_t CountUpTo() {
  using E = decltype(last);
  constexpr std::string_view next = detail::EnumText<E, E(int(last) + 1)>();  // "(E)5" if there is no such value
  constexpr char behindType = next[next.rfind(')') + 1];
  static_assert(behindType >= '0' && behindType <= '9', "there is a further value: whoever counts needs it, too");
  return size_t(last) + 1;
}

template <class E>
constexpr bool IsOneOf(E value, std::initializer_list<E> candidates) {
  return std::find(candidates.begin(), candidates.end(), value) != candidates.end();
}

}  // namespace engine
