#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// When the game counts as hanging, which is called a stall or ANR ("application not responding"). These settings come
// from a remote value, whose default in RemoteValues.h takes precedence over the defaults here. Only `anrThresholdMs`
// is used so far.
struct ANRDetectorConfig {
  static constexpr int DEFAULT_COUNT = 2, DEFAULT_THRESHOLD = 3500;
  static constexpr bool DEFAULT_APPCLOSE = true;
  static const std::string DEFAULT_JSON;
  int anrCountUntilAdBlock = DEFAULT_COUNT;
  int anrThresholdMs = DEFAULT_THRESHOLD;  // 0 or less = the default
  bool closeAppBeforeGoogleANR = DEFAULT_APPCLOSE;
};
FIELDS(ANRDetectorConfig, anrCountUntilAdBlock, anrThresholdMs, closeAppBeforeGoogleANR)

enum class DeviceType { Phone, Tablet, Other };

// Describes devices that are too weak for ads.
struct DeviceExclusionInfo {
  int memoryThreshold = -1;                // MiB; 0 or less = no minimum
  int minimumSdkVersion = -1;              // API level; 0 or less = no minimum
  std::vector<std::string> exclusionList;  // models, or parts of their names

  void AddNames(const std::string& list);  // separated by commas; skips duplicates
};
FIELDS(DeviceExclusionInfo, memoryThreshold, minimumSdkVersion, exclusionList)

// Detects what kind of device this is, and counts how often the game has hung on it.
class DeviceInfo {
 public:
  static DeviceType GetDeviceType();
  static bool IsDevicePhone() { return GetDeviceType() == DeviceType::Phone; }
  static bool IsDeviceTablet() { return GetDeviceType() == DeviceType::Tablet; }
  static bool IsTablet(int screenWidth, int screenHeight, float screenDpi);
  static int GetSDKVersion();

  // Both report the reason if the device is excluded. The second one still returns false.
  static bool IsExcluded(const DeviceExclusionInfo& settings, const std::string& deviceName, int deviceMemory,
                         int sdkVersion);
  static bool IsCurrentDeviceExcluded(const DeviceExclusionInfo& settings);
  static std::string NormalizeName(std::string name);

  static bool IsColdStart();  // true for the first call since the device was switched on

  static int DetectedANRs();  // stalls of this version so far
  static void ResetANRs();
  static void StartLightweightANRDetector();
  static void UpdateDetectorConfig();  // call when the remote values have arrived
  static void TriggerANR();            // hangs on purpose, for testing
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfo;
