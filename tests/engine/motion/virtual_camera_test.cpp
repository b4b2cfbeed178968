#include <gtest/gtest.h>

#include "engine/draw/Camera.h"
#include "engine/motion/VirtualCamera.h"
#include "engine/scene/App.h"

using namespace engine;

TEST(VirtualCamera, GoesAroundTheTargetToItsOtherSide) {
  TestApp app;
  SceneObject *eye = new SceneObject("Eye"), *target = new SceneObject("Target");
  CameraRig* rig = eye->Add<CameraRig>();
  for (const float side : {-5.f, 5.f}) {
    SceneObject* object = new SceneObject("View");
    object->transform->SetPosition({side, 1, 0});
    object->Add<VirtualCamera>()->lookAt = target->transform;
    for (float time = 0; time < rig->blendTime; time += Time::fixedStep) {
      app.Step();
      EXPECT_NEAR(glm::distance(eye->transform->WorldPosition(), {0, 1, 0}), 5, 0.01f);
    }
  }
}

TEST(VirtualCamera, BlendsToTheNewestCameraAndBack) {
  TestApp app;
  SceneObject* eye = new SceneObject("Eye");
  Camera* camera = eye->Add<Camera>();
  CameraRig* rig = eye->Add<CameraRig>();
  SceneObject* thing = new SceneObject("Thing");
  thing->transform->SetPosition({0, 0, 100});
  const auto place = [&](float x, float fieldOfView) {
    SceneObject* object = new SceneObject("View");
    object->transform->SetPosition({x, 0, 0});
    VirtualCamera* view = object->Add<VirtualCamera>();
    view->lookAt = thing->transform;
    view->fieldOfView = fieldOfView;
    return object;
  };
  const auto at = [&] { return eye->transform->WorldPosition().x; };
  place(0, 40);
  app.Step();
  EXPECT_EQ(at(), 0) << "the first camera takes over at once";
  SceneObject* second = place(100, 60);
  app.Run(rig->blendTime / 2);
  EXPECT_NEAR(at(), 50, 6);
  EXPECT_NEAR(camera->fieldOfView, 50, 2);
  app.Run(rig->blendTime);
  EXPECT_FLOAT_EQ(at(), 100);
  EXPECT_GT(glm::dot(eye->transform->Forward(), glm::normalize(vec3(-100, 0, 100))), 0.999f);
  second->SetActive(false);
  app.Run(rig->blendTime / 2);
  EXPECT_NEAR(at(), 50, 6);
  app.Run(rig->blendTime);
  EXPECT_EQ(at(), 0);
  second->SetActive(true);
  rig->Cut();
  app.Step();
  EXPECT_FLOAT_EQ(at(), 100);
}
