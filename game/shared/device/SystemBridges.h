#pragma once
#include "game/Game.h"

// Helpers that read settings of the operating system, and UI components that depend on them. Not used so far.

enum class SystemFontSize { Small, Medium, Large, ExtraLarge };
struct SystemFontChecker {
  static bool IsSystemFontBold();
  static SystemFontSize GetSystemFontSize();
};

// Reports whether the system has a light or a dark theme: at the start, and whenever the player returns to the game.
class ThemeDetector : public Component {
 public:
  enum class SystemTheme { LIGHT, DARK };
  static inline Event<SystemTheme> OnThemeChange;  // raised at every check, even if nothing has changed

  static SystemTheme GetTheme();
  void CheckTheme();

  void OnStart() override;
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override;
  MEMBERS(ThemeDetector, Component)
};

// The preferences of another platform, always empty here.
struct NSUserDefaultsBridge {
  static void SetString(const std::string& key, const std::string& value);
  static std::string GetString(const std::string& key);
};

struct AndroidDeviceInfo {
  static bool IsSamsung();
};

// When the back key is pressed, asks whether to quit the game.
class AndroidQuitScreen : public Component {
 public:
  Ref<SceneObject> androidQuitScreenUI, background;

  void QuitAndroidGame();
  void OnCreate() override;
  MEMBERS(AndroidQuitScreen, Component, androidQuitScreenUI, background, QuitAndroidGame)

 private:
  void ShowQuestion();
};

// Shows its object only on certain platforms. On this one, only `showAndroid` counts.
class ShowOnlyTargetPlatform : public Component {
 public:
  bool showIOS = true, showAndroid = true, showStandalone = true, showWebGL = true;
  void OnStart() override { object->SetActive(showAndroid); }
  MEMBERS(ShowOnlyTargetPlatform, Component, showIOS, showAndroid, showStandalone, showWebGL)
};
