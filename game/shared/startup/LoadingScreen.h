#pragma once
#include "engine/interface/Image.h"
#include "game/shared/core/text/LocalizedText.h"

namespace StandardUI {

// Shows a tip, the version and a status text while the game loads. A subclass can add a progress bar.
class LoadingScreen : public Component {
 public:
  Ref<Text> versionText, loadingText;
  Ref<LocalizedText> tipText;

  void InitUI(const std::vector<std::string>& tips);  // tags of the tips; shows one at random
  virtual void UpdateProgress(float progress, const std::string& textOverride);
  // Called just before the next scene starts. A subclass can keep the screen open until that scene has something to
  // show.
  virtual void ShowComplete() {}
  MEMBERS(LoadingScreen, Component, versionText, loadingText, tipText)
};

}  // namespace StandardUI

// Changes the background of the loading screen each time it is shown, except for the first time.
class LoadingScreenBackgroundSwitcher : public Component {
 public:
  // The number of pictures bg0, bg1 and so on. If you add one, increase this number in
  // templates/ui/loading_screen.json.
  int numBackgroundsInAssetBundle = 0;
  Ref<Image> backgroundOverride;  // covers the built-in picture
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

// A small overlay with a spinner.
class LoadingScreenWithText : public Component {
 public:
  Ref<Transform> imageTransform;
  Ref<Text> textBox;

  void SetActiveLoadingScreen(bool isActive, const std::string& text);
  void OnUpdate() override;
  MEMBERS(LoadingScreenWithText, Component, imageTransform, textBox)
};

// Scales a picture until it covers its parent, without distorting it. What doesn't fit is cut off at the top, never at
// the bottom, and at the sides as far as possible from the subject of the picture.
class CoverArt : public Component {
 public:
  // The picture's size, in any unit, because only its aspect ratio counts
  vec2 shape{1920, 1080};
  float focus = 0.67f;  // position of the subject, a car, as a fraction of the picture's width
  void OnUpdate() override;
  void OnEnable() override { OnUpdate(); }
  MEMBERS(CoverArt, Component, shape, focus)
};
