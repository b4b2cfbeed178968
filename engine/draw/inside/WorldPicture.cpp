// Draws the world for the main camera: what is solid by material, then the sky, then what is blended.
#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/OutOfSight.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/draw/inside/Arrivals.h"
#include "engine/draw/inside/FrameBlock.h"
#include "engine/draw/inside/Post.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/Skyline.h"
#include "engine/draw/inside/SunLight.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Item {
  const Material* material;
  const Mesh* mesh;
  const MeshRenderer* renderer;  // none: stands still, drawn without a transform
  uint32_t first, count;
  float distance;
  bool near;  // inside the fine sun map
};

enum class Drawn { Solid, Blended, Mirrors };
Drawn KindOf(Blend blend) {
  return blend == Blend::None ? Drawn::Solid : blend == Blend::Mirror ? Drawn::Mirrors : Drawn::Blended;
}

class WorldPicture {
 public:
  void Draw();
  void DrawOutOfSight(const Material& material, bool moves);

 private:
  void Collect(const Sight& sight, uint32_t layers, int coarser = 0);
  void Add(const MeshRenderer& r, const MeshLevel& level, const Sight& sight, float distance);
  void Add(const Item& item);
  void DrawItems(Drawn which);
  double OpeningUntil(double start) const;
  bool IsThere(const Camera& camera, bool lit, double until);
  bool HasColours(const Camera& camera, double until);
  void DrawWorld(const Camera& camera, const Target& into);
  void DrawPicture(const Camera& camera);
  void DrawMirror(const Sight& sight, const Camera& camera, ivec2 size);
  void DrawSky(const Sight& sight);
  void DrawShadowsAndSprites(vec3 eye);
  void DrawLights(const Sight& sight);
  void DrawOver(const Camera& camera, float aspect);
  void Finish();
  void Prepare(const Material& m, bool near, bool instanced);

  SunLight sun;
  Skyline skyline;
  std::vector<const MeshRenderer*> seen;  // while items are collected
  std::vector<Item> items;
  std::vector<DrawInstance> instances;
  const Material* preparedMaterial = nullptr;
  bool preparedNear = false, preparedInstanced = false;
  Target world, aside, unseen;
  Post post;
  std::string place;                                    // whose light was asked for last
  bool elsewhere = true;                                // the last picture shows another place
  std::optional<double> openingSince;                   // real time
  std::set<std::pair<const Material*, bool>> prepared;  // drawn before, by those that stand still or move
};

bool sceneIsNew = false;
const AtStartup watchScenes(Wave::Earliest, [] { Scene::loaded.Add([] { sceneIsNew = true; }); });

// Small triangles cost a software renderer most.
float Detail() { return View::detailDistance * (Window::SoftwareRenderer() ? 0.8f : 1.f); }

// Neighbours of one mesh go out as one call.
void WorldPicture::Add(const Item& item) {
  Item* last = items.empty() || item.renderer ? nullptr : &items.back();
  if (last && last->mesh == item.mesh && last->material == item.material && last->near == item.near &&
      last->first + last->count == item.first)
    last->count += item.count;
  else
    items.push_back(item);
}

void WorldPicture::Add(const MeshRenderer& r, const MeshLevel& level, const Sight& sight, float distance) {
  const Mesh& mesh = *level.mesh;
  const auto& parts = mesh.Parts();
  const bool still = r.Still() && !r.HasValues();
  for (size_t i = 0; i < parts.size(); ++i) {
    const MeshPart& part = parts[i];
    if (!part.count || part.material == "lamp") continue;
    const Material* material = r.MaterialOf(level, i);
    float away = distance;
    if (still && parts.size() > 1) {
      if (!sight.Sees(part.bounds) || skyline.Hides(part.bounds)) continue;
      away = glm::distance(sight.eye, glm::clamp(sight.eye, part.bounds.low, part.bounds.high));
    }
    if (away > material->farthest * Detail()) continue;
    const bool whole = still ? sun.Fine().Covers(part.bounds) : distance < 100;
    // Streets are long: what the fine map holds of one is drawn first, then the rest.
    const bool partly = !whole && still && material->ground && sun.Fine().Touches(part.bounds);
    for (const bool near : {true, false})
      if (partly || near == whole) Add({material, &mesh, still ? nullptr : &r, part.first, part.count, away, near});
  }
}

