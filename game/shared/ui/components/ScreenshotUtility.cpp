#include "game/shared/ui/components/ScreenshotUtility.h"

#include "engine/base/DateTime.h"
#include "engine/base/File.h"
#include "engine/platform/Files.h"
#include "engine/platform/Window.h"
#include "game/shared/core/GameClock.h"

REGISTER(ScreenshotUtility)

std::string ScreenshotUtility::ScreenShotName(int width, int height) {
  const std::string folder = screenshotPath.empty() ? Files::DataFolder().string() : screenshotPath;
  const DateTime now = DateTime(GameClock::UtcNowTicks(true), TimeKind::Utc).ToLocal();
  lastScreenshotPath = fmt::format("{}/screen_{}x{}_{}{}", folder, width, height, now.Text("yyyy-MM-dd_HH-mm-ss"),
                                   imageType == ImageType::PNG ? ".png" : ".jpg");
  return lastScreenshotPath;
}

Routine ScreenshotUtility::Take() {
  co_await EndOfFrame();
  bool saved = false;
  try {
    const Picture screen = Window::Read();
    WriteFile(ScreenShotName(screen.width, screen.height),
              imageType == ImageType::PNG ? screen.Png() : screen.Jpg(100));
    saved = true;
  } catch (const std::exception& error) {
    LogError("[ScreenshotUtility] {}", error.what());
  }
  imageSaved(saved);
}
