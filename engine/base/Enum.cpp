#include "engine/base/Enum.h"

namespace engine::detail {

// The compiler prints a named value as "E::Name" and any other as "(E)5".
EnumNameList ReadEnumNames(std::string_view text, bool fromMinusOne) {
  EnumNameList names{};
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

}  // namespace engine::detail