// Meshes tell what is solid in them by parts without triangles, which come last.
void AddHouses(Skyline& skyline, const MeshRenderer& r) {
  if (!r.Still() || !r.levels[0].mesh) return;
  const auto& parts = r.levels[0].mesh->Parts();
  for (auto part = parts.rbegin(); part != parts.rend() && part->material == "hides"; ++part) skyline.Add(part->bounds);
}

void WorldPicture::Collect(const Sight& sight, uint32_t layers, int coarser) {
  items.clear();
  seen.clear();
  skyline.Begin(sight);
  for (const MeshRenderer* r : MeshRenderer::All()) {
    if (!r->SeenBy(sight, layers)) continue;
    seen.push_back(r);
    AddHouses(skyline, *r);
  }
  skyline.Join();
  for (const MeshRenderer* r : seen) {
    if (skyline.Hides(r->WorldBounds())) continue;
    ++View::last.renderers;
    const Bounds& box = r->WorldBounds();
    const float distance = glm::distance(sight.eye, glm::clamp(sight.eye, box.low, box.high));
    for (size_t level = 0; level < r->levels.size(); ++level)
      if (r->Shows(level, distance / Detail(), coarser)) Add(*r, r->levels[level], sight, distance);
  }
  std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
    return std::tuple(a.material->order, a.material, !a.near, a.renderer != nullptr, a.renderer ? a.mesh : nullptr,
                      a.renderer ? a.first : 0,
                      a.distance) < std::tuple(b.material->order, b.material, !b.near, b.renderer != nullptr,
                                               b.renderer ? b.mesh : nullptr, b.renderer ? b.first : 0, b.distance);
  });
}

void Switch(unsigned ability, bool on) { on ? glEnable(ability) : glDisable(ability); }

void SetBlend(Blend blend) {
  Switch(GL_BLEND, blend != Blend::None);
  glDepthMask(blend == Blend::None);
  // The picture's alpha says how much a pixel glows: blended things add only a little to it.
  glBlendColor(0, 0, 0, 0.16f);
  switch (blend) {
    case Blend::None:
      break;
    case Blend::Alpha:
      glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_CONSTANT_ALPHA, GL_ONE);
      break;
    case Blend::Add:
      glBlendFuncSeparate(GL_ONE, GL_ONE, GL_CONSTANT_ALPHA, GL_ONE);
      break;
    case Blend::Multiply:
      glBlendFunc(GL_ZERO, GL_SRC_COLOR);
      break;
    case Blend::Mirror:
      glBlendFunc(GL_ONE, GL_SRC_ALPHA);
      break;
  }
}

void Bind(TextureUnit unit, const std::shared_ptr<Texture>& texture) {
  if (!texture) return;
  glActiveTexture(GL_TEXTURE0 + unsigned(unit));  // first: a new texture binds itself when it is sent
  glBindTexture(GL_TEXTURE_2D, texture->Name());
}

