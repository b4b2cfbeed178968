#pragma once
#include <filesystem>

#include "game/Game.h"

// Not used so far.

// Keeps a picture of the screen.
class ScreenshotUtility : public Component {
 public:
  enum class ImageType { PNG, JPG };
  Event<bool> imageSaved;      // whether it really was
  std::string screenshotPath;  // the folder; empty: that of the player's data
  std::string lastScreenshotPath;
  ImageType imageType = ImageType::JPG;

  void TakeScreenshot() { Run(Take()); }  // of this frame, once it is drawn
  std::string ScreenShotName(int width, int height);
  MEMBERS(ScreenshotUtility, Component, screenshotPath, imageType, TakeScreenshot)

 private:
  Routine Take();
};
