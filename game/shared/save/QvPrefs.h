#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// Small settings, flags and counters by key. They are in the save file "PrefData", which follows the player to other
// devices. Some are stored on this device instead: those that DeviceKeys.h lists, and those used with
// `forceDevicePrefs`. Reading a missing key from the save file stores the default there. So HasKey() returns true
// afterwards, and a different default has no effect.
class QvPrefs {
 public:
  static int GetInt(const std::string& key, int defaultValue = 0, bool forceDevicePrefs = false);
  static void SetInt(const std::string& key, int value, bool forceDevicePrefs = false);
  static float GetFloat(const std::string& key, float defaultValue = 0, bool forceDevicePrefs = false);
  static void SetFloat(const std::string& key, float value, bool forceDevicePrefs = false);
  static std::string GetString(const std::string& key, const std::string& defaultValue = {},
                               bool forceDevicePrefs = false);
  static void SetString(const std::string& key, const std::string& value, bool forceDevicePrefs = false);
  static bool GetBool(const std::string& key, bool defaultValue = false, bool forceDevicePrefs = false);
  static void SetBool(const std::string& key, bool value, bool forceDevicePrefs = false);
  static std::vector<int> GetIntArr(const std::string& key, int defaultLen = 0, int defaultVal = 0,
                                    bool forceDevicePrefs = false);
  static void SetIntArr(const std::string& key, const std::vector<int>& value, bool forceDevicePrefs = false);
  // Unlike the others, also stores the default if a key on the device is missing.
  static DateTime GetDate(const std::string& key, DateTime defaultValue);
  static void SetDate(const std::string& key, DateTime value);
  static int Increment(const std::string& key, int amount, int minValue, int maxValue, int defaultValue = 0);
  static float Increment(const std::string& key, float amount, float minValue, float maxValue, float defaultValue = 0);

  static bool HasKey(const std::string& key, bool forceDevicePrefs = false);
  static void DeleteKey(const std::string& key, bool forceDevicePrefs = false);
  static void DeleteAll();

  static std::string IntArrToStr(const std::vector<int>& array);
  static std::vector<int> IntArrFromStr(std::string_view text);  // anything that is not a number counts as 0
};
