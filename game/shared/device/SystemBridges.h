#pragma once
#include "game/Game.h"

// Not used so far.

// Small facts about the system that the game runs on, and parts of the interface that depend on them.

enum class SystemFontSize { Small, Medium, Large, ExtraLarge };
struct SystemFontChecker {
  static bool IsSystemFontBold();
  static SystemFontSize GetSystemFontSize();
};

// Tells whether the system is light or dark: once at the start, and whenever the player comes back to the game.
class ThemeDetector : public Component {
 public:
  enum class SystemTheme { LIGHT, DARK };
  static inline Event<SystemTheme> OnThemeChange;  // each time it looks, also when nothing has changed

  static SystemTheme GetTheme();
  void CheckTheme();

  void OnStart() override;
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override;
  MEMBERS(ThemeDetector, Component)
};

// The store of another system, which is empty on this one.
struct NSUserDefaultsBridge {
  static void SetString(const std::string& key, const std::string& value);
  static std::string GetString(const std::string& key);
};

struct AndroidDeviceInfo {
  static bool IsSamsung();
};

// The back key asks whether the player wants to leave the game.
class AndroidQuitScreen : public Component {
 public:
  Ref<SceneObject> androidQuitScreenUI, background;

  void QuitAndroidGame();
  void OnCreate() override;
  MEMBERS(AndroidQuitScreen, Component, androidQuitScreenUI, background, QuitAndroidGame)

 private:
  void ShowQuestion();
};

// An object that is shown on some systems only. On this one, only `showAndroid` counts.
class ShowOnlyTargetPlatform : public Component {
 public:
  bool showIOS = true, showAndroid = true, showStandalone = true, showWebGL = true;
  void OnStart() override { object->SetActive(showAndroid); }
  MEMBERS(ShowOnlyTargetPlatform, Component, showIOS, showAndroid, showStandalone, showWebGL)
};
