#include "engine/draw/Camera.h"

#include <gtest/gtest.h>

#include "engine/platform/Input.h"
#include "engine/scene/Layers.h"
#include "game/driving/gameplay/CarManager.h"
#include "tests/engine/physics/PlaceBox.h"

namespace {

// A car that stands on a plain, and the camera that follows it.
struct FilmedCar {
  TestApp app;
  VKX_Camera* camera = (new SceneObject("Rig"))->Add<VKX_Camera>();
  VKX_CarControllerV3* car;

  FilmedCar() {
    PlaceBox("Ground", {0, -0.5f, 0}, {90, 1, 90});
    CarManager::Instance()->trackRewind = false;
    car = CarManager::Instance()->ReplaceCar(0, {0, 0.42f, 0}, quat(1, 0, 0, 0));
    app.Run(1.5f);
  }
  vec3 Away() const { return camera->transform->WorldPosition() - car->transform->WorldPosition(); }
};

}  // namespace

TEST(DrivingCamera, RisesAboveObstaclesBehindTheCar) {
  FilmedCar film;
  const float usual = glm::length(film.Away());
  EXPECT_GT(usual, 4);
  PlaceBox("Wall", {0, 1, -4}, {8, 2, 0.4f});
  film.app.Run(2);
  EXPECT_GT(glm::length(film.Away()), 0.75f * usual);
  EXPECT_GT(film.Away().y, 2);

  PlaceBox("Wall", {0, 10, -3.4f}, {8, 20, 0.4f});  // too high to look over, so the camera has to come closer
  film.app.Run(2);
  EXPECT_GT(film.Away().z, -3.2f);
}

TEST(DrivingCamera, AvoidsObstaclesEvenWhilePaused) {
  FilmedCar film;
  Time::scale = 0;
  PlaceBox("Wall", {0, 1, -4}, {8, 2, 0.4f});
  film.app.Run(2);
  EXPECT_GT(film.Away().y, 2);
}

TEST(DrivingCamera, KeepsTheCarInViewOnSteepRamps) {
  for (const float pitch : {-40.f, 0.f, 40.f}) {
    SCOPED_TRACE(pitch);
    FilmedCar film;
    for (int frame = 0; frame < 60; ++frame) {
      film.car->transform->SetWorldPose({0, 20, 0}, FromEuler({pitch, 0, 0}));
      film.app.Step();
    }
    const Transform& eye = *film.camera->transform;
    const vec3 seen = glm::inverse(eye.WorldRotation()) * -film.Away();
    // Degrees; the view reaches 27 above and below its middle
    EXPECT_LT(std::abs(seen.y / seen.z), std::tan(glm::radians(20.f)));
  }
}

TEST(DrivingCamera, HidesCarsThatBlockTheView) {
  const struct {
    const char* layer;
    float height;  // metres; 0.9 is a bonnet, which is below the line of sight to the car
  } cases[] = {{"TrafficSystem", 2}, {"AiCar", 2}, {"AiCar", 0.9f}};
  for (const auto& [layer, height] : cases) {
    SCOPED_TRACE(fmt::format("{} {}", layer, height));
    FilmedCar film;
    const vec3 usual = film.Away();
    SceneObject* van = PlaceBox("Van", {0, height / 2, -6}, {1.9f, height, 4.9f})->object;
    van->SetActive(false);  // the layer takes effect on activation
    van->layer = Layers::Named(layer);
    van->SetActive(true);
    const MeshRenderer* body = van->Add<MeshRenderer>();
    film.app.Run(1);
    EXPECT_LT(glm::distance(film.Away(), usual), 0.2f);
    EXPECT_TRUE(body->hidden);
    film.camera->SetTarget(film.car);
    EXPECT_FALSE(body->hidden) << "the new target may have been hidden, such as a boss beaten by a metre";
    film.app.Run(0.1f);
    EXPECT_TRUE(body->hidden);
    van->transform->SetPosition({0, 1, -20});
    film.app.Run(0.5f);
    EXPECT_FALSE(body->hidden);
  }
}

