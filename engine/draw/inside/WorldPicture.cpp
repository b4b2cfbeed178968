// Draws the world as the cameras see it, to the window or to textures: opaque meshes by material, then the sky, then
// transparent ones.
#include <epoxy/gl.h>

#include "engine/draw/Quads.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/draw/WarmUpShader.h"
#include "engine/draw/inside/FrameBlock.h"
#include "engine/draw/inside/MeshPainter.h"
#include "engine/draw/inside/NewPlace.h"
#include "engine/draw/inside/Post.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

class WorldPicture {
 public:
  void Draw();
  void WarmUpShader(const Material& material, bool moves);

 private:
  bool UpdateSunlight(const Camera& camera, double until);
  void DrawWorld(const Camera& camera, const Target& into);
  void DrawToTexture(const Camera& camera);
  void DrawMirror(const Frustum& frustum, const Camera& camera, ivec2 size);
  void DrawSky(const Frustum& frustum);
  void DrawInstances(const char* shader, Blend blend, const std::vector<DrawInstance>& sprites);
  void DrawShadowsAndBeams(vec3 eye);
  void DrawParticles();
  void DrawLights(const Frustum& frustum);
  void DrawOver(const Camera& camera, float aspect);
  void Finish();

  SunLight sun;
  DrawList list{sun};
  MeshPainter painter{sun};
  NewPlace newPlace;
  Target world, offscreen;
  Post post;
};

// Draws the reflected scene, and the mirrors over it. Things in front of them are drawn afterwards. Assumes that all
// mirrors of a room are at the same height as the first one.
void WorldPicture::DrawMirror(const Frustum& frustum, const Camera& camera, ivec2 size) {
  list.Collect(frustum, camera.layers);
  std::erase_if(list.items, [](const DrawItem& item) { return item.material->blend != Blend::Mirror; });
  if (list.items.empty()) return;
  const std::vector<DrawItem> mirrors = list.items;
  const Bounds& floor = mirrors[0].renderer ? mirrors[0].renderer->WorldBounds() : mirrors[0].mesh->GetBounds();
  const Frustum reflected = frustum.Mirrored(floor.high.y);
  float horizon = -1;  // there are no reflections above the far edge of the floor
  for (int corner = 0; corner < 4; ++corner) {
    const vec4 p = frustum.view * vec4(corner & 1 ? floor.low.x : floor.high.x, floor.high.y,
                                       corner & 2 ? floor.low.z : floor.high.z, 1);
    if (p.w > 0) horizon = std::max(horizon, p.y / p.w);
  }
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, size.x, int(float(size.y) * Clamp01(horizon * 0.5f + 0.51f)));  // with a margin of 0.01
  SendFrame(View::environment, reflected, camera.transform->Right(), camera.transform->Up());
  list.Collect(reflected, camera.layers, 1);  // with less detail
  glFrontFace(GL_CCW);
  painter.Draw(list.items, MeshPainter::Kind::Solid);
  glFrontFace(GL_CW);
  SendFrame(View::environment, frustum, camera.transform->Right(), camera.transform->Up());
  list.items = mirrors;
  glDisable(GL_DEPTH_TEST);
  painter.Draw(list.items, MeshPainter::Kind::Mirrors);
  glEnable(GL_DEPTH_TEST);
  SetBlend(Blend::None);
  glDisable(GL_SCISSOR_TEST);
  glClear(GL_DEPTH_BUFFER_BIT);
}

void WorldPicture::WarmUpShader(const Material& material, bool moves) {
  Bind(TextureUnit::Sky, MirroredPicture());
  BindNoise();
  painter.WarmUpShader(material, moves);
}

void WorldPicture::DrawSky(const Frustum& frustum) {
  SetBlend(Blend::None);
  const Shader& shader = Shader::Named("sky");
  shader.Use();
  shader.Set("uFromPicture", glm::inverse(frustum.view));
  Bind(TextureUnit::Main, SkyPicture());
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_CULL_FACE);
  BindEmptyVertexArray();
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glDepthFunc(GL_LESS);
}

