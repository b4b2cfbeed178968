#include <unistd.h>

#include <iostream>
#include <thread>

#include "engine/base/LogFilter.h"
#include "engine/draw/View.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"
#include "game/cards/online/SocialService.h"
#include "game/shared/online/LiveRaceService.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/ShaderVariantPreloader.h"
#include "game/shared/ui/NativeDialog.h"

namespace {

constexpr const char* help = R"(Rovanta, a driving game and a card game in one.
  --data DIR        stores the player's data in DIR
  --size WxH        sets the window size, such as 1920x1080
  --device NAME     imitates the screen of a phone, small_phone or tablet
  --upright yes     holds that device upright
  --seed N          repeats the same random events every time
  --language NAME   sets the device's language, such as German (scripts and pictures default to English)
  --script FILE     plays a script, the same way each time; fails if one of its steps fails
  --pace real       runs the script in real time instead of as fast as possible
  --picture none    runs without picture or sound
  --shots DIR       saves the script's pictures in DIR
  --show TEMPLATE   shows one template, such as ui/kit
  --shot FILE       saves a picture of it in FILE and quits
  --shaders finish  only prepares the shaders for this computer's graphics driver, which stores them, then quits
  --rooms PORT      only hosts live races, until Ctrl+C; ADDRESS:PORT lets other computers join
  --idle end        stops that server after some minutes without players, like the ones that games start themselves
)";

// Every option is in the help text, and takes a value.
bool IsOption(const std::string& name) { return std::string_view(help).find("  --" + name + " ") != std::string::npos; }

struct Options {
  std::map<std::string, std::string> values;
  std::string operator[](const std::string& name) const {
    if (!IsOption(name)) throw std::logic_error("the help does not list --" + name);  // so nobody could set it
    return LookupOr(values, name, "");
  }
};

Options ReadOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; i += 2) {
    const std::string_view given = arguments[i];
    const std::string name(given.starts_with("--") ? given.substr(2) : "");
    if (!IsOption(name) || i + 1 == count) {
      std::cout << help;
      std::exit(name == "help" ? 0 : 2);
    }
    options.values[name] = arguments[i + 1];
  }
  return options;
}

// Waits until the next frame is due, and returns the time since the last one. More frames would only heat the machine.
float WaitForFrame() {
  constexpr float fixedFrameTime = 1 / 60.f;  // seconds
  if (App::deterministic) {
    Time::AdvanceFakeClock(double(fixedFrameTime));
    detail::WaitForPool(1);  // background jobs finish in the same frame each time
    return fixedFrameTime;
  }
  // No waiting in the first second, when each of the many start-up steps takes a frame.
  constexpr double startupTime = 1;
  static double last = Time::RealNow(), due = last;
  const double now = Time::RealNow();
  // Counted from the last due time, because a sleep may last a little too long.
  due = last > startupTime ? std::max(due + 1.0 / View::targetFrameRate, now) : now;
  if (due > now) std::this_thread::sleep_for(std::chrono::duration<double>(due - now));
  const double previous = std::exchange(last, Time::RealNow());
  return float(last - previous);
}

int Play(const Options& options) {
  if (!options["seed"].empty())
    Random::Seed(std::stoull(options["seed"]));
  else if (!options["script"].empty())
    Random::Seed(1);
  std::optional<PlayScript> script;
  if (!options["script"].empty()) script.emplace(options["script"], options["shots"].empty() ? "." : options["shots"]);
  const std::string shownTemplate = options["show"], shotFile = options["shot"];
  if (!shownTemplate.empty()) App::firstScene = "";
  if (script) LiveRaceService::KeepPrivate();
  App::deterministic = (script && options["pace"] != "real") || !shotFile.empty();
  if (!options["language"].empty() || script || App::deterministic)
    Device::EditProfile().language = options["language"].empty() ? "English" : options["language"];
  if (App::deterministic) Time::UseFakeClock(Time::UtcNow());
  if (!Guard("[Main]", App::Start)) ShowDamaged(fmt::format("scenes/{}.json", App::firstScene));
  if (!shownTemplate.empty()) {
    const SceneObject* shown = Template::Load(shownTemplate);
    if (!shown) return 1;
    Canvas::Show(shown);
  }
  constexpr int loadingFrames = 30;  // frames until a template has loaded and stopped moving
  for (int frame = 1; !App::Quitting(); ++frame) {
    Input::ReadWindow();
    const float frameTime = WaitForFrame();
    if (script && !script->Step(frameTime)) break;
    if (!App::Paused() && Input::Pressed("F11")) Window::ToggleFullScreen();  // keys stay pressed while paused
    const bool wasHeadless = App::headless;
    if (script && !script->NeedsDrawing()) App::headless = true;
    App::Step(frameTime);
    App::headless = wasHeadless;
    if (script) script->AfterFrame();
    if (!shotFile.empty() && frame == loadingFrames) return Files::Write(shotFile, Window::Read().Png()) ? 0 : 1;
    Window::Present();
  }
  return script && script->Failed() ? 1 : 0;
}

