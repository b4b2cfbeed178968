#pragma once
#include <filesystem>

#include "game/Game.h"

// Saves screenshots as PNG or JPG files, named after their size and the time. Not used so far.
class ScreenshotUtility : public Component {
 public:
  enum class ImageType { PNG, JPG };
  Event<bool> imageSaved;      // false if it failed
  std::string screenshotPath;  // the folder to save to; if it is empty, the player's data folder
  std::string lastScreenshotPath;
  ImageType imageType = ImageType::JPG;

  void TakeScreenshot() { Run(Take()); }              // captures the current frame once it has been drawn
  std::string ScreenShotName(int width, int height);  // also stored as lastScreenshotPath
  MEMBERS(ScreenshotUtility, Component, screenshotPath, imageType, TakeScreenshot)

 private:
  Routine Take();
};
