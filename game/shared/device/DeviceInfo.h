#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// How long the game may stand still before that is counted. Comes with the remote values: RemoteValues.h writes these
// defaults as a text, which counts first. Only `anrThresholdMs` is read so far.
struct ANRDetectorConfig {
  static constexpr int DEFAULT_COUNT = 2, DEFAULT_THRESHOLD = 3500;
  static constexpr bool DEFAULT_APPCLOSE = true;
  static const std::string DEFAULT_JSON;
  int anrCountUntilAdBlock = DEFAULT_COUNT;
  int anrThresholdMs = DEFAULT_THRESHOLD;  // 0 or less: the usual one
  bool closeAppBeforeGoogleANR = DEFAULT_APPCLOSE;
};
FIELDS(ANRDetectorConfig, anrCountUntilAdBlock, anrThresholdMs, closeAppBeforeGoogleANR)

enum class DeviceType { Phone, Tablet, Other };

// Devices that advertisements would be too much for.
struct DeviceExclusionInfo {
  int memoryThreshold = -1, minimumSdkVersion = -1;  // MiB, API level; 0 or less: no such rule
  std::vector<std::string> exclusionList;            // of models

  void AddNames(const std::string& list);  // separated by commas; those it knows already count once
};
FIELDS(DeviceExclusionInfo, memoryThreshold, minimumSdkVersion, exclusionList)

// What kind of device this is, and how often the game has stood still on it.
class DeviceInfo {
 public:
  static DeviceType GetDeviceType();
  static bool IsDevicePhone() { return GetDeviceType() == DeviceType::Phone; }
  static bool IsDeviceTablet() { return GetDeviceType() == DeviceType::Tablet; }
  static bool IsTablet(int screenWidth, int screenHeight, float screenDpi);
  static int GetSDKVersion();

  static bool IsExcluded(const DeviceExclusionInfo& settings, const std::string& deviceName, int deviceMemory,
                         int sdkVersion);
  static bool IsCurrentDeviceExcluded(const DeviceExclusionInfo& settings);  // always false: the reason is only noted
  static std::string NormalizeName(std::string name);

  static bool IsColdStart();  // the first start of the game since the device was switched on

  static int DetectedANRs();  // stalls of this version so far
  static void ResetANRs();
  static void StartLightweightANRDetector();
  static void UpdateDetectorConfig();
  static void TriggerANR();  // stands still on purpose
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfo;
