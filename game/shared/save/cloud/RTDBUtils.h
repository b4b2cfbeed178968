#pragma once
#include "game/Game.h"

namespace StandardModules::SaveSystem::Backends {

// Converts save files to the format of the cloud database (RTDB), and back. The database rejects some characters in
// keys, drops empty objects and lists, treats keys that are whole numbers as list indices, and stores numbers as
// doubles. Markers replace what would be lost; all installations of the game can read them.
class RTDBUtils {
 public:
  // Returns the keys that had to be marked, and the converted text. Without `replaceKeys`, the text stays as it is.
  static std::pair<std::vector<std::string>, std::string> SanitizeJson(const std::string& json, bool replaceKeys);
  static std::string DictionaryToJson(const Json& map);  // reverses SanitizeJson()

  static bool IllegalChar(char c);                          // whether keys can't contain it
  static bool ShouldStringifyValue(std::string_view text);  // whether it is a number that has to be stored as text
};

}  // namespace StandardModules::SaveSystem::Backends
