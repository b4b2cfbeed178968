#pragma once
#include <array>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

// Names of enumerators without a list of them: NameOf(type), Parse<MissionType>("Race"). Values −1 to 127.
namespace engine {
namespace detail {

template <class E, E... values>
constexpr std::string_view EnumText() {
  return __PRETTY_FUNCTION__;
}

constexpr int enumFirst = -1, enumCount = 129;

template <class E, int... i>
constexpr std::string_view EnumText(std::integer_sequence<int, i...>) {
  using U = std::underlying_type_t<E>;
  constexpr int first = std::is_signed_v<U> || sizeof(U) > 4 ? enumFirst : 0;
  return EnumText<E, static_cast<E>(i + first)...>();
}

// The compiler prints a named value as "E::Name" and any other as "(E)5".
template <class E>
constexpr std::array<std::string_view, enumCount> EnumNames() {
  constexpr bool fromMinusOne = std::is_signed_v<std::underlying_type_t<E>> || sizeof(std::underlying_type_t<E>) > 4;
  constexpr std::string_view text =
      EnumText<E>(std::make_integer_sequence<int, fromMinusOne ? enumCount : enumCount - 1>());
  std::array<std::string_view, enumCount> names{};
  size_t at = text.find("values = <") + 10;
  for (size_t i = fromMinusOne ? 0 : 1; i < enumCount; ++i) {
    const size_t end = text.find_first_of(",>", at);
    const std::string_view one = text.substr(at, end - at);
    const std::string_view last = one.substr(one.find_last_of(":)") + 1);
    if (last[0] != '-' && (last[0] < '0' || last[0] > '9')) names[i] = last;
    at = end + 2;
  }
  return names;
}

template <class E>
constexpr std::array<std::string_view, enumCount> enumNames = EnumNames<E>();

}  // namespace detail

template <class E>
  requires std::is_enum_v<E>
std::string_view NameOf(E value) {  // empty for a value without a name
  const long long i = (long long)value - detail::enumFirst;
  return i < 0 || i >= detail::enumCount ? std::string_view() : detail::enumNames<E>[size_t(i)];
}

template <class E>
std::optional<E> Parse(std::string_view name) {
  if (name.empty()) return {};
  for (int i = 0; i < detail::enumCount; ++i)
    if (detail::enumNames<E>[size_t(i)] == name) return E(i + detail::enumFirst);
  return {};
}

}  // namespace engine