void WorldPicture::DrawInstances(const char* name, Blend blend, const std::vector<DrawInstance>& sprites) {
  if (sprites.empty()) return;
  glDisable(GL_CULL_FACE);
  const Shader& shader = Shader::Named(name, "INSTANCED" + View::IndoorDefine());
  shader.Use();
  shader.Set("uShadow", sun.Fine().ShadowMatrix());
  shader.Set("uPage", sun.Fine().Page());
  sun.Fine().Bind();
  SetBlend(blend);
  DrawSprites(sprites);
  ++View::last.calls;
}

void WorldPicture::DrawShadowsAndBeams(vec3 eye) {
  std::vector<DrawInstance> shadows, beams;
  GroundShadow::Collect(eye, shadows, beams);
  DrawInstances("carshadow", Blend::Multiply, shadows);
  DrawInstances("beam", Blend::Alpha, beams);
}

void WorldPicture::DrawParticles() {
  std::vector<DrawInstance> blended, added;
  ParticleSystem::Collect(blended, added);
  DrawInstances("particle", Blend::Alpha, blended);
  DrawInstances("particle", Blend::Add, added);
}

void WorldPicture::DrawLights(const Frustum& frustum) {
  if (!View::environment.lamps) return;
  constexpr float large = 0.95f;          // metres; only the lamps on towers, cranes, bridges and signs are larger
  const auto farthest = [](float size) {  // metres
    if (size < 0) return 160.f;           // shop windows: only their reflection on the road is drawn
    return size > large ? 1500.f : smallLampsUntil;
  };
  std::vector<DrawInstance> lights;
  EachLamp(
      [&](const Vertex& lamp) {
        const vec4 p = frustum.view * vec4(lamp.position, 1);
        const float maxDistance = farthest(lamp.uv.x), size = std::abs(lamp.uv.x);
        const bool isBesideThePicture = std::abs(p.x) > p.w * 1.05f + 2 + size;
        if (size == 0 || p.w < 1 || p.w > maxDistance || isBesideThePicture) return;
        if (list.Hides({lamp.position - size, lamp.position + size})) return;
        lights.push_back({vec4(lamp.position, lamp.uv.x), LampColour(lamp, maxDistance), {}, {}, {}});
      },
      &frustum);
  if (lights.empty()) return;
  SetBlend(Blend::Add);
  glStencilFunc(GL_EQUAL, 1, 1);
  for (const bool mirrored : {true, false}) {
    Shader::Named("glow", mirrored ? "INSTANCED STREAK" : "INSTANCED").Use();
    Switch(GL_STENCIL_TEST, mirrored);  // only on wet surfaces
    DrawSprites(lights);
  }
}

// Draws what another camera sees on top of the picture.
void WorldPicture::DrawOver(const Camera& camera, float aspect) {
  const Frustum frustum = camera.GetFrustum(aspect);
  SendFrame(View::environment, frustum, camera.transform->Right(), camera.transform->Up());
  SetBlend(Blend::None);
  glClear(GL_DEPTH_BUFFER_BIT);
  list.Collect(frustum, camera.layers);
  painter.Draw(list.items, MeshPainter::Kind::Solid);
  painter.Draw(list.items, MeshPainter::Kind::Blended);
  glDisable(GL_CULL_FACE);
}

