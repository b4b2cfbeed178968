#include "engine/base/Enum.h"

namespace engine::detail {

// The compiler prints a named value as "E::Name" and any other as "(E)5".
EnumNameList ReadEnumNames(std::string_view text, bool fromMinusOne) {
  EnumNameList names{};
  size_t start = text.find("values = <") + 10;
  for (size_t i = fromMinusOne ? 0 : 1; i < enumCount; ++i) {
    const size_t end = text.find_first_of(",>", start);
    const std::string_view value = text.substr(start, end - start);
    const std::string_view name = value.substr(value.find_last_of(":)") + 1);
    if (name[0] != '-' && (name[0] < '0' || name[0] > '9')) names[i] = name;
    start = end + 2;
  }
  return names;
}

}  // namespace engine::detail
