#include "engine/draw/inside/NewPlace.h"

#include "engine/draw/View.h"
#include "engine/draw/WarmUpShader.h"
#include "engine/draw/inside/TextureUpload.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

bool sceneIsNew = false;
const AtStartup watchScenes(StartupPhase::Earliest, [] { Scene::loaded.Add([] { sceneIsNew = true; }); });

std::shared_ptr<Texture> Surroundings(const std::string& path) {
  constexpr size_t maxTextures = 4;
  static std::deque<std::shared_ptr<Texture>> recent;
  const auto found = std::ranges::find(recent, path, &Texture::path);
  if (found != recent.end()) return *found;
  if (recent.size() == maxTextures) recent.pop_front();
  recent.push_back(Texture::Load(path));
  if (path.starts_with("sky_")) recent.back()->mipmaps = false;  // always magnified
  return recent.back();
}

// Uploads everything that the camera sees, until that real time. Returns whether it is complete.
bool UploadVisible(DrawList& list, const Camera& camera, double until) {
  // The shaders that are warm already: material, whether it moves, and IndoorDefine().
  static std::set<std::tuple<const Material*, bool, std::string>> warmedUp;
  const std::string indoorDefine = View::IndoorDefine();
  const vec2 size = Window::Size();
  list.Collect(camera.GetFrustum(size.x / size.y), camera.layers);
  bool complete = true;
  const auto upload = [&](const std::shared_ptr<Texture>& texture) {
    if (texture && !ContinueUpload(*texture, until)) complete = false;
  };
  upload(MirroredPicture());
  upload(SkyPicture());
  for (const DrawItem& item : list.items) {
    upload(item.material->texture);
    upload(item.material->detail);
    if (Time::RealNow() > until) return false;
    const bool isCold = warmedUp.emplace(item.material, item.renderer != nullptr, indoorDefine).second;
    if (isCold) WarmUpShader(*item.material, item.renderer);
    item.mesh->Bind();
  }
  return complete;
}

}  // namespace

std::shared_ptr<Texture> SkyPicture() {
  return View::environment.room.empty() ? Surroundings("sky_" + View::environment.name) : nullptr;
}
std::shared_ptr<Texture> MirroredPicture() {
  const Environment& here = View::environment;
  return Surroundings(here.room.empty() ? "skylight_" + here.name : here.room);
}

double NewPlace::Until() const {
  constexpr double minimum = 0.005;     // seconds
  constexpr double frameTime = 0.025;   // seconds from the beginning of the frame
  constexpr double growth = 0.005;      // seconds for each second of waiting
  constexpr double unlimitedAfter = 3;  // seconds of waiting
  const double now = Time::RealNow(), waited = preparingSince ? now - *preparingSince : 0;
  if (App::deterministic || waited > unlimitedAfter) return INFINITY;
  return std::max(Time::frameStart + frameTime, now + minimum) + growth * waited;
}

bool NewPlace::Prepare(DrawList& list, const Camera& camera, bool lit, double until) {
  constexpr float jumpDistance = 500;  // metres
  const vec3 eye = camera.transform->WorldPosition();
  const bool newScene = std::exchange(sceneIsNew, false);
  const bool newEnvironment = environment != View::environment.name;
  environment = View::environment.name;
  nothingToShow |= newEnvironment || glm::distance(eye, shownFrom) > jumpDistance;
  if (!preparingSince && (newScene || newEnvironment || !lit)) preparingSince = Time::RealNow();
  const bool complete = !preparingSince || App::deterministic || (lit && UploadVisible(list, camera, until));
  if (!complete) return false;
  preparingSince.reset();
  nothingToShow = false;
  shownFrom = eye;
  return true;
}

}  // namespace engine
