#include "game/shared/device/SystemBridges.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Input.h"

REGISTER(ThemeDetector)
REGISTER(AndroidQuitScreen)
REGISTER(ShowOnlyTargetPlatform)

bool SystemFontChecker::IsSystemFontBold() {
  constexpr int medium = 500;
  return Device::Profile().fontWeight > medium;
}

SystemFontSize SystemFontChecker::GetSystemFontSize() {
  const float scale = Device::Profile().fontScale;
  if (scale < 0.9f) return SystemFontSize::Small;
  if (scale <= 1.15f) return SystemFontSize::Medium;
  return scale <= 1.3f ? SystemFontSize::Large : SystemFontSize::ExtraLarge;
}

ThemeDetector::SystemTheme ThemeDetector::GetTheme() {
  return Device::Profile().darkTheme ? SystemTheme::DARK : SystemTheme::LIGHT;
}

void ThemeDetector::CheckTheme() {
  const SystemTheme theme = GetTheme();
  Log("Current Device theme: {}", NameOf(theme));
  OnThemeChange(theme);
}

void ThemeDetector::OnStart() {
  object->name = "ThemeChangeListener";
  CheckTheme();
}
void ThemeDetector::OnFocus(bool focused) {
  if (focused) CheckTheme();
}
void ThemeDetector::OnPause(bool paused) {
  if (!paused) CheckTheme();
}

void NSUserDefaultsBridge::SetString(const std::string&, const std::string&) {
  LogWarning("NSUserDefaults is only available on iOS.");
}
std::string NSUserDefaultsBridge::GetString(const std::string&) {
  LogWarning("NSUserDefaults is only available on iOS.");
  return "";
}

bool AndroidDeviceInfo::IsSamsung() {
  const std::string& model = Device::Profile().model;
  const bool samsung = ContainsAny(LowerCase(model), {"samsung"});
  Log("{}: {}", samsung ? "Detected Samsung Device" : "Detected Device", model);
  return samsung;
}

void AndroidQuitScreen::OnCreate() { Input::back.Add(this, &AndroidQuitScreen::ShowQuestion); }

void AndroidQuitScreen::ShowQuestion() {
  if (!Active()) return;
  for (const Ref<SceneObject>& part : {androidQuitScreenUI, background})
    if (part) part->SetActive(true);
}

void AndroidQuitScreen::QuitAndroidGame() {
  Log("Quitting the game!");
  App::Quit();
}