TEST(DrivingCamera, TurnsRoundOnlyWhenTheCarReallyReverses) {
  FilmedCar film;
  const struct {
    float speed;
    int gear, direction;
    bool turned;
  } cases[] = {{-4, 1, 1, false}, {-1.5f, -1, 1, false}, {-4, -1, -1, true}, {0.5f, 1, -1, false}, {2, 1, 1, true}};
  for (const auto& c : cases) {
    film.car->direction = c.gear;
    film.camera->orbitX = 40;
    film.camera->playerVelocity = {0, 0, c.speed};
    film.app.Step();
    EXPECT_EQ(film.camera->direction, c.direction) << c.speed;
    EXPECT_EQ(film.camera->orbitX, c.turned ? 0 : 40) << c.speed << ": a change of direction resets the orbit";
  }
  film.camera->direction = -1;
  film.camera->SetTarget(film.car);
  EXPECT_EQ(film.camera->direction, 1) << "the next drive looks ahead";
}

TEST(DrivingCamera, LooksBackWhileTheKeyIsHeld) {
  VKX_Settings::Instance().controllerType = ControllerType::Keyboard;
  FilmedCar film;
  for (const bool held : {true, false}) {
    Input::SetKey("B", held);
    film.app.Run(2);
    EXPECT_EQ(film.Away().z > 3, held);
  }
}

TEST(DrivingCamera, CanBeDraggedAsideAndReturnsToTheRoad) {
  FilmedCar film;
  film.camera->thisCam = (new SceneObject("Camera", film.camera->object))->Add<Camera>();
  film.app.Run(0.1f);
  const float usual = film.camera->thisCam->fieldOfView;
  for (const float x : {300.f, 500.f}) {
    Input::SetPointer(0, {x, 300}, true);
    film.app.Run(0.1f);
  }
  EXPECT_GT(film.camera->orbitX, 10);
  Input::SetPointer(0, {500, 300}, false);
  for (int i = 0; i < 150; ++i) {
    film.car->transform->SetWorldPosition({0, 0.42f, 0});
    film.car->rigid->SetVelocity({0, 0, 40});
    film.app.Step();
  }
  EXPECT_EQ(film.camera->orbitX, 0);
  EXPECT_GT(film.camera->thisCam->fieldOfView, usual + 3) << "speed widens the view";
}

// Foreground is left out so that it doesn't hide the car. Nothing hides a beaten boss, but the finish gate is beside
// it.
TEST(DrivingCamera, ShowsTheForegroundBesideABeatenBoss) {
  FilmedCar film;
  film.camera->thisCam = (new SceneObject("Camera", film.camera->object))->Add<Camera>();
  for (const bool boss : {false, true}) {
    film.car->externalController = boss;
    film.app.Step();
    EXPECT_EQ(film.camera->thisCam->nearest < 0.3f, boss);
    EXPECT_EQ(film.camera->thisCam->clearDistance == 0, boss);
  }
}

// Houses are hollow, so the near plane mustn't cut them open.
TEST(DrivingCamera, ShowsTheWholeHouseBesideASlowCar) {
  FilmedCar film;
  film.camera->thisCam = (new SceneObject("Camera", film.camera->object))->Add<Camera>();
  SceneObject* house = PlaceBox("House", {6, 5, 0}, {10, 10, 40})->object;  // one metre beside the camera
  house->SetActive(false);                                                  // the layer takes effect on activation
  house->layer = Layers::Named("Building");
  house->SetActive(true);
  film.app.Step();
  EXPECT_LT(film.camera->thisCam->nearest, 1);
}

TEST(DrivingCamera, MovesCloserWithSpeedAndLeansIntoSlides) {
  FilmedCar film;
  film.camera->pivot = new SceneObject("Pivot", film.camera->object);
  film.camera->thisCam = (new SceneObject("Camera", film.camera->pivot.Get()))->Add<Camera>();
  const auto drive = [&](vec3 velocity) {
    for (int i = 0; i < 90; ++i) {
      film.car->transform->SetWorldPose({0, 0.42f, 0}, quat(1, 0, 0, 0));
      film.car->rigid->SetVelocity(velocity);
      film.app.Step();
    }
    return film.camera->pivot->transform;
  };
  vec3 before = drive({0, 0, 0})->Position();
  for (const float speed : {13.f, 27.f, 40.f, 53.f}) {
    const vec3 now = drive({0, 0, speed})->Position();
    EXPECT_LT(now.y, before.y - 0.06f) << speed;
    EXPECT_GT(now.z, before.z + 0.2f) << speed;
    before = now;
  }
  EXPECT_NEAR(DeltaAngle(0, drive({0, 0, 22})->Angles().z), 0, 0.5f);
  EXPECT_GT(DeltaAngle(0, drive({9, 0, 18})->Angles().z), 2) << "the camera has to lean into the bend";
}

