#include <gtest/gtest.h>

#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/tester/SROptions.h"
#include "tests/StepUntil.h"
#include "tests/game/driving/vehicles/Course.h"

namespace {

struct Options : testing::Test {
  TestApp app;
  const SROptions::Option& Named(std::string_view name) {
    const SROptions::Option* option = SROptions::Current().Find(name);
    return option ? *option : throw std::runtime_error("no such option");
  }
};

// A member without a row is missing from its panel, and a row with a misspelt name shows nothing.
TEST_F(Options, EveryMemberHasAnOption) {
  std::map<const OptionGroup*, size_t> found;
  for (const SROptions::Option& option : SROptions::Current().All()) {
    ++found[option.group];
    EXPECT_EQ(SROptions::Current().Find(option.row->name), &option)
        << "scripts would reach another option called " << option.row->name;
  }
  EXPECT_FALSE(found.empty());
  for (const auto& [group, count] : found) {
    EXPECT_EQ(count, group->rows.size()) << group->GetType().name;
    EXPECT_EQ(count, group->GetType().members.size()) << group->GetType().name;
  }
}

TEST_F(Options, HaveTheRightDefaults) {
  const std::pair<const char*, Json> values[] = {{"K", 16},
                                                 {"EnableEloVisual", true},
                                                 {"EnableDDA", false},
                                                 {"DifficultyReliefThreshold", 3},
                                                 {"OverrideGameLoopVariant", -1},
                                                 {"CommitHash", "Loading."},
                                                 {"CurrentDate", ""}};
  for (const auto& [name, value] : values) EXPECT_EQ(Named(name).Value(), value) << name;
}

// A template can be shown without the game.
TEST_F(Options, CanBeReadWithoutTheGame) {
  for (const SROptions::Option& option : SROptions::Current().All())
    if (option.Arguments() < 0) EXPECT_NO_THROW(option.Value()) << option.row->name;
}

TEST(TyreOptions, ChangeOnlyOneValue) {
  Course course(0);
  PlaceBox("Lawn", {0, -0.49f, 0}, {90, 1, 90})->material = "grass";
  course.app.Run(0.1f);
  const VKX_WheelCollider& wheel = *course.car->FrontLeftWheelCollider;
  const float before = wheel.forwardStiffness;
  EXPECT_LT(wheel.wheelCollider().forward.stiffness, before) << "grass is slippery";
  SROptions::Current().Find("ForwardExtremumSlip")->Set(0.5f);
  EXPECT_EQ(wheel.forwardStiffness, before);
}

TEST_F(Options, StoreValidValuesAndRejectOthers) {
  QvPrefs::SetInt("OverrideGameLoopVariantValue", 2);
  EXPECT_EQ(Named("OverrideGameLoopVariant").Value(), 1) << "the old key counts until a new one is set";
  Named("OverrideGameLoopVariant").Set(0);
  EXPECT_EQ(Named("OverrideGameLoopVariant").Value(), 0);
  const std::pair<const char*, const char*> codes[] = {{" abcde ", "ABCD"}, {"Xy", "XY"}, {"", ""}};
  for (const auto& [typed, code] : codes) {
    Named("TargetRoomCode").Set(typed);
    EXPECT_EQ(Named("TargetRoomCode").Value(), code);
  }
  EXPECT_THROW(Named("K").Set("many"), std::runtime_error);
  EXPECT_EQ(Named("K").Value(), 16);

  std::string told;
  SROptions::Current().changed.Add([&](const std::string& name) { told = name; });
  const DateTime before = GameClock::UtcNow();
  Named("AdvanceDays").Set(2);
  EXPECT_EQ((GameClock::UtcNow() - before).TotalDays(), 2);
  EXPECT_EQ(told, "AdvancingDays");
}

TEST_F(Options, DifficultyOptionsOverrideTheRemoteValues) {
  App::Start();
  ASSERT_TRUE(StepUntil(app, [] {
    return QvGameManager::Available() &&
           QvGameManager::Instance()->remoteConfigInitialized() == RemoteConfigStatus::Success;
  }));
  using Difficulty = BaseDynamicDifficultyController;
  EXPECT_EQ(EloConfig::KFactor(), 24);
  Named("K").Set(40);
  EXPECT_EQ(EloConfig::KFactor(), 24);
  Named("OverrideK").Set(true);
  EXPECT_EQ(EloConfig::KFactor(), 40);
  Named("OverrideK").Set(false);
  EXPECT_EQ(EloConfig::KFactor(), 24);

  Named("EnableDDA").Set(true);
  Named("OverrideGameLoopVariant").Set(1);
  EXPECT_FALSE(Difficulty::EnableDDAGameLoop());
  Named("OverrideEnablelingDDA").Set(true);
  EXPECT_TRUE(Difficulty::EnableDDAGameLoop());
  Named("OverrideGameLoopVariant").Set(-1);
  EXPECT_FALSE(Difficulty::EnableDDAGameLoop());
}

}  // namespace
