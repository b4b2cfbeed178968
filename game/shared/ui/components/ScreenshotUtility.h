#pragma once
#include <filesystem>

#include "game/Game.h"

// Not used so far.

// Saves a screenshot.
class ScreenshotUtility : public Component {
 public:
  enum class ImageType { PNG, JPG };
  Event<bool> imageSaved;      // false if it failed
  std::string screenshotPath;  // folder; empty: the player's data folder
  std::string lastScreenshotPath;
  ImageType imageType = ImageType::JPG;

  void TakeScreenshot() { Run(Take()); }  // of this frame, after it has been drawn
  std::string ScreenShotName(int width, int height);
  MEMBERS(ScreenshotUtility, Component, screenshotPath, imageType, TakeScreenshot)

 private:
  Routine Take();
};