void WorldPicture::Prepare(const Material& m, bool near, bool instanced) {
  if (&m == preparedMaterial && near == preparedNear && instanced == preparedInstanced) return;
  const SunMap& light = near ? sun.Fine() : sun.Coarse();
  const Shader& shader = m.GetShader(instanced);
  shader.Use();
  shader.Set("uShadow", light.ShadowMatrix());
  if (m.ground) shader.Set("uPage", light.Page());
  if (m.shader == "plain") {
    shader.Set("uTint", vec4(m.colour.r, m.colour.g, m.colour.b, m.smoothness));
    shader.Set("uGlow", vec4(m.Glow(), 0, 0, 0));
  }
  light.Bind();
  // Ground is cut where the fine map ends. The rest is drawn over it and must not win where both lie.
  const bool cut = m.ground && near;
  for (unsigned side = 0; side < 4; ++side) Switch(GL_CLIP_DISTANCE0 + side, cut);
  Switch(GL_POLYGON_OFFSET_FILL, cut);
  if (&m != preparedMaterial) {
    Switch(GL_STENCIL_TEST, m.wet && View::environment.lamps);
    Bind(TextureUnit::Main, m.texture);
    Bind(TextureUnit::Detail, m.detail);
    Switch(GL_CULL_FACE, !m.twoSided);
    SetBlend(m.blend);
  }
  preparedMaterial = &m;
  preparedNear = near;
  preparedInstanced = instanced;
}

// The scene upside down, and the mirror over it; what stands in front is drawn afterwards.
void WorldPicture::DrawMirror(const Sight& sight, const Camera& camera, ivec2 size) {
  Collect(sight, camera.layers);
  std::erase_if(items, [](const Item& item) { return item.material->blend != Blend::Mirror; });
  if (items.empty()) return;
  const std::vector<Item> mirrors = items;
  const Bounds& floor = mirrors[0].renderer ? mirrors[0].renderer->WorldBounds() : mirrors[0].mesh->GetBounds();
  const Sight below = sight.Mirrored(floor.high.y);
  float horizon = -1;  // nothing is mirrored above the floor's far edge
  for (int corner = 0; corner < 4; ++corner) {
    const vec4 p = sight.view * vec4(corner & 1 ? floor.low.x : floor.high.x, floor.high.y,
                                     corner & 2 ? floor.low.z : floor.high.z, 1);
    if (p.w > 0) horizon = std::max(horizon, p.y / p.w);
  }
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, size.x, int(float(size.y) * Clamp01(horizon * 0.5f + 0.51f)));
  SendFrame(View::environment, below, camera.transform->Right(), camera.transform->Up());
  Collect(below, camera.layers, 1);
  glFrontFace(GL_CCW);
  DrawItems(Drawn::Solid);
  glFrontFace(GL_CW);
  SendFrame(View::environment, sight, camera.transform->Right(), camera.transform->Up());
  items = mirrors;
  glDisable(GL_DEPTH_TEST);
  DrawItems(Drawn::Mirrors);
  glEnable(GL_DEPTH_TEST);
  SetBlend(Blend::None);
  glDisable(GL_SCISSOR_TEST);
  glClear(GL_DEPTH_BUFFER_BIT);
}

void StopCutting() {
  for (unsigned side = 0; side < 4; ++side) glDisable(GL_CLIP_DISTANCE0 + side);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glDisable(GL_STENCIL_TEST);
}

void WorldPicture::DrawItems(Drawn which) {
  preparedMaterial = nullptr;
  glStencilFunc(GL_ALWAYS, 1, 1);
  glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  glPolygonOffset(0, -8);
  const Mesh* bound = nullptr;
  int order = -1;
  for (size_t i = 0; i < items.size();) {
    const Item& item = items[i];
    if (KindOf(item.material->blend) != which) {
      ++i;
      continue;
    }
    // Orders go in groups of ten: cars, houses, small things, signs, ground. After each of them the other cores of a
    // software renderer begin to draw, while this one prepares the next.
    if (order >= 0 && order / 10 != item.material->order / 10) glFlush();
    order = item.material->order;
    Prepare(*item.material, item.near, item.renderer);
    if (item.mesh != bound) item.mesh->Bind();
    bound = item.mesh;
    const void* const offset = reinterpret_cast<const void*>(size_t(item.first) * sizeof(uint32_t));
    size_t same = i + 1;
    if (item.renderer) {
      instances.clear();
      for (same = i; same < items.size() && items[same].material == item.material && items[same].mesh == item.mesh &&
                     items[same].renderer && items[same].first == item.first && items[same].near == item.near;
           ++same) {
        const MeshRenderer& r = *items[same].renderer;
        instances.push_back(DrawInstance::From(r.transform->World(), r.values0, r.values1));
      }
      SendInstances(instances);
      glDrawElementsInstanced(GL_TRIANGLES, int(item.count), GL_UNSIGNED_INT, offset, int(instances.size()));
    } else
      glDrawElements(GL_TRIANGLES, int(item.count), GL_UNSIGNED_INT, offset);
    ++View::last.calls;
    View::last.triangles += int(item.count / 3 * (same - i));
    i = same;
  }
  StopCutting();
}

