#include "engine/platform/Device.h"

#include <epoxy/gl.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "engine/assets/Content.h"
#include "engine/base/Crypto.h"
#include "engine/platform/Files.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

constexpr std::string_view profileFolder = "devices/", defaultProfile = "phone";

// Finds a value in a system file with lines of the form "name: value".
std::string SystemValue(const char* file, std::string_view name) {
  std::ifstream stream(file);
  for (std::string line; std::getline(stream, line);)
    if (line.starts_with(name)) {
      const size_t value = line.find_first_not_of(" \t:", name.size());
      return value == std::string::npos ? "" : line.substr(value);
    }
  return "";
}
int SystemMiB(const char* file, std::string_view name) {
  const std::string text = SystemValue(file, name);
  return text.empty() ? -1 : std::atoi(text.c_str()) / 1024;  // from KiB
}
std::string FirstLine(const std::filesystem::path& file) {
  std::ifstream stream(file);
  std::string line;
  std::getline(stream, line);
  return line;
}

// The highest clock speed. /proc/cpuinfo only has the present one, which is several times lower while the core is idle.
int ProcessorMhz() {
  const int kilohertz = std::atoi(FirstLine("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq").c_str());
  return kilohertz > 0 ? kilohertz / 1000 : std::atoi(SystemValue("/proc/cpuinfo", "cpu MHz").c_str());
}

void ReadBattery(DeviceProfile& profile) {
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator("/sys/class/power_supply", error)) {
    // The scope "Device" stands for a wireless mouse, a gamepad and the like.
    if (FirstLine(entry.path() / "type") != "Battery" || FirstLine(entry.path() / "scope") == "Device") continue;
    const std::string level = FirstLine(entry.path() / "capacity"), status = FirstLine(entry.path() / "status");
    if (!level.empty()) profile.batteryLevel = float(std::atoi(level.c_str())) / 100;
    profile.batteryStatus =
        Parse<BatteryStatus>(status == "Not charging" ? "NotCharging" : status).value_or(BatteryStatus::Unknown);
  }
}

// The language of the desktop, by its English name: "de_DE.UTF-8" is German.
std::string LanguageOfSystem() {
  // LocalizationSettings.json uses the same names. A language without a row here is never selected automatically.
  constexpr std::pair<std::string_view, const char*> languages[] = {
      {"de", "German"},   {"es", "Spanish"}, {"fr", "French"}, {"hi", "Hindi"},  {"it", "Italian"},
      {"ja", "Japanese"}, {"ko", "Korean"},  {"nl", "Dutch"},  {"pl", "Polish"}, {"pt", "Portuguese"},
      {"ru", "Russian"},  {"tr", "Turkish"}, {"zh", "Chinese"}};
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* locale = std::getenv(variable); locale && *locale) {
      for (const auto& [code, name] : languages)
        if (std::string_view(locale).starts_with(code)) return name;
      break;  // only the first variable that is set counts
    }
  return "English";
}

DeviceProfile ThisMachine() {
  DeviceProfile profile;
  profile.language = LanguageOfSystem();
  utsname system{};
  ::uname(&system);
  profile.model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
  profile.systemText = std::string(system.sysname) + " " + system.release;
  profile.memoryMiB = SystemMiB("/proc/meminfo", "MemTotal");
  profile.processorCount = int(std::thread::hardware_concurrency());
  profile.processorName = SystemValue("/proc/cpuinfo", "model name");
  profile.processorMhz = ProcessorMhz();
  ReadBattery(profile);
  return profile;
}

bool Read(std::string_view name, DeviceProfile& profile) {
  const std::string file = std::string(profileFolder) + std::string(name) + ".json";
  const auto text = Content::Read(file);
  if (!text) return false;
  DeviceProfile loaded = ThisMachine();
  if (!Guard("[Device]", [&] { FromText(*text, file, loaded); })) return false;
  loaded.name = name;
  profile = std::move(loaded);
  return true;
}

DeviceProfile& Current() {
  static DeviceProfile profile = [] {
    DeviceProfile first = ThisMachine();
    Read(defaultProfile, first);
    return first;
  }();
  return profile;
}

// The graphics hardware is only known once there is a window.
const AtFrame askGraphics(FramePhase::Begin, [] {
  DeviceProfile& profile = Current();
  if (!profile.graphicsName.empty() || !Window::IsOpen()) return;
  const auto text = [](GLenum what) { return std::string(reinterpret_cast<const char*>(glGetString(what))); };
  profile.graphicsName = text(GL_RENDERER);
  profile.graphicsInterface = "OpenGL " + text(GL_VERSION);
});

}  // namespace

Event<> Device::changed;

const DeviceProfile& Device::Profile() { return Current(); }
DeviceProfile& Device::EditProfile() { return Current(); }
void Device::Changed() { changed.Raise(); }

bool Device::Use(std::string_view name) {
  if (!Read(name, Current())) return false;
  Changed();
  return true;
}

std::string Device::Id() {
  static const std::string id = [] {
    const std::filesystem::path file = Files::DataFolder() / "device-id";
    const std::string newId = NewGuid();
    if (const auto storedId = Files::Read(file); storedId && storedId->size() == newId.size()) return *storedId;
    Files::Write(file, newId);
    return newId;
  }();
  return id;
}

SystemReadings SystemReadings::Now() {
  SystemReadings now;
  now.freeMemoryMiB = SystemMiB("/proc/meminfo", "MemAvailable");
  now.usedMemoryMiB = SystemMiB("/proc/self/status", "VmRSS");
  if (const std::string heat = FirstLine("/sys/class/thermal/thermal_zone0/temp"); !heat.empty())
    now.temperature = float(std::atoi(heat.c_str())) / 1000;
  return now;
}

}  // namespace engine