TEST(DrivingCamera, ShakesBrieflyAfterAHardHit) {
  FilmedCar film;
  film.camera->pivot = new SceneObject("Pivot", film.camera->object);
  const auto thrown = [&] { return glm::length(film.camera->pivot->transform->Position()); };
  Collision hit;
  hit.relativeVelocity = {0, 0, -14};
  hit.count = 1;
  hit.contacts[0] = {film.car->transform->WorldPosition(), {0, 0, -1}};
  VKX_CarControllerV3::OnVKXPlayerCollision.Raise(film.car, hit);
  film.app.Run(0.2f);
  EXPECT_GT(thrown(), 0.1f);
  film.app.Run(3);
  EXPECT_LT(thrown(), 0.02f);
}

TEST(DrivingCamera, ShowsTheCarFromTheFrontBesideAResult) {
  FilmedCar film;
  for (const bool posing : {true, false}) {
    film.camera->Pose(posing);
    film.app.Run(1.5f);
    EXPECT_EQ(film.Away().z > 3, posing);
    const vec3 seen = film.camera->transform->FromWorld(film.car->transform->WorldPosition());
    EXPECT_EQ(seen.x < -1, posing) << "beside the result";
  }
}

TEST(DrivingCamera, SurvivesAChangeOfCar) {
  FilmedCar film;
  film.camera->ChangeCamera(CameraMode::FPS, false);
  film.app.Run(0.2f);
  const Ref<VKX_Camera> camera = film.camera;
  film.car = CarManager::Instance()->ReplaceCar(1, {20, 0.42f, 0}, quat(1, 0, 0, 0));
  film.app.Run(0.2f);
  ASSERT_TRUE(camera);
  EXPECT_LT(glm::length(film.Away()), 9);
}

// Otherwise the near plane would cut the hood open, which rises when the car accelerates.
TEST(DrivingCamera, RisesWithTheHood) {
  FilmedCar film;
  film.camera->ChangeCamera(CameraMode::FPS, false);
  film.app.Run(0.2f);
  const Transform& body = *film.car->object->Child("chassis")->transform;
  const vec3 usual = body.FromWorld(film.camera->transform->WorldPosition());
  for (int i = 0; i < 60; ++i) {
    film.car->rigid->SetVelocity({0, 0, 0.2f * float(i)});
    film.app.Step();
  }
  EXPECT_GT(std::abs(DeltaAngle(0, body.Angles().x)), 2);
  EXPECT_LT(glm::distance(body.FromWorld(film.camera->transform->WorldPosition()), usual), 0.01f);
}

TEST(DrivingCamera, EveryViewShowsTheCarOrRidesOnIt) {
  FilmedCar film;
  film.camera->useFixedCameraMode = film.camera->useCinematicCameraMode = film.camera->useTopCameraMode = true;
  for (const CameraMode mode : {CameraMode::FPS, CameraMode::WHEEL, CameraMode::FIXED, CameraMode::CINEMATIC,
                                CameraMode::TOP, CameraMode::TPS}) {
    film.camera->orbitX = 40;
    film.camera->ChangeCamera();
    film.app.Run(1);
    EXPECT_EQ(film.camera->cameraMode, mode);
    EXPECT_EQ(film.camera->orbitX, 0);
    const vec3 way = glm::normalize(-film.Away());
    // From FIXED on, the camera isn't attached to the car, and has to look straight at it.
    if (mode >= CameraMode::FIXED)
      EXPECT_GT(glm::dot(film.camera->transform->Forward(), way), 0.95f) << int(mode);
    else if (mode != CameraMode::TPS)
      EXPECT_LT(glm::length(film.Away()), 6) << int(mode);
  }
}
