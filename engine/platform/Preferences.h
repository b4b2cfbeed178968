#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Stores small values on the device, by key: integers, floats and strings. Can be used on any thread. Changes are
// written to disk a second later, when the program ends, or immediately with Flush(). A value of another type counts as
// missing.
class Preferences {
 public:
  static int GetInt(std::string_view key, int fallback = 0);
  static float GetFloat(std::string_view key, float fallback = 0);
  static std::string GetString(std::string_view key, std::string_view fallback = {});
  static void SetInt(std::string_view key, int value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);

  static bool Has(std::string_view key);
  static void Delete(std::string_view key);
  static void DeleteAll();
  static bool Flush();  // returns false if writing failed; the changes are then written later
};

}  // namespace engine
