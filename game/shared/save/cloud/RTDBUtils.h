#pragma once
#include "game/Game.h"

namespace StandardModules::SaveSystem::Backends {

// The form in which save files lie in the cloud database. It refuses some characters in keys, drops empty objects and
// lists, treats whole numbers as places in a list when they are keys, and keeps every number as a double; markers stand
// for all these, and all installations of the game read them.
class RTDBUtils {
 public:
  // The document in cloud form, and the keys that had to be marked. Without `replaceKeys` the text stays as it is.
  static std::pair<std::vector<std::string>, std::string> SanitizeJson(const std::string& json, bool replaceKeys);
  static std::string DictionaryToJson(const Json& map);  // the way back

  static bool IllegalChar(char c);                          // in a key
  static bool ShouldStringifyValue(std::string_view text);  // a number that the database would change
};

}  // namespace StandardModules::SaveSystem::Backends
