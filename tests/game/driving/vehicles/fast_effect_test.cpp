#include <gtest/gtest.h>

#include "engine/draw/View.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/screens/hud/FastEffect.h"

using Qv::City::CityQualityController;
using Qv::City::CityThermalLevel;

TEST(FastEffect, AppearsOnlyAtHighSpeed) {
  TestApp app;
  SceneObject* rig = new SceneObject("Rig");
  VKX_Camera* camera = rig->Add<VKX_Camera>();
  SceneObject* lines = new SceneObject("Lines", rig);
  lines->Add<ParticleSystem>()->emitting = false;
  const FastEffect* effect = lines->Add<FastEffect>();
  CarManager::Instance()->PrepareSpawnPoints();
  VKX_CarControllerV3* car = CarManager::Instance()->ReplaceCar(0, vec3(0), quat(1, 0, 0, 0));
  car->SetEnabled(false);  // keeps the values given here
  car->rigid->SetKinematic(true);

  struct Case {
    const char* name;
    float speed, top, boost, gas;
    bool hot;
    bool bent, lined;
    float widest;  // field of view
  };
  for (const Case& c : {Case{"standing", 0, 200, 1, 0, false, false, false, 71},
                        {"slow", 47, 200, 1, 1, false, false, false, 71},
                        {"fast", 190, 200, 1, 1, false, true, true, 71},
                        {"nitro", 190, 200, 1.12f, 1, false, true, true, 77},
                        {"nitro without gas", 40, 200, 1.12f, 0.1f, false, false, false, 71},
                        {"hot device", 190, 200, 1, 1, true, true, false, 71}}) {
    CityQualityController::SetThermalLevel(c.hot ? CityThermalLevel::Warning : CityThermalLevel::None);
    car->speed = c.speed;
    car->maxspeed = c.top;
    car->boostInput = c.boost;
    car->gasInput = c.gas;
    app.Run(4);
    EXPECT_EQ(View::lensBend != 0, c.bent) << c.name;
    EXPECT_EQ(effect->speedLines->emitting, c.lined) << c.name;
    EXPECT_NEAR(camera->TPSMaximumFOV, c.widest, 0.2f) << c.name;
  }
  car->boostInput = 1.12f;
  car->gasInput = 1;
  app.Run(4);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::CarLoaded);
  car->boostInput = 1;
  app.Run(4);
  EXPECT_NEAR(camera->TPSMaximumFOV, 71, 0.2f) << "a new car during nitro must not change the view";
  const auto scaleAt = [&](float top) {
    car->speed = 150;
    car->maxspeed = top;
    app.Run(4);
    return effect->speedScale;
  };
  EXPECT_EQ(scaleAt(300), scaleAt(215));  // the effect doesn't wait for the last gear of fast cars
  EXPECT_EQ(scaleAt(120), scaleAt(150));
}
