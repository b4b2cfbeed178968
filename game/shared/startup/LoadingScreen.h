#pragma once
#include "engine/interface/Image.h"
#include "game/shared/core/text/LocalizedText.h"

namespace StandardUI {

// What the player sees while the game loads: a tip, the version, and how far it has come.
class LoadingScreen : public Component {
 public:
  Ref<Text> versionText, loadingText;
  Ref<LocalizedText> tipText;

  void InitUI(const std::vector<std::string>& tips);  // tags, of which one is shown
  virtual void UpdateProgress(float progress, const std::string& textOverride);
  virtual void ShowComplete() {}  // the next scene begins: this picture stays until there is something to see
  MEMBERS(LoadingScreen, Component, versionText, loadingText, tipText)
};

}  // namespace StandardUI

// Changes the picture behind the loading screen each time that it is shown, except for the first time.
class LoadingScreenBackgroundSwitcher : public Component {
 public:
  // Pictures bg0, bg1 and so on: a new one is shown once templates/ui/loading_screen.json has a higher number.
  int numBackgroundsInAssetBundle = 0;
  Ref<Image> backgroundOverride;
  bool ignoreFirstBackgroundSwitch = true;

  void OnAssetBundlesLoaded();
  void OnStart() override;
  void OnEnable() override;
  MEMBERS(LoadingScreenBackgroundSwitcher, Component, numBackgroundsInAssetBundle, backgroundOverride,
          ignoreFirstBackgroundSwitch)

 private:
  void SwitchBackground();
  std::vector<std::shared_ptr<Texture>> availableBackgrounds;
  bool isInitialized = false, hasSwitched = false;
  int currentBackgroundIndex = -1;
};

// A small overlay that turns while the player waits.
class LoadingScreenWithText : public Component {
 public:
  Ref<Transform> imageTransform;
  Ref<Text> textBox;

  void SetActiveLoadingScreen(bool isActive, const std::string& text);
  void OnUpdate() override;
  MEMBERS(LoadingScreenWithText, Component, imageTransform, textBox)
};

// Covers its parent with a picture of a set shape. What does not fit is cut off at the top, never at the foot, and at
// the sides as far as possible from what the picture shows.
class CoverArt : public Component {
 public:
  vec2 shape{1920, 1080};
  float focus = 0.67f;  // across the picture: its car
  void OnUpdate() override;
  void OnEnable() override { OnUpdate(); }
  MEMBERS(CoverArt, Component, shape, focus)
};
