#include "game/shared/liveevents/difficulty/DDAGameLoop.h"
#include "game/shared/liveevents/gameloop/GameLoopRegistry.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace Generic = StandardModules::DynamicDifficulty::Generic;

namespace {

using Entries = GameLoopManager::Entries;

struct GameLoops : PlayerFixture {
  static void Initialize(const std::string& config, bool explicitModes = false) {
    GameLoopManager::Initialize(
        "loop", config, {" SPARE ", "bad"}, [](const std::string& name) { return name != "bad"; }, explicitModes);
  }
  // Returns what the next games get, and commits each of them.
  static Entries Play(int games, const std::string& mode = "default") {
    Entries played;
    for (int i = 0; i < games; ++i) {
      const auto offered = GameLoopManager::TryGetNextCategory("loop", mode);
      if (!offered) break;
      EXPECT_EQ(GameLoopManager::TryGetNextCategory("loop", mode), offered)
          << "the selection stays until it is committed";
      GameLoopManager::CommitCurrentSelection();
      GameLoopManager::CommitCurrentSelection();  // there is nothing left to commit
      played.push_back(*offered);
    }
    return played;
  }
};

}  // namespace

TEST_F(GameLoops, EachModeHasItsOwnSequence) {
  struct {
    const char *config, *mode;
    bool explicitModes;
    Entries played;  // in three games
  } cases[] = {
      {R"({"loops": {"default": [" A ", "bad", "", 2]}})", "default", false, {"A", "2", "A"}},
      {R"({"loops": {" ": ["A"], "a_b": ["B"], "a-b": ["C"]}})", "a-b", true, {"C", "C", "C"}},
      {R"({"loops": {" ": ["A"], "online": []}})", "online", false, {"A", "A", "A"}},
      {R"({"loops": {" ": ["A"]}})", "online", true, {}},
      {R"({"loops": {" ": ["A"]}})", " ", true, {"A", "A", "A"}},
      {"", "online", false, {"SPARE", "SPARE", "SPARE"}},
      {"{broken", "default", false, {"SPARE", "SPARE", "SPARE"}},
      {"null", "default", false, {"SPARE", "SPARE", "SPARE"}},
      {"", "default", true, {}},
      {"{}", "default", false, {}},
      {R"({"loops": {"default": ["bad"]}})", "default", false, {}},
  };
  for (const auto& [config, mode, explicitModes, played] : cases) {
    Initialize(config, explicitModes);
    EXPECT_EQ(Play(3, mode), played) << config;
  }
}

TEST_F(GameLoops, ThePositionSurvivesARestartButNotANewSequence) {
  Initialize(R"({"loops": {"default": ["A", "B", "C"]}})");
  EXPECT_EQ(Play(4), Entries({"A", "B", "C", "A"}));
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(Play(1), Entries({"B"}));
  EXPECT_EQ(Play(1, "online"), Entries({"A"})) << "each mode has its own position in a shared sequence";
  GameLoopManager::TryGetNextCategory("loop", "default");
  Initialize(R"({"loops": {"default": ["A", "C", "B"]}})");
  GameLoopManager::CommitCurrentSelection();
  EXPECT_EQ(Play(2), Entries({"A", "C"}));
}

TEST_F(GameLoops, LoopsAreRegisteredByName) {
  for (const char* name : {"EASY", "easy"}) EXPECT_TRUE(Generic::DDAGameLoopDefaults::IsValidGamePhase(name));
  for (const char* name : {"", "HARD"}) EXPECT_FALSE(Generic::DDAGameLoopDefaults::IsValidGamePhase(name));
  EXPECT_THROW(GameLoopRegistry::Register({.LoopId = " "}), std::invalid_argument);

  GameLoopRegistry::Register({.LoopId = " loop ", .ConfigProvider = [] { return "{}"; }});
  GameLoopRegistry::Register({.LoopId = "loop",
                              .ConfigProvider = [] { return R"({"loops": {"default": ["A"]}})"; },
                              .DebugLabel = "Loop",
                              .DebugTagProvider = Generic::DDAGameLoopDefaults::ResolveVariantTag});
  GameLoopRegistry::InitializeAll();
  EXPECT_EQ(GameLoopManager::TryGetNextCategory("loop", ""), "A");
  EXPECT_EQ(GameLoopManager::Current().DebugDisplayText, "Loop: v0 default 1/1 A");
}
