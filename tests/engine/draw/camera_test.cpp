#include "engine/draw/Camera.h"

#include <gtest/gtest.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Quads.h"
#include "engine/draw/TrailRenderer.h"
#include "engine/draw/View.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

class Watcher : public Component {
 public:
  std::vector<bool> changes;
  void OnSeen(bool seen) override { changes.push_back(seen); }
  MEMBERS(Watcher, Component)
};
REGISTER(Watcher)

// A square of 2 x 2 m that faces a camera at the origin.
std::shared_ptr<Mesh> Square(std::array<uint8_t, 3> colour = {255, 255, 255}) {
  MeshData data;
  for (const vec2 corner : {vec2(-1, -1), vec2(-1, 1), vec2(1, 1), vec2(1, -1)}) {
    Vertex vertex{.position = vec3(corner, 0), .normal = {0, 0, -32767, 0}};
    std::copy(colour.begin(), colour.end(), vertex.colour);
    data.vertices.push_back(vertex);
  }
  data.indices = {0, 1, 2, 0, 2, 3};
  data.parts = {{"solid", 0, 6, data.GetBounds()}};
  return std::make_shared<Mesh>(std::move(data));
}

struct Cameras : testing::Test {
  TestApp app;
  Camera* camera = (new SceneObject("Camera"))->Add<Camera>();

  MeshRenderer* Place(std::shared_ptr<Mesh> mesh, vec3 position) {
    MeshRenderer* renderer = (new SceneObject("Thing"))->Add<MeshRenderer>();
    renderer->SetMesh(std::move(mesh));
    renderer->transform->SetPosition(position);
    return renderer;
  }
};

TEST_F(Cameras, ConvertBetweenPixelsAndPositions) {
  camera->transform->SetPosition({200, 87, 700});
  for (const bool orthographic : {false, true})
    for (const vec3 angles : {vec3(0), vec3(20, 135, 0), vec3(-35, 250, 10)})
      for (const vec2 pixel : {vec2(640, 360), vec2(1, 1), vec2(1200, 40)}) {
        camera->orthographic = orthographic;
        camera->transform->SetRotation(FromEuler(angles));
        const vec3 eye = camera->transform->WorldPosition(), forward = camera->transform->Forward();
        vec3 point = eye + camera->Ray(pixel) * 50.f;
        if (orthographic) {
          const vec2 metres = (pixel - vec2(640, 360)) * (camera->height / 720);
          point += camera->transform->Right() * metres.x + camera->transform->Up() * metres.y;
        }
        const vec3 found = camera->ToScreen(point);
        EXPECT_NEAR(found.x, pixel.x, 0.2f);
        EXPECT_NEAR(found.y, pixel.y, 0.2f);
        EXPECT_NEAR(found.z, glm::dot(point - eye, forward), 0.01f);
        EXPECT_LT(camera->ToScreen(eye - forward * 5.f).z, 0) << "positions behind the camera need a negative depth";
      }
}

TEST_F(Cameras, NotifyObjectsThatEnterOrLeaveTheView) {
  MeshRenderer* thing = Place(Square(), {0, 0, 10});
  Watcher* watcher = thing->object->Add<Watcher>();
  const auto after = [&](const std::function<void()>& change) {
    watcher->changes.clear();
    change();
    app.Step();
    app.Step();
    return watcher->changes;
  };
  const std::vector<bool> nothing, comes{true}, leaves{false};
  EXPECT_EQ(after([] {}), comes);
  EXPECT_EQ(after([&] { thing->transform->SetPosition({5, 0, 10}); }), nothing) << "still in view";
  EXPECT_EQ(after([&] { thing->transform->SetPosition({40, 0, 10}); }), leaves);
  EXPECT_EQ(after([&] { camera->transform->SetRotation(FromEuler({0, 75, 0})); }), comes);
  EXPECT_EQ(after([&] { thing->hidden = true; }), leaves);
  EXPECT_EQ(after([&] {
              watcher->SetEnabled(false);
              thing->hidden = false;
            }),
            comes)
      << "disabled components are notified, too";
  EXPECT_EQ(after([&] { camera->layers = 2; }), leaves) << "the camera doesn't draw this layer";
  EXPECT_EQ(after([&] { thing->object->layer = 1; }), comes);
  EXPECT_EQ(after([&] { thing->object->SetActive(false); }), leaves);
}

