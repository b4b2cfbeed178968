#include "engine/draw/MeshRenderer.h"
#include "game/driving/missions/track/StartingGate.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

using Polisher = RaceGateVisualPolisher;

// The name shows whether the part glows.
std::string MaterialName(const Ref<MeshRenderer>& part, size_t of = 0) { return part->materials.at(of)->path; }

bool ShowsGo(const StartingGate& gate) {
  return std::ranges::any_of(gate.object->AllInChildren<MeshRenderer>(), [](const MeshRenderer* part) {
    return std::ranges::any_of(part->materials, [](const auto& m) { return m->path == "RaceGate_GreenOn"; });
  });
}

TEST_F(RaceFixture, TheStartGateShowsTheCountdown) {
  app.Run(2);
  Begin(Mission(10));
  StartingGate* gate = track->startingGate.Get();
  app.Run(0.1f);
  EXPECT_TRUE(ShowsGo(*gate)) << "the green lamp has to be lit";
  const auto handle = Polisher::PolishStartGate(gate);  // a second call adds nothing
  ASSERT_EQ(handle->LightMeshes.size(), 1u);
  EXPECT_TRUE(handle->PlacedGroundStripe);
  std::vector<Ref<MeshRenderer>> rails;
  for (MeshRenderer* part : gate->object->AllInChildren<MeshRenderer>())
    if (part->object->name.starts_with("RaceGate_LedRail")) rails.push_back(part);
  ASSERT_EQ(rails.size(), 2u);
  handle->LedRails = rails;
  using enum Polisher::SignalPhase;
  const struct {
    Polisher::SignalPhase phase;
    const char *red, *amber, *green, *rail;
  } cases[] = {{Idle, "RedOff", "AmberOff", "GreenOff", "LedIdle"},
               {Count3, "RedOn", "AmberOff", "GreenOff", "LedRed"},
               {Count2, "RedOn", "AmberOn", "GreenOff", "LedAmber"},
               {Count1, "RedOff", "AmberOn", "GreenOff", "LedAmber"},
               {Go, "RedOff", "AmberOff", "GreenOn", "LedIdle"}};
  for (const auto& c : cases) {
    Polisher::SetStartGatePhase(handle, c.phase);
    const char* lamps[] = {"Gunmetal", c.red, c.amber, c.green};
    for (size_t i = 0; i < 4; ++i)
      EXPECT_EQ(MaterialName(handle->LightMeshes[0], i), std::string("RaceGate_") + lamps[i]);
    for (const auto& rail : rails) EXPECT_EQ(MaterialName(rail), std::string("RaceGate_") + c.rail) << NameOf(c.phase);
  }

  std::vector<std::string> counted;  // which lamps were lit: red, amber, green
  game->ChangeState(GameState::GAME_BEGIN);
  for (int i = 0; i < 1000 && (counted.empty() || counted.back() != "G"); ++i) {
    app.Step();
    std::string shines;
    for (size_t lamp = 1; lamp < 4; ++lamp)
      if (const std::string look = MaterialName(handle->LightMeshes[0], lamp); look.ends_with("On"))
        shines += look[std::strlen("RaceGate_")];
    if (!shines.empty() && (counted.empty() || counted.back() != shines)) counted.push_back(shines);
  }
  EXPECT_EQ(counted, (std::vector<std::string>{"R", "RA", "A", "G"}));
}

TEST_F(RaceFixture, TheStartGateAlsoCountsDownToALiveRace) {
  constexpr int liveTrack = 75;
  app.Run(2);
  game = GameplayManager::Instance();
  StartMission(FreeRide());
  game->racingMode->SetTrackLevel(liveTrack);
  Player()->liveRaceTrackId = liveTrack;
  game->StartCountdown(1);
  app.Run(1.5f);
  EXPECT_TRUE(ShowsGo(*game->racingMode->currentTrack->startingGate));
}

TEST_F(RaceFixture, TheFinishGateFlashesOnlyForThePlayer) {
  app.Run(2);
  for (int race = 0; race < 2; ++race) {
    Begin(Mission(10, {{ConditionType::PositionRewardsEnabled, 1.f}}));  // a rival does not end it
    const auto flashes = [this] {
      return std::ranges::any_of(line->object->AllInChildren<MeshRenderer>(), [](MeshRenderer* part) {
        return part->object->name.starts_with("RaceGate_LedRail") && MaterialName(part) == "RaceGate_LedFlash";
      });
    };
    Cross(Rival(0));
    EXPECT_FALSE(flashes());
    PassWaypoints();
    Cross(Player());
    EXPECT_TRUE(flashes());
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
  }
}

TEST(RaceGates, TheStripeIsChequeredAndFadesAtItsEdges) {
  const Picture start = Polisher::StripePicture(false);
  EXPECT_EQ(start.At(0, 0)[3], 0);
  const uint8_t* middle = start.At(256, 32);
  EXPECT_EQ(std::vector<int>(middle, middle + 4), (std::vector<int>{246, 248, 252, 242}));
  EXPECT_EQ(Polisher::StripePicture(true).At(256, 6)[0], 250) << "the stripe at the finish is gold";
}

}  // namespace
