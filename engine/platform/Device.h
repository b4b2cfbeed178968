#pragma once
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Members.h"

namespace engine {

enum class Platform { Android, IOS, Linux };
enum class Connectivity { None, Wifi, Data, Other };
enum class BatteryStatus { Unknown, Charging, Discharging, NotCharging, Full };

// The device that the game believes it is running on. Profiles are content (content/devices/NAME.json). What they leave
// out is read from the real machine, or has a default. The default profile is an Android phone, so that all of the
// game's rules apply.
struct DeviceProfile {
  std::string name;
  Platform platform = Platform::Android;
  std::string model, systemText, installer;
  int systemVersion = 34;            // the API level on Android
  std::string language = "English";  // language of the system, by its English name
  int memoryMiB = 0, processorCount = 0, processorMhz = 0;
  std::string processorName, graphicsName, graphicsInterface;
  int graphicsMemoryMiB = 0;
  vec2 screen = {1280, 720};               // in pixels; this and safeArea are for ScreenOrientation::LandscapeLeft
  vec4 safeArea = {0, 0, 1, 1};            // left, bottom, right and top, as fractions of the screen
  float dotsPerInch = 0, refreshRate = 0;  // 0: unknown
  float batteryLevel = -1;                 // 0 to 1; -1: unknown
  BatteryStatus batteryStatus = BatteryStatus::Unknown;
  Connectivity connectivity = Connectivity::Wifi;
  bool hasTilt = false, autoRotation = true;
  float fontScale = 1;  // system setting for the size of text
  int fontWeight = 0;   // font weight adjustment of the system; above 500 counts as bold
  bool darkTheme = false;
  int thermalWarning = 0;  // 0 none, 1 warm, 2 hot
};
FIELDS(DeviceProfile, name, platform, model, systemText, installer, systemVersion, language, memoryMiB, processorCount,
       processorMhz, processorName, graphicsName, graphicsInterface, graphicsMemoryMiB, screen, safeArea, dotsPerInch,
       refreshRate, batteryLevel, batteryStatus, connectivity, hasTilt, autoRotation, fontScale, fontWeight, darkTheme,
       thermalWarning)

class Device {
 public:
  static const DeviceProfile& Profile();
  static DeviceProfile& EditProfile();     // for tests and scripts; call Changed() afterwards
  static void Changed();                   // notifies the listeners
  static bool Use(std::string_view name);  // switches to another profile; false if it can't be read
  static Event<> changed;

  static bool IsOnline() { return Profile().connectivity != Connectivity::None; }
  static std::string Id();  // created on the first start, stored in the data folder

  static inline std::string productName = "Rovanta", companyName = "Rovanta";
  static inline std::string applicationId = "com.rovanta.game";
  // Compared as a decimal number, so 1.10 would be older than 1.9. cmake/package.cmake reads this line.
  static inline std::string version = "1.0";
};

// Current measurements, available on any thread; −1 = unknown.
struct SystemReadings {
  int freeMemoryMiB = -1;  // of the whole machine
  int usedMemoryMiB = -1;  // by this program
  float temperature = -1;  // degrees Celsius
  static SystemReadings Now();
};

}  // namespace engine