TEST_F(Cameras, SelectTheLevelOfDetailByDistance) {
  MeshRenderer* thing = Place(nullptr, vec3(0));
  thing->levels = {{Square(), 0, 10}, {Square(), 10, 40}, {Square(), 0, 25}, {nullptr, 0, 100}};
  const auto shown = [&](float distance, int coarser = 0) {
    std::string levels;
    for (size_t i = 0; i < thing->levels.size(); ++i)
      if (thing->Shows(i, distance, coarser)) levels += std::to_string(i);
    return levels;
  };
  EXPECT_EQ(shown(0), "02");
  EXPECT_EQ(shown(10), "12") << "one level begins where the other ends";
  EXPECT_EQ(shown(30), "1");
  EXPECT_EQ(shown(40), "");
  thing->levels.pop_back();
  thing->forcedLevel = 1;
  EXPECT_EQ(shown(500), "1");
  EXPECT_EQ(shown(500, 5), "2") << "uses the coarsest level that exists";
}

struct CameraPictures : Cameras {
  void SetUp() override {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    if (!Window::Open("test", 160, 90)) GTEST_SKIP() << "no OpenGL here";
    App::headless = false;
    View::SetEnvironment("day");
  }
  std::array<int, 3> Middle() {
    app.Step();
    const Picture picture = Window::Read();
    const uint8_t* pixel = picture.At(80, 45);
    return {pixel[0], pixel[1], pixel[2]};
  }
  const char* MiddleColour() {
    const auto [red, green, blue] = Middle();
    if (red > std::max(green, blue)) return "red";
    return green > std::max(red, blue) ? "green" : "neither";  // such as the sky, where nothing was drawn
  }
};

TEST_F(CameraPictures, CamerasWithAHigherDepthDrawOnTop) {
  Place(Square({255, 0, 0}), {0, 0, 3});
  MeshRenderer* behind = Place(Square({0, 255, 0}), {0, 0, 6});
  EXPECT_STREQ(MiddleColour(), "red");
  Camera* over = (new SceneObject("Over"))->Add<Camera>();
  over->depth = 1;
  over->layers = 2;
  EXPECT_STREQ(MiddleColour(), "red") << "nothing is on its layer yet";
  behind->object->layer = 1;
  EXPECT_STREQ(MiddleColour(), "green");
}

TEST_F(CameraPictures, CamerasCanDrawIntoATexture) {
  Place(Square({255, 0, 0}), {0, 0, 3});
  Place(Square({0, 255, 0}), {0, 0, -3})->transform->SetRotation(FromEuler({0, 180, 0}));
  Camera* back = (new SceneObject("Back"))->Add<Camera>();
  back->transform->SetRotation(FromEuler({0, 180, 0}));
  back->depth = -1;
  back->picture = std::make_shared<Texture>(Picture(64, 64));
  EXPECT_EQ(Camera::Main(), camera);
  EXPECT_STREQ(MiddleColour(), "red");
  const QuadCorner corners[] = {
      {{0, 0}, {0, 0}, {}}, {{160, 0}, {1, 0}, {}}, {{160, 90}, {1, 1}, {}}, {{0, 90}, {0, 1}, {}}};
  Quads::Add(*back->picture, corners);
  EXPECT_STREQ(MiddleColour(), "green");
}

TEST_F(CameraPictures, TrailsFollowMovingObjectsAndFade) {
  Place(Square({0, 0, 0}), {0, 0, 6});
  const int before = Middle()[2];
  TrailRenderer* trail = (new SceneObject("Trail"))->Add<TrailRenderer>();
  trail->startWidth = trail->endWidth = 1;
  trail->time = 0.5f;
  trail->colour = {0, 0, 1, 1};
  for (int i = 0; i < 10; ++i) {
    trail->transform->SetPosition({float(i) * 0.2f - 0.6f, 0, 4});
    app.Step();
  }
  EXPECT_GT(Middle()[2], before + 80);
  trail->emitting = false;
  app.Run(0.6f);
  EXPECT_NEAR(Middle()[2], before, 2);
}

