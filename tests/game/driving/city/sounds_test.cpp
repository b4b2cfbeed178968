// Ambient sounds of the city, by place and time of day.
#include <gtest/gtest.h>

#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/city/sounds/PlaceSound.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

TEST(PlaceSounds, DependOnPlaceAndTimeOfDay) {
  TestApp app;
  GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
  Scene::LoadNow("game_newroadnetwork");
  Camera* ear = (new SceneObject("Ear"))->Add<Camera>();
  const auto heard = [&](const char* light, vec3 position) {
    View::SetEnvironment(light);
    ear->transform->SetWorldPosition(position);
    app.Run(2);
    std::vector<std::string> clips;
    for (const char* clip : {"street_day", "street_night", "surf"})
      if (Sound::CountPlaying(std::string("places/") + clip)) clips.push_back(clip);
    return clips;
  };
  using Clips = std::vector<std::string>;
  const vec3 street(85, 87, 100), port(650, 87, 1088), beach(-300, 87, 1070), garage(-3000, 1, -3000);
  EXPECT_EQ(heard("day", street), Clips{"street_day"});
  EXPECT_EQ(heard("day", port), Clips{"street_day"});
  EXPECT_EQ(heard("night", street), Clips{"street_night"});
  EXPECT_EQ(heard("day", beach), (Clips{"street_day", "surf"}));
  EXPECT_EQ(heard("night", garage), Clips{});

  // The crowd at a finish line cheers when a car approaches.
  View::SetEnvironment("day");
  RacingTrack* track = nullptr;
  for (RacingTrack* one : FindAll<RacingTrack>(Inactive::Include))
    if (one->level == 10) track = one;
  track->object->SetActive(true);
  ear->transform->SetWorldPosition(track->goalPoint->WorldPosition() + vec3(0, 2, 0));
  app.Run(2);
  EXPECT_EQ(Sound::CountPlaying("places/crowd"), 1);
  EXPECT_EQ(View::crowdExcitement, 0);
  const SoundSource& crowd = *track->object->GetInChildren<Spectators>()->Get<SoundSource>();
  const float calm = crowd.volume;
  auto* car =
      CopyAt(Template::Load("Playable Cars/Bellwick"), track->goalPoint->WorldPosition())->Get<VKX_CarControllerV3>();
  const vec3 ahead = track->goalPoint->Forward();
  car->transform->SetWorldPose(track->goalPoint->WorldPosition() - ahead * 50.f + vec3(0, 0.5f, 0),
                               track->goalPoint->WorldRotation());
  car->SetCanControl(true);
  car->gasInput = 1;
  car->rigid->SetVelocity(ahead * 15.f);
  app.Run(2);
  EXPECT_GT(View::crowdExcitement, 0.2f);
  EXPECT_GT(crowd.volume, 1.1f * calm);
}
