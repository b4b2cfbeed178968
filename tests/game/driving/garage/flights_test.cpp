#include "game/driving/garage/panels/CollectRewardsAnimation.h"
#include "tests/engine/interface/Interface.h"

namespace {

// Particle effects for coins and for diamonds, each a second long.
struct Flights : Interface {
  SceneObject* bar = Make(R"({"name": "Bar", "children": [
    {"name": "Rewards", "with": {"Rect": {}, "CollectRewardsAnimation": {
        "rewardParticleSystems": ["Rewards/Coins", "Rewards/Diamonds"]}},
     "children": [
       {"name": "Coins", "active": false, "with": {"Rect": {}, "UIParticleController": {},
         "CanvasParticles": {"duration": 0.4, "rate": 10, "life": [0.2, 0.6]}}},
       {"name": "Diamonds", "active": false, "with": {"Rect": {}, "UIParticleController": {},
         "CanvasParticles": {"life": [0.2, 1]}}}]}]})",
                          canvas);
  // Records what is flying every half second: C for coins, D for diamonds, - for nothing.
  std::string Watch(float seconds) {
    std::string seen;
    for (app.Run(0.25f); seconds > 0; seconds -= 0.5f, app.Run(0.5f)) {
      seen += '-';
      if (bar->Child("Rewards/Diamonds")->Active()) seen.back() = 'D';
      if (bar->Child("Rewards/Coins")->Active()) seen.back() = 'C';
    }
    return seen;
  }
};

TEST_F(Flights, RewardsFlyOneAfterTheOtherAndWaitWhileHidden) {
  auto& flights = *CollectRewardsAnimation::Instance();
  for (const char* gain : {"Coin", "Diamond", "Energy", "Skin"}) flights.ShowRewardCollection(gain);
  EXPECT_EQ(Watch(4), "CCDDCC--");  // gas has no picture here, and unknown rewards fly as coins

  bar->SetActive(false);
  flights.ShowRewardCollection("Diamond");
  EXPECT_EQ(Watch(1), "--");
  bar->SetActive(true);
  EXPECT_EQ(Watch(2), "DD--");
}

TEST_F(Flights, AnInterruptedFlightIsNotRepeated) {
  CollectRewardsAnimation::Instance()->ShowRewardCollection("Coin");
  EXPECT_EQ(Watch(0.5f), "C");
  bar->SetActive(false);
  app.Run(1);
  bar->SetActive(true);
  EXPECT_EQ(Watch(1), "--");
}

}  // namespace