// A triangle without a surface, into a picture of the world's kind.
void WorldPicture::DrawOutOfSight(const Material& material, bool moves) {
  static const Mesh nothing(MeshData{{Vertex{}}, {0, 0, 0}, {}});
  unseen.Make(ivec2(16), Target::ColourAndDepth);
  unseen.Begin();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  preparedMaterial = nullptr;
  nothing.Bind();
  if (moves) SendInstances({DrawInstance::From(mat4(1), vec4(1), vec4(0))});
  for (const bool near : {true, false}) {
    Prepare(material, near, moves);
    glDrawElementsInstanced(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr, 1);
  }
  StopCutting();
}

// Those of the last places are kept: they are large, and a player goes back and forth.
std::shared_ptr<Texture> Surroundings(const std::string& path) {
  constexpr size_t most = 4;
  static std::deque<std::shared_ptr<Texture>> known;
  const auto found = std::ranges::find(known, path, &Texture::path);
  if (found != known.end()) return *found;
  if (known.size() == most) known.pop_front();
  known.push_back(Texture::Load(path));
  if (path.starts_with("sky_")) known.back()->mipmaps = false;
  return known.back();
}

void WorldPicture::DrawSky(const Sight& sight) {
  const std::shared_ptr<Texture> sky = Surroundings("sky_" + View::environment.name);
  SetBlend(Blend::None);
  const Shader& shader = Shader::Named("sky");
  shader.Use();
  shader.Set("uFromPicture", glm::inverse(sight.view));
  Bind(TextureUnit::Main, sky);
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_CULL_FACE);
  BindNothing();
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glDepthFunc(GL_LESS);
}

void WorldPicture::DrawShadowsAndSprites(vec3 eye) {
  glDisable(GL_CULL_FACE);
  const auto draw = [&](const char* name, Blend blend, const std::vector<DrawInstance>& sprites) {
    if (sprites.empty()) return;
    const Shader& shader = Shader::Named(name, "INSTANCED" + View::PlaceDefine());
    shader.Use();
    shader.Set("uShadow", sun.Fine().ShadowMatrix());
    sun.Fine().Bind();
    SetBlend(blend);
    DrawSprites(sprites);
    ++View::last.calls;
  };
  std::vector<DrawInstance> shadows, beams, blended, added;
  GroundShadow::Collect(eye, shadows, beams);
  draw("carshadow", Blend::Multiply, shadows);
  draw("beam", Blend::Add, beams);
  ParticleSystem::Collect(blended, added);
  draw("particle", Blend::Alpha, blended);
  draw("particle", Blend::Add, added);
}

void WorldPicture::DrawLights(const Sight& sight) {
  if (!View::environment.lamps) return;
  std::vector<DrawInstance> lights;
  EachLamp(
      [&](const Vertex& lamp) {
        const vec4 p = sight.view * vec4(lamp.position, 1);
        if (lamp.uv.x <= 0 || p.w < 1 || p.w > (lamp.uv.x > 0.95f ? 1500 : 420) || std::abs(p.x) > p.w * 1.05f + 2)
          return;
        lights.push_back({vec4(lamp.position, lamp.uv.x), LampColour(lamp, 1), {}, {}, {}});
      },
      &sight);
  if (lights.empty()) return;
  SetBlend(Blend::Add);
  glStencilFunc(GL_EQUAL, 1, 1);
  for (const bool mirrored : {true, false}) {
    Shader::Named("glow", mirrored ? "INSTANCED STREAK" : "INSTANCED").Use();
    Switch(GL_STENCIL_TEST, mirrored);  // only in what is wet
    DrawSprites(lights);
  }
}

