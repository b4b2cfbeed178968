#include <gtest/gtest.h>

#include "engine/draw/View.h"
#include "game/driving/gameplay/GarageLightingManager.h"

TEST(GarageLighting, RestoresTheLightOfGarageAndCity) {
  TestApp app;
  GarageLightingManager* lighting = (new SceneObject("Lighting"))->Add<GarageLightingManager>();
  lighting->SetInGarage(true);  // nothing is cached yet
  View::SetEnvironment("garage");
  lighting->CacheGarageLighting();

  View::SetEnvironment("night");  // the city is loaded while the garage is shown
  lighting->OnSceneLoaded("game_newroadnetwork");
  app.Run(0.5f);
  EXPECT_EQ(View::environment.name, "garage");
  lighting->SetInGarage(false);
  EXPECT_EQ(View::environment.name, "night");
  lighting->SetInGarage(true);
  EXPECT_EQ(View::environment.name, "garage");

  View::SetEnvironment("night");
  lighting->OnSceneLoaded("game_newroadnetwork");
  lighting->SetInGarage(false);  // a newer call cancels the previous one
  app.Run(0.5f);
  EXPECT_EQ(View::environment.name, "night");

  SceneObject* second = new SceneObject("Second");
  second->Add<GarageLightingManager>();
  app.Step();
  EXPECT_EQ(FindByName("Second"), nullptr);
}

TEST(GarageLighting, HandlesQuickChangesBetweenGarageAndCity) {
  TestApp app;
  GarageLightingManager* lighting = (new SceneObject("Lighting"))->Add<GarageLightingManager>();
  View::SetEnvironment("garage");
  lighting->CacheGarageLighting();
  lighting->SetInGarage(true);
  View::SetEnvironment("night");
  lighting->OnSceneLoaded("game_newroadnetwork");
  for (const bool inGarage : {false, true, false}) lighting->SetInGarage(inGarage);
  EXPECT_EQ(View::environment.name, "night");
}

TEST(GarageLighting, RestoresDaylightAfterANightRide) {
  TestApp app;
  GarageLightingManager* lighting = (new SceneObject("Lighting"))->Add<GarageLightingManager>();
  lighting->SetInGarage(false);  // the player has chosen a ride while the city was still loading
  View::SetEnvironment("day");
  lighting->OnSceneLoaded("game_newroadnetwork");
  View::SetEnvironment("night");
  app.Run(0.5f);
  EXPECT_EQ(View::environment.name, "night");
  lighting->RestoreLevelLighting();
  EXPECT_EQ(View::environment.name, "day");
}
