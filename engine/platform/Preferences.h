#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Small values that belong to the device, by key: whole numbers, decimals and texts. From any thread. Changes reach the
// disk within a second and when the program ends; Flush writes them at once. A value of another type reads as absent.
class Preferences {
 public:
  static int GetInt(std::string_view key, int otherwise = 0);
  static float GetFloat(std::string_view key, float otherwise = 0);
  static std::string GetString(std::string_view key, std::string_view otherwise = {});
  static void SetInt(std::string_view key, int value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);

  static bool Has(std::string_view key);
  static void Delete(std::string_view key);
  static void DeleteAll();
  static bool Flush();  // false when the disk refused; the values stay to be written
};

}  // namespace engine