void WorldPicture::DrawOver(const Camera& camera, float aspect) {
  const Sight sight = camera.Look(aspect);
  SendFrame(View::environment, sight, camera.transform->Right(), camera.transform->Up());
  SetBlend(Blend::None);
  glClear(GL_DEPTH_BUFFER_BIT);
  Collect(sight, camera.layers);
  DrawItems(Drawn::Solid);
  DrawItems(Drawn::Blended);
  glDisable(GL_CULL_FACE);
}

// Smoothed, with glow, to the window; the interface is drawn over it afterwards.
void WorldPicture::Finish() {
  const Target& finished =
      post.Apply(world, View::Quality() && View::glowing ? View::environment.glow : 0, Window::SoftwareRenderer());
  const ivec2 whole = Window::Size();
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glViewport(0, 0, whole.x, whole.y);
  glDisable(GL_DEPTH_TEST);
  static const Shader &plain = Shader::Named("picture"), &changed = Shader::Named("picture", "EFFECTS");
  const bool bent = View::lensBend != 0;
  const Shader& shader = bent || View::fade.a > 0 || View::vignette.a > 0 ? changed : plain;
  shader.Use();
  if (&shader == &changed) {
    const auto colour = [](const Colour& c) { return vec4(c.r, c.g, c.b, c.a); };
    shader.Set("uFade", colour(View::fade));
    shader.Set("uVignette", colour(View::vignette));
    shader.Set("uLens", bent ? vec2(View::lensBend, View::lensScale) : vec2(0, 1));
  }
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, finished.Texture());
  const int filter = bent || finished.Size() != whole ? GL_LINEAR : GL_NEAREST;  // which costs half a millisecond less
  for (const GLenum change : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, change, filter);
  BindNothing();
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void WorldPicture::DrawWorld(const Camera& camera, const Target& into) {
  const ivec2 size = into.Size();
  const Sight sight = camera.Look(float(size.x) / float(size.y));
  const bool indoors = !View::environment.room.empty();
  SendFrame(View::environment, sight, camera.transform->Right(), camera.transform->Up());
  into.Begin();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  glDepthMask(true);
  glCullFace(GL_BACK);
  glFrontFace(GL_CW);
  glClearColor(0, 0, 0, 0);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
  // What paint and glass mirror
  Bind(TextureUnit::Sky, Surroundings(indoors ? View::environment.room : "skylight_" + View::environment.name));
  BindNoise();
  if (indoors) DrawMirror(sight, camera, size);
  Collect(sight, camera.layers);
  DrawItems(Drawn::Solid);
  if (!indoors) DrawSky(sight);
  DrawItems(Drawn::Blended);
  DrawShadowsAndSprites(sight.eye);
  DrawLights(sight);
}

// How long a frame may work for a new place, as a real time: longer and longer, and in the end until all is done.
double WorldPicture::OpeningUntil(double start) const {
  constexpr double least = 0.018, growth = 0.005, patience = 3;  // seconds; for each second; seconds
  const double waited = openingSince ? start - *openingSince : 0;
  return App::steady || waited > patience ? INFINITY : start + least + growth * waited;
}

// Whether a new place has light and colours. Until then the last picture stays, or it is dark, and no frame waits.
bool WorldPicture::IsThere(const Camera& camera, bool lit, double until) {
  constexpr double least = 0.005;  // seconds, after the light has taken its time
  const bool newScene = std::exchange(sceneIsNew, false);
  const bool newPlace = place != View::environment.name;
  elsewhere |= newPlace;
  place = View::environment.name;
  if (App::steady) return true;
  if (!openingSince && (newScene || newPlace || !lit)) openingSince = Time::RealNow();
  if (!openingSince) return true;
  const bool coloured = HasColours(camera, std::max(until, Time::RealNow() + least));
  if (!lit || !coloured) return false;
  openingSince.reset();
  return true;
}

