#pragma once
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Members.h"

namespace engine {

enum class Platform { Android, IOS, Linux };
enum class Connectivity { None, Wifi, Data, Other };
enum class BatteryStatus { Unknown, Charging, Discharging, NotCharging, Full };

// What the game is told that it runs on. Profiles are content (content/devices/NAME.json); what they leave out is read
// from the real machine. The usual one reports an Android phone, so that every rule of the game runs.
struct DeviceProfile {
  std::string name;
  Platform platform = Platform::Android;
  std::string model, systemText, installer;
  int systemVersion = 34;            // the API level on Android
  std::string language = "English";  // of the system, its English name
  int memoryMiB = 0, processorCount = 0, processorMhz = 0;
  std::string processorName, graphicsName, graphicsInterface;
  int graphicsMemoryMiB = 0;
  vec2 screen = {1280, 720};               // pixels; here and for safeArea the device lies on its left side
  vec4 safeArea = {0, 0, 1, 1};            // left, bottom, right, top as shares of the screen
  float dotsPerInch = 0, refreshRate = 0;  // 0: unknown
  float batteryLevel = -1;                 // 0 to 1; -1: unknown
  BatteryStatus batteryStatus = BatteryStatus::Unknown;
  Connectivity connectivity = Connectivity::Wifi;
  bool hasTilt = false, autoRotation = true;
  float fontScale = 1;  // of the system's letters
  int fontWeight = 0;   // added to them; more than 500 is bold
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
  static DeviceProfile& Change();          // for tests and scripts; call Changed() afterwards
  static void Changed();                   // tells the listeners
  static bool Use(std::string_view name);  // another profile
  static Event<> changed;

  static bool Reachable() { return Profile().connectivity != Connectivity::None; }
  static std::string Id();  // made on the first start, kept in the data folder

  static inline std::string productName = "Rovanta", companyName = "Rovanta";
  static inline std::string applicationId = "com.rovanta.game";
  // A decimal number: 1.10 would count as older than 1.9. cmake/package.cmake reads it from this line.
  static inline std::string version = "1.0";
};

// Measured now, from any thread; -1 when unknown.
struct SystemReadings {
  int freeMemoryMiB = -1, usedMemoryMiB = -1;  // free in the machine; used by this program
  float temperature = -1;                      // degrees Celsius
  static SystemReadings Now();
};

}  // namespace engine
