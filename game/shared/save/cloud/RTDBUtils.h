#pragma once
#include "game/Game.h"

namespace StandardModules::SaveSystem::Backends {

// Converts save files to the format of the cloud database, and back. It rejects some characters in keys, drops empty
// objects and lists, treats whole numbers in keys as list indices, and stores numbers as doubles. Markers replace what
// would be lost; all installations of the game can read them.
class RTDBUtils {
 public:
  // Returns the keys that had to be marked, and the converted text. Without `replaceKeys`, the text stays as it is.
  static std::pair<std::vector<std::string>, std::string> SanitizeJson(const std::string& json, bool replaceKeys);
  static std::string DictionaryToJson(const Json& map);  // converts it back

  static bool IllegalChar(char c);                          // in keys
  static bool ShouldStringifyValue(std::string_view text);  // a number that the database would change
};

}  // namespace StandardModules::SaveSystem::Backends