bool WorldPicture::HasColours(const Camera& camera, double until) {
  const vec2 size = Window::Size();
  Collect(camera.Look(size.x / size.y), camera.layers);
  bool all = true;
  const auto send = [&](const std::shared_ptr<Texture>& texture) {
    all = (!texture || HasArrived(*texture, until)) && all;
  };
  const bool indoors = !View::environment.room.empty();
  send(Surroundings(indoors ? View::environment.room : "skylight_" + View::environment.name));
  if (!indoors) send(Surroundings("sky_" + View::environment.name));
  for (const Item& item : items) {
    send(item.material->texture);
    send(item.material->detail);
    if (Time::RealNow() > until) return false;
    if (prepared.emplace(item.material, item.renderer != nullptr).second) DrawOutOfSight(*item.material, item.renderer);
    item.mesh->Bind();
  }
  return all;
}

void WorldPicture::DrawPicture(const Camera& camera) {
  const ivec2 size = camera.picture->Size();
  aside.Make(size, Target::ColourAndDepth);
  DrawWorld(camera, aside);
  SetBlend(Blend::None);
  glColorMask(false, false, false, true);  // alpha said how much a pixel glows
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glColorMask(true, true, true, true);
  Bind(TextureUnit::Main, camera.picture);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, size.x, size.y);
  if (camera.picture->mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}

void ClearWindow() {
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glClearColor(0.05f, 0.07f, 0.13f, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

void WorldPicture::Draw() {
  const double start = Time::RealNow();
  View::last = {};
  std::vector<Camera*> cameras = Camera::ByDepth();
  const auto hasPicture = [](const Camera* camera) { return camera->picture != nullptr; };
  const auto main = std::stable_partition(cameras.begin(), cameras.end(), hasPicture);
  const ivec2 whole = Window::Size(),
              size = glm::max(
                  ivec2(vec2(whole) * glm::clamp(std::min(View::renderScale, View::MostRenderScale()), 0.3f, 1.f)),
                  ivec2(1));
  glBindSampler(unsigned(TextureUnit::Shadow), 0);
  const double until = OpeningUntil(start);
  bool lit = true;
  if (!cameras.empty() && View::environment.room.empty() && (View::shadows || !sun.For(View::environment.name)))
    lit = sun.Follow((main == cameras.end() ? cameras[0] : *main)->transform->WorldPosition(), until);
  for (auto camera = cameras.begin(); camera != main; ++camera) DrawPicture(**camera);
  if (main == cameras.end()) return ClearWindow();
  if (IsThere(**main, lit, until)) {
    world.Make(size, Target::ColourAndDepth);
    DrawWorld(**main, world);
    for (auto over = main + 1; over != cameras.end(); ++over) DrawOver(**over, float(size.x) / float(size.y));
    elsewhere = false;
  } else if (elsewhere)
    return ClearWindow();
  SetBlend(Blend::None);
  glBindSampler(unsigned(TextureUnit::Shadow), 0);
  Finish();
  View::last.milliseconds = float((Time::RealNow() - start) * 1000);
}

WorldPicture& TheWorld() {
  static WorldPicture picture;
  return picture;
}

const AtFrame draw(FramePhase::Draw, [] {
  if (!Window::IsOpen()) return;
  try {
    TheWorld().Draw();
  } catch (const Target::Refused& refusal) {
    ClearWindow();
    if (!View::Quality()) throw;
    LogError("[Draw] {}: going on with less quality", refusal.what());
    View::SetQuality(View::Quality() - 1);
  }
});

}  // namespace

void DrawOutOfSight(const Material& material, bool moves) { TheWorld().DrawOutOfSight(material, moves); }

}  // namespace engine