// Draws the picture to the window, with smooth edges and glow. The UI comes afterwards.
void WorldPicture::Finish() {
  const Target& finished =
      post.Apply(world, View::Quality() && View::glowing ? View::environment.glow : 0, Window::SoftwareRenderer());
  const ivec2 windowSize = Window::Size();
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glViewport(0, 0, windowSize.x, windowSize.y);
  glDisable(GL_DEPTH_TEST);
  static const Shader &plain = Shader::Named("picture"), &withEffects = Shader::Named("picture", "EFFECTS");
  const bool distorted = View::lensBend != 0;
  const bool hasEffects = distorted || View::fade.a > 0 || View::vignette.a > 0;
  (hasEffects ? withEffects : plain).Use();
  if (hasEffects) {
    const auto colour = [](const Colour& c) { return vec4(c.r, c.g, c.b, c.a); };
    withEffects.Set("uFade", colour(View::fade));
    withEffects.Set("uVignette", colour(View::vignette));
    withEffects.Set("uLens", distorted ? vec2(View::lensBend, View::lensScale) : vec2(0, 1));
  }
  BindTarget(TextureUnit::Main, finished);
  // GL_NEAREST is half a millisecond faster.
  const int filter = distorted || finished.Size() != windowSize ? GL_LINEAR : GL_NEAREST;
  for (const GLenum parameter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, parameter, filter);
  BindEmptyVertexArray();
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void WorldPicture::DrawWorld(const Camera& camera, const Target& into) {
  const ivec2 size = into.Size();
  const Frustum frustum = camera.GetFrustum(float(size.x) / float(size.y));
  const bool indoors = !View::environment.room.empty();
  SendFrame(View::environment, frustum, camera.transform->Right(), camera.transform->Up());
  into.Begin();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  glDepthMask(true);
  glCullFace(GL_BACK);
  glFrontFace(GL_CW);
  glClearColor(0, 0, 0, 0);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
  Bind(TextureUnit::Sky, MirroredPicture());
  BindNoise();
  if (indoors) DrawMirror(frustum, camera, size);
  list.Collect(frustum, camera.layers);
  painter.Draw(list.items, MeshPainter::Kind::Solid);
  if (!indoors) DrawSky(frustum);
  DrawShadowsAndBeams(frustum.eye);  // first, otherwise headlights would hide the guide line
  painter.Draw(list.items, MeshPainter::Kind::Blended);
  glDisable(GL_CULL_FACE);
  DrawParticles();
  DrawLights(frustum);
}

void WorldPicture::DrawToTexture(const Camera& camera) {
  const ivec2 size = camera.picture->Size();
  offscreen.Make(size, Target::ColourAndDepth);
  DrawWorld(camera, offscreen);
  SetBlend(Blend::None);
  glColorMask(false, false, false, true);  // opaque; so far, alpha was the glow of each pixel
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

// Lights the place around a camera, until that real time. Returns whether it is lit.
bool WorldPicture::UpdateSunlight(const Camera& camera, double until) {
  if (!View::environment.room.empty()) return true;
  const vec3 eye = camera.transform->WorldPosition();
  if (!View::shadows && sun.Lights(View::environment.name, eye)) return true;
  return sun.Follow(eye, until);
}

void WorldPicture::Draw() {
  const double start = Time::RealNow();
  View::last = {};
  // While a scene loads behind an opaque UI, nothing is prepared, since the new place isn't complete yet.
  if (Quads::CoverAll() && Scene::AnyLoading()) {
    View::preparing = true;
    return;
  }
  std::vector<Camera*> cameras = Camera::ByDepth();
  if (cameras.empty()) return ClearWindow();
  const auto hasPicture = [](const Camera* camera) { return camera->picture != nullptr; };
  const auto split = std::stable_partition(cameras.begin(), cameras.end(), hasPicture);
  const std::span toTexture(cameras.begin(), split), toWindow(split, cameras.end());
  const Camera& main = toWindow.empty() ? *cameras[0] : *toWindow[0];

  const double until = newPlace.Until();
  const bool lit = UpdateSunlight(main, until);
  for (const Camera* camera : toTexture) DrawToTexture(*camera);
  if (toWindow.empty()) return ClearWindow();

  const float scale = glm::clamp(std::min(View::renderScale, View::MaxRenderScale()), 0.3f, 1.f);
  const ivec2 size = glm::max(ivec2(vec2(Window::Size()) * scale), ivec2(1));
  const float aspect = float(size.x) / float(size.y);
  const bool isNeeded = !Quads::CoverAll() || View::IsWorldAwaited();
  View::preparing = !isNeeded || !newPlace.Prepare(list, main, lit, until);
  // Behind an opaque UI nothing is drawn, but Collect() counts the renderers in view for View::IsWorldReady(). When
  // that UI disappears, the player may be somewhere else, so the last picture isn't shown again.
  if (Quads::CoverAll()) {
    newPlace.ForgetPicture();
    return list.Collect(main.GetFrustum(aspect), main.layers);
  }
  if (View::preparing && newPlace.NothingToShow()) return ClearWindow();
  if (!View::preparing) {  // otherwise, Finish() shows the last picture again
    world.Make(size, Target::ColourAndDepth);
    DrawWorld(main, world);
    for (const Camera* overlay : toWindow.subspan(1)) DrawOver(*overlay, aspect);
  }
  SetBlend(Blend::None);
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

void WarmUpShader(const Material& material, bool moves) { TheWorld().WarmUpShader(material, moves); }

}  // namespace engine