constexpr std::chrono::seconds uploadTimeout(3);  // after the window has closed

// Uploads the last save for the player's other devices. Returns at once if there is no connection.
void SendLastSave() {
  using Clock = std::chrono::steady_clock;
  App::headless = true;
  const auto end = Clock::now() + uploadTimeout;
  while (Clock::now() < end) {
    if (SaveFileManager::UploadNow() != StandardModules::SaveSystem::SaveBackend::UploadState::UnderWay) return;
    App::Step(WaitForFrame());
  }
}

int FinishShaders() {
  SetMinLogLevel(LogLevel::Warning);
  ::nice(10);  // the game is running at the same time
  ::setenv("SDL_VIDEODRIVER", "offscreen", 1);
  ::setenv("LP_NUM_THREADS", "1", 1);  // for software renderers
  if (!Window::Open("Rovanta", 64, 64)) return 1;
  App::headless = false;
  App::deterministic = true;  // loads textures before they are drawn
  const bool finished = Guard("[Main]", ShaderVariantPreloader::WarmUpAll);
  Window::Close();
  return finished ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
  const Options options = ReadOptions(count, arguments);
  LiveRaceService::available = true;
  if (!options["rooms"].empty())
    return LiveRaceService::Serve(options["rooms"], SocialService::Rules(), options["idle"] == "end");
  if (!options["shaders"].empty()) return FinishShaders();
  if (!options["data"].empty()) Files::UseDataFolder(options["data"]);
  // Two games would overwrite each other's saves. A game that was just closed may still be uploading its last save, so
  // this waits for it.
  std::optional<FileLock> dataLock;
  Guard("[Main]", [&] {
    constexpr std::chrono::milliseconds retryDelay(50), lockTimeout = uploadTimeout + std::chrono::milliseconds(900);
    dataLock.emplace(Files::DataFolder(), FileLock::Wait::No);
    for (std::chrono::milliseconds waited(0); !dataLock->Held() && waited < lockTimeout; waited += retryDelay) {
      std::this_thread::sleep_for(retryDelay);
      dataLock.emplace(Files::DataFolder(), FileLock::Wait::No);
    }
  });
  if (dataLock && !dataLock->Held()) {
    Window::ShowStartError(
        "Rovanta is already running. To start a second game, give it its own data folder: --data DIR");
    return 1;
  }
  Files::FinishWriting();
  const bool visible = options["picture"] != "none";
  if (!visible) ::setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto orientation = options["upright"] == "yes" ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
  if (!options["device"].empty() && !Screen::ShowDevice(options["device"], orientation)) {
    std::cerr << "Unknown device. Choose phone, small_phone or tablet.\n";
    return 2;
  }
  int width = Window::defaultSize.x, height = Window::defaultSize.y;
  std::sscanf(options["size"].c_str(), "%dx%d", &width, &height);  // keeps the default without --size
  if (!Window::Open("Rovanta", width, height)) {
    Window::ShowStartError("Rovanta needs a display and a graphics driver with OpenGL 3.3.");
    std::cerr << "To take a picture without a display:\n"
                 "  SDL_VIDEODRIVER=offscreen ./play --script tests/play/first_race.play --shots pictures\n";
    return 1;
  }
  App::headless = !visible;
  if (visible) Sound::Open();
  int result = 1;
  Guard("[Main]", [&] { result = Play(options); });
  App::Shutdown();
  Sound::Close();
  Window::Close();
  Guard("[Main]", SendLastSave);
  return result;
}
