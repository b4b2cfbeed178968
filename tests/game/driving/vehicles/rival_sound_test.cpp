#include <gtest/gtest.h>

#include "game/driving/vehicles/sound/AIAudioPriorityManager.h"

TEST(RivalSounds, TheNearestRivalsAreLoudestUntilTheRaceEnds) {
  TestApp app;
  const struct {
    float metres, volume;
  } cases[] = {{90, 0.15f}, {25, 1}, {10, 1}, {60, 0.15f}, {40, 0.5f}};
  std::vector<VKX_AICarController*> rivals;
  for (const auto& c : cases) {
    SceneObject* car = new SceneObject("Rival");
    car->SetActive(false);
    car->transform->SetPosition({0, 0, c.metres});
    car->Add<EngineSound>()->masterVolume = 0.8f;
    rivals.push_back(car->Add<VKX_AICarController>());
  }
  AIAudioPriorityManager* manager = (new SceneObject("Manager"))->Add<AIAudioPriorityManager>();
  manager->Initialize(new SceneObject("Player"), rivals);
  app.Run(4);
  for (size_t i = 0; i < rivals.size(); ++i)
    EXPECT_NEAR(rivals[i]->Get<EngineSound>()->masterVolume, 0.8f * cases[i].volume, 0.01f) << cases[i].metres;
  manager->StopManaging();
  for (const VKX_AICarController* rival : rivals) EXPECT_EQ(rival->Get<EngineSound>()->masterVolume, 0.8f);
}
