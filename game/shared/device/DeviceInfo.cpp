#include "game/shared/device/DeviceInfo.h"

#include <sys/sysinfo.h>

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/scene/Watchdog.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/device/DeviceInfoSaver.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/StartupTracking.h"  // up: records why a device is excluded

namespace StandardModules::DeviceInfo {

const std::string ANRDetectorConfig::DEFAULT_JSON = RemoteValues().ANRDetectorConfig;

namespace {

constexpr float minTabletDiagonal = 6.5f;  // inches
constexpr float maxTabletAspect = 2;       // long side divided by short side
constexpr double bootTimeTolerance = 5;    // seconds; measurements of the same boot time vary
constexpr const char* clockFormat = "MM/dd/yyyy HH:mm:ss";

// DiagnosticsOptions.cpp of game/tester writes this key, too.
std::string CountKey() { return "ANRCount-" + Device::version; }

// In seconds. Uses the default if the threshold is missing or not above 0, as the watchdog requires.
float StallThreshold() {
  ANRDetectorConfig config;
  Guard("[DeviceInfo] ANRDetectorConfig", [&] { FromText(Remote().ANRDetectorConfig, "ANRDetectorConfig", config); });
  const int milliseconds = config.anrThresholdMs > 0 ? config.anrThresholdMs : ANRDetectorConfig::DEFAULT_THRESHOLD;
  return float(milliseconds) / 1000;
}

void CountStall(float seconds) {
  QvPrefs::SetInt(CountKey(), DeviceInfo::DetectedANRs() + 1, true);
  // StartupTracking.cpp reports this count at the end of each start-up, and sets it to 0.
  QvPrefs::SetInt("ANRLastSession", QvPrefs::GetInt("ANRLastSession") + 1);
  LogWarning("[DeviceInfo] the game stood still for {:.1f} s", seconds);
}

DateTime BootTime() {
  struct sysinfo system{};
  ::sysinfo(&system);
  return DateTime::Now().AddSeconds(-double(system.uptime));
}

void StoreBootTime(const std::filesystem::path& file, const DateTime& bootTime) {
  if (Files::FreeMiB() == 0)
    return FirebaseLog::Error("[ERROR] Save to DeviceInfo cold boot file failed : Not enough disk space");
  Files::Write(file, bootTime.Text(clockFormat));
}

}  // namespace

bool DeviceInfo::IsTablet(int width, int height, float dotsPerInch) {
  const vec2 size(width, height);
  return length(size) / dotsPerInch > minTabletDiagonal &&
         std::max(size.x, size.y) / std::min(size.x, size.y) < maxTabletAspect;
}

DeviceType DeviceInfo::GetDeviceType() {
  const DeviceProfile& device = Device::Profile();
  return IsTablet(int(device.screen.x), int(device.screen.y), device.dotsPerInch) ? DeviceType::Tablet
                                                                                  : DeviceType::Phone;
}

int DeviceInfo::GetSDKVersion() { return Device::Profile().systemVersion; }

void DeviceExclusionInfo::AddNames(const std::string& list) {
  for (const std::string& entry : SplitAt(list, ',')) {
    const std::string name = LowerCase(std::string(Trimmed(entry)));
    if (!name.empty() && !Contains(exclusionList, name)) exclusionList.push_back(name);
  }
}

std::string DeviceInfo::NormalizeName(std::string name) {
  std::erase_if(name, [](char c) { return c == ' ' || c == '-'; });
  return LowerCase(std::move(name));
}

bool DeviceInfo::IsExcluded(const DeviceExclusionInfo& settings, const std::string& deviceName, int deviceMemory,
                            int sdkVersion) {
  const auto excluded = [](const char* reason) {
    StartupTracking::Instance()->SetDeviceExclusionReason(reason);
    return true;
  };
  const std::string name = NormalizeName(deviceName);
  for (const std::string& entry : settings.exclusionList)
    if (deviceName != "n/a" && name.find(NormalizeName(entry)) != std::string::npos) return excluded("DeviceBan");
  if (deviceMemory > 0 && settings.memoryThreshold > 0 && deviceMemory < settings.memoryThreshold)
    return excluded("MemorySize");
  if (sdkVersion > 0 && settings.minimumSdkVersion > 0 && sdkVersion < settings.minimumSdkVersion)
    return excluded("SDKVersion");
  return false;
}

bool DeviceInfo::IsCurrentDeviceExcluded(const DeviceExclusionInfo& settings) {
  IsExcluded(settings, Device::Profile().model, Device::Profile().memoryMiB, GetSDKVersion());
  return false;
}

bool DeviceInfo::IsColdStart() {
  const std::filesystem::path file =
      Files::CacheFolder() / fmt::format("{}_{}_coldBootTime", Device::productName, Device::companyName);
  const DateTime bootTime = BootTime();
  std::error_code error;
  if (std::filesystem::exists(file, error) || error) {  // if it can't be read, this doesn't count as a cold start
    const std::string stored = Files::Read(file).value_or("");
    const auto storedTime = DateTime::Parse(stored, clockFormat);
    if (!storedTime) {
      LogWarning("Failed reading datetime {}", stored);
      return false;
    }
    if (std::abs((bootTime - *storedTime).TotalSeconds()) <= bootTimeTolerance) return false;
  }
  StoreBootTime(file, bootTime);
  return true;
}

int DeviceInfo::DetectedANRs() { return QvPrefs::GetInt(CountKey(), 0, true); }
void DeviceInfo::ResetANRs() { QvPrefs::SetInt(CountKey(), 0, true); }

void DeviceInfo::StartLightweightANRDetector() {
  Watchdog::stalled.Add(&CountStall);
  Watchdog::Start(StallThreshold());
}

void DeviceInfo::UpdateDetectorConfig() {
  Watchdog::Start(StallThreshold());
  SaveFileManager::AddOnDataLoaded(&DeviceInfoSaver::TrySendDeviceInfo);  // needs the remote values, too
}

void DeviceInfo::TriggerANR() { std::this_thread::sleep_for(std::chrono::duration<float>(StallThreshold() + 0.5f)); }

}  // namespace StandardModules::DeviceInfo
