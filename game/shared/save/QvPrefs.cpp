#include "game/shared/save/QvPrefs.h"

#include "engine/base/Format.h"
#include "engine/platform/Preferences.h"
#include "game/shared/save/DeviceKeys.h"
#include "game/shared/save/SaveFileManager.h"

namespace {

constexpr const char* dateFormat = "MM/dd/yyyy HH:mm:ss";  // DateTime::Parse recognises it without a pattern

SaveFile& PrefFile() { return SaveFileManager::GetSaveFile("PrefData"); }
bool SavesReady() { return SaveFileManager::LoadedStatus() == LoadStatus::Loaded; }

// The keys that are stored on the device. OnDevice() adds those that are used before the save files are loaded, and
// they stay in this list until the program ends.
std::set<std::string>& KeysOnDevice() {
  static std::set<std::string> keys = [] {
    std::set<std::string> all(std::begin(deviceKeys), std::end(deviceKeys));
    all.insert(std::begin(cardPlayerKeys), std::end(cardPlayerKeys));
    return all;
  }();
  return keys;
}

bool OnDevice(const std::string& key, bool forced) {
  if (forced || KeysOnDevice().count(key)) return true;
  if (SavesReady()) return false;
  KeysOnDevice().insert(key);
  LogWarning("Flagging key for early access: {}", key);
  return true;
}

template <class T>
struct DeviceStore;
template <>
struct DeviceStore<int> {
  static int Get(const std::string& key, int fallback) { return Preferences::GetInt(key, fallback); }
  static void Set(const std::string& key, int value) { Preferences::SetInt(key, value); }
};
template <>
struct DeviceStore<float> {
  static float Get(const std::string& key, float fallback) { return Preferences::GetFloat(key, fallback); }
  static void Set(const std::string& key, float value) { Preferences::SetFloat(key, value); }
};
template <>
struct DeviceStore<std::string> {
  static std::string Get(const std::string& key, const std::string& fallback) {
    return Preferences::GetString(key, fallback);
  }
  static void Set(const std::string& key, const std::string& value) { Preferences::SetString(key, value); }
};
template <>
struct DeviceStore<bool> {
  static bool Get(const std::string& key, bool fallback) { return Preferences::GetInt(key, fallback) == 1; }
  static void Set(const std::string& key, bool value) { Preferences::SetInt(key, value); }
};
template <>
struct DeviceStore<std::vector<int>> {
  static std::vector<int> Get(const std::string& key, const std::vector<int>& fallback) {
    const std::string text = Preferences::GetString(key);
    return text.empty() ? fallback : QvPrefs::IntArrFromStr(text);
  }
  static void Set(const std::string& key, const std::vector<int>& value) {
    Preferences::SetString(key, QvPrefs::IntArrToStr(value));
  }
};

// Reads a value. If only the device has it, moves it to the save file; if it is missing, stores the default.
template <class T>
T Get(const std::string& key, const T& fallback, bool forced) {
  if (OnDevice(key, forced)) return DeviceStore<T>::Get(key, fallback);
  if (PrefFile().IsSet(key)) return PrefFile().Get(key, fallback);
  const T value = DeviceStore<T>::Get(key, fallback);
  const bool hasDeviceCopy = Preferences::Has(key);
  PrefFile().Set(key, value, hasDeviceCopy);  // saves soon, because the device's copy is deleted next
  if (hasDeviceCopy) Preferences::Delete(key);
  return value;
}

template <class T>
void Set(const std::string& key, const T& value, bool forced) {
  if (OnDevice(key, forced))
    DeviceStore<T>::Set(key, value);
  else
    PrefFile().Set(key, value);
}

template <class T>
T Add(const std::string& key, T amount, T minValue, T maxValue, T fallback) {
  const double sum = double(Get(key, fallback, /*forced*/ false)) + double(amount);  // may exceed the range of T
  const T value = T(std::clamp(sum, double(minValue), double(maxValue)));
  Set(key, value, /*forced*/ false);
  return value;
}

}  // namespace

int QvPrefs::GetInt(const std::string& key, int fallback, bool forced) { return Get(key, fallback, forced); }
void QvPrefs::SetInt(const std::string& key, int value, bool forced) { Set(key, value, forced); }
float QvPrefs::GetFloat(const std::string& key, float fallback, bool forced) { return Get(key, fallback, forced); }
void QvPrefs::SetFloat(const std::string& key, float value, bool forced) { Set(key, value, forced); }
std::string QvPrefs::GetString(const std::string& key, const std::string& fallback, bool forced) {
  return Get(key, fallback, forced);
}
void QvPrefs::SetString(const std::string& key, const std::string& value, bool forced) { Set(key, value, forced); }
bool QvPrefs::GetBool(const std::string& key, bool fallback, bool forced) { return Get(key, fallback, forced); }
void QvPrefs::SetBool(const std::string& key, bool value, bool forced) { Set(key, value, forced); }
std::vector<int> QvPrefs::GetIntArr(const std::string& key, int length, int filledWith, bool forced) {
  return Get(key, std::vector<int>(size_t(length), filledWith), forced);
}
void QvPrefs::SetIntArr(const std::string& key, const std::vector<int>& value, bool forced) { Set(key, value, forced); }

DateTime QvPrefs::GetDate(const std::string& key, DateTime fallback) {
  const std::string text = GetString(key);
  if (const auto date = DateTime::Parse(text)) return *date;
  if (text.empty())
    SetDate(key, fallback);
  else
    LogError("Error parsing saved date for key {}: {}", key, text);
  return fallback;
}
void QvPrefs::SetDate(const std::string& key, DateTime value) { SetString(key, value.Text(dateFormat)); }

int QvPrefs::Increment(const std::string& key, int amount, int minValue, int maxValue, int fallback) {
  return Add(key, amount, minValue, maxValue, fallback);
}
float QvPrefs::Increment(const std::string& key, float amount, float minValue, float maxValue, float fallback) {
  return Add(key, amount, minValue, maxValue, fallback);
}

bool QvPrefs::HasKey(const std::string& key, bool forced) {
  if (Preferences::Has(key)) return true;
  if (forced || KeysOnDevice().count(key)) return false;
  if (SavesReady()) return PrefFile().IsSet(key);
  LogWarning("Checking key for early access: {}", key);
  return false;
}

void QvPrefs::DeleteKey(const std::string& key, bool forced) {
  if (!OnDevice(key, forced)) PrefFile().Delete(key);
  Preferences::Delete(key);
}

void QvPrefs::DeleteAll() {
  Preferences::DeleteAll();
  if (!SavesReady()) return;
  PrefFile().Clear();
  PrefFile().MarkDirty();
}

std::string QvPrefs::IntArrToStr(const std::vector<int>& array) { return fmt::format("[{}]", fmt::join(array, ",")); }

std::vector<int> QvPrefs::IntArrFromStr(std::string_view text) {
  std::vector<int> numbers;
  std::string digits(text);
  std::erase_if(digits, [](char c) { return c == '[' || c == ']'; });
  for (const std::string& piece : SplitAt(digits, ',')) numbers.push_back(int(ParseInteger(piece).value_or(0)));
  return numbers;
}
