#include "engine/draw/inside/NewPlace.h"

#include "engine/draw/OutOfSight.h"
#include "engine/draw/View.h"
#include "engine/draw/inside/Arrivals.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

bool sceneIsNew = false;
const AtStartup watchScenes(Wave::Earliest, [] { Scene::loaded.Add([] { sceneIsNew = true; }); });

std::shared_ptr<Texture> Surroundings(const std::string& path) {
  constexpr size_t most = 4;
  static std::deque<std::shared_ptr<Texture>> known;
  const auto found = std::ranges::find(known, path, &Texture::path);
  if (found != known.end()) return *found;
  if (known.size() == most) known.pop_front();
  known.push_back(Texture::Load(path));
  if (path.starts_with("sky_")) known.back()->mipmaps = false;  // seen larger than it is
  return known.back();
}

// Sends what the camera sees there to the graphics side, up to that real time.
bool HasColours(DrawList& list, const Camera& camera, double until) {
  static std::set<std::tuple<const Material*, bool, std::string>> drawn;  // so far: material, whether it moves, where
  const std::string where = View::PlaceDefine();
  const vec2 size = Window::Size();
  list.Collect(camera.Look(size.x / size.y), camera.layers);
  bool all = true;
  const auto send = [&](const std::shared_ptr<Texture>& texture) {
    if (texture && !HasArrived(*texture, until)) all = false;
  };
  send(MirroredPicture());
  send(SkyPicture());
  for (const DrawItem& item : list.items) {
    send(item.material->texture);
    send(item.material->detail);
    if (Time::RealNow() > until) return false;
    if (drawn.emplace(item.material, item.renderer != nullptr, where).second)
      DrawOutOfSight(*item.material, item.renderer);
    item.mesh->Bind();
  }
  return all;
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
  constexpr double least = 0.005, whole = 0.025;  // seconds; `whole` counts from the beginning of the frame
  constexpr double growth = 0.005, patience = 3;  // seconds; `growth` for each second of waiting
  const double now = Time::RealNow(), waited = openingSince ? now - *openingSince : 0;
  if (App::steady || waited > patience) return INFINITY;
  return std::max(Time::began + whole, now + least) + growth * waited;
}

bool NewPlace::IsThere(DrawList& list, const Camera& camera, bool lit, double until) {
  constexpr float elsewhere = 500;  // metres
  const vec3 eye = camera.transform->WorldPosition();
  const bool newScene = std::exchange(sceneIsNew, false), newPlace = place != View::environment.name;
  nothingToShow |= newPlace || glm::distance(eye, shownFrom) > elsewhere;
  place = View::environment.name;
  if (!openingSince && (newScene || newPlace || !lit)) openingSince = Time::RealNow();
  if (openingSince && !App::steady && !(lit && HasColours(list, camera, until))) return false;
  openingSince.reset();
  nothingToShow = false;
  shownFrom = eye;
  return true;
}

}  // namespace engine