TEST_F(CameraPictures, DestroyedObjectsDisappearInTheNextFrame) {
  MeshRenderer* thing = Place(Square({255, 0, 0}), {0, 0, 3});
  Place(Square({0, 255, 0}), {0, 0, 6});
  EXPECT_STREQ(MiddleColour(), "red");
  Destroy(thing->object);
  EXPECT_STREQ(MiddleColour(), "green");
}

TEST_F(CameraPictures, QualityDropsWhenTheDriverRejectsTheSunMap) {
  Place(Square({255, 0, 0}), {0, 0, 3});
  View::shadowDistance = 1e5f;  // needs a larger sun map than any driver supports
  Middle();
  EXPECT_EQ(View::Quality(), 1);
  EXPECT_STREQ(MiddleColour(), "red");
}

// A horizontal square with its corners in world coordinates. Leave its object at the origin: only then does it count as
// static, and cast shadows.
std::shared_ptr<Mesh> Level(std::string material, vec3 middle, float half, int copies = 1) {
  MeshData data;
  for (const vec2 corner : {vec2(-1, -1), vec2(-1, 1), vec2(1, 1), vec2(1, -1)})
    data.vertices.push_back({.position = middle + vec3(corner.x, 0, corner.y) * half, .uv = {20, 0}});
  for (int i = 0; i < copies; ++i) data.indices.insert(data.indices.end(), {0, 1, 2, 0, 2, 3});
  data.parts = {{std::move(material), 0, uint32_t(data.indices.size()), data.GetBounds()}};
  return std::make_shared<Mesh>(std::move(data));
}

TEST_F(CameraPictures, ShadowsOfDestroyedObjectsStayUntilTheNextSunMap) {
  View::environment.toSun = {0, 1, 0};
  camera->transform->SetPosition({0, 95, 0});
  camera->transform->SetRotation(FromEuler({90, 0, 0}));
  MeshRenderer* lamps[5];  // not at the origin, so they cast no shadows
  for (MeshRenderer*& lamp : lamps) lamp = Place(Square(), {500, 0, 0});
  Place(Level("pave", {0, 85, 0}, 300), vec3(0));  // larger than the fine sun map
  for (int i = 0; i < 10; ++i) Place(Level("solid", {100, 90, i * 10}, 2), vec3(0));
  Place(Level("solid", {100, 90, 100}, 2, 4000), vec3(0));  // more triangles than are drawn in one frame
  MeshRenderer* roof = Place(Level("solid", {0, 120, 0}, 15), vec3(0));
  const int shade = Middle()[0];
  Place(Level("solid", {100, 90, 110}, 2), vec3(0));  // begins the next sun map
  for (const MeshRenderer* lamp : lamps) {
    Destroy(lamp->object);
    app.Step();
  }
  for (int i = 0; i < 120; ++i) app.Step();
  EXPECT_NEAR(Middle()[0], shade, 2) << "nothing else loses its shadow while objects disappear";
  Destroy(roof->object);
  EXPECT_NEAR(Middle()[0], shade, 2) << "the sun map is redrawn over several frames";
  for (int i = 0; i < 120; ++i) app.Step();
  EXPECT_GT(Middle()[0], shade + 25);
}

TEST_F(CameraPictures, ObjectsThatDisappearDuringAJumpLeaveNoShadowInTheDistance) {
  View::environment.toSun = {0, 1, 0};
  View::environment.hazeMost = 0;
  // The spot that the camera looks at is 300 m away, where only the coarse sun map reaches.
  const auto lookFrom = [&](vec3 position) {
    camera->transform->SetPosition(position);
    camera->transform->SetRotation(LookRotation(vec3(0, 85, 0) - position));
    return Middle()[0];
  };
  Place(Level("pave", {0, 85, 0}, 600), vec3(0));
  for (int i = 0; i < 10; ++i) Place(Level("solid", {100, 90, i * 10}, 2), vec3(0));
  MeshRenderer* roof = Place(Level("solid", {0, 320, 0}, 20), vec3(0));
  const int shade = lookFrom({300, 385, 0});
  Destroy(roof->object);
  lookFrom({0, 385, 300});
  for (int i = 0; i < 240; ++i) app.Step();
  EXPECT_GT(Middle()[0], shade + 25);
}

}  // namespace
