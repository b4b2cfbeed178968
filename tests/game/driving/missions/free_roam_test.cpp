#include "engine/base/File.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/props/CollectibleObject.h"
#include "game/driving/player/missions/FreeRoamDataManager.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

using StandardModules::SaveSystem::Backends::LocalBackend;

// A quest system whose daily quest asks for stars.
class QuestsForStars : public RovantaQuestsSystem {
 public:
  MEMBERS(QuestsForStars, RovantaQuestsSystem)

 protected:
  std::optional<TextAsset> QuestDataAsset() const override {
    Json all = ParseJson(ReadFileOrThrow("content/bundles/data/QuestData.json"), "quests");
    std::ranges::partition(all["AllDailyQuests"],
                           [](const Json& quest) { return quest["QuestType"] == int(QuestType::FindFreeRoamStars); });
    return all.dump();
  }
};
REGISTER(QuestsForStars)

struct FreeRoam : RaceFixture {
  FreeRoamMode* mode = nullptr;
  CanvasManager* canvas = nullptr;
  std::vector<FreeRoamMode::CollectibleType> found;

  void SetUp() override {
    RaceFixture::SetUp();
    FreeRoamMode::OnFreeRoamCollectibleCollected.Add(
        [this](FreeRoamMode::CollectibleType kind) { found.push_back(kind); });
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    game = GameplayManager::Instance();
    app.Step();
    StartMission();
  }

  void StartMission() {
    RaceFixture::StartMission(FreeRide());
    mode = game->freeRoamMode.Get();
  }

  void Leave() {
    game->ChangeState(GameState::GAME_END);
    app.Run(1);
  }

  void ComeBackFromALiveRace() {
    game->currentMissionData->IsMultiplayer = true;
    game->PrepareFreeRoam();
    game->currentMissionData->IsMultiplayer = false;
  }

  const std::vector<Ref<SceneObject>>& Set(int number) {
    return mode->realObjectiveObjects.at(size_t(number)).objectivePrefab;
  }
  static constexpr int prizes[] = {48, 65, 2};  // cars
  int Prizes() const {
    return int(std::ranges::count_if(prizes, [this](int car) { return player->OwnsCar(car); }));
  }
  void DriveThrough(SceneObject& thing) {
    const vec3 position = thing.transform->WorldPosition();
    for (float ahead = -6; ahead <= 6; ahead += 0.5f) {
      Player()->transform->SetWorldPose(position + vec3(0, 0.5f, ahead), quat(1, 0, 0, 0));
      app.Step();
    }
  }
};

TEST_F(FreeRoam, FindingAWholeSetInOneDriveUnlocksACar) {
  using Kind = FreeRoamMode::CollectibleType;
  const auto reads = [&](const std::string& words) {
    const Text& notice = *canvas->genericInfoManager->genericTextMessage->titleText;
    for (int i = 0; i < 50 && notice.Words().empty(); ++i) app.Step(0.1f);
    return notice.Words() == words;
  };
  for (const Ref<SceneObject>& star : mode->objectiveObjects.at(0).objectivePrefab)
    EXPECT_FALSE(star->ActiveSelf()) << "stars appear only for a quest";
  for (const auto& [set, kind] : {std::pair(0, Kind::CarPart), {1, Kind::Barrel}}) {
    SCOPED_TRACE(set);
    found.clear();
    const int cars = Prizes();
    ASSERT_EQ(int(Set(set).size()), FreeRoamDataManager::Instance()->GetFreeRoamData(set)->ObjectiveCount);
    const Transform& turning = *Set(set)[0]->Get<CollectibleObject>()->Child->transform;
    const quat before = turning.Rotation();
    app.Step();
    EXPECT_NE(turning.Rotation(), before) << "collectibles have to turn";
    DriveThrough(*Set(set)[0]);
    EXPECT_FALSE(Set(set)[0]->ActiveSelf());
    EXPECT_EQ(Sound::CountPlaying("reward") > 0, kind == Kind::CarPart) << "a barrel has no effect, so no sound either";
    EXPECT_EQ(found, std::vector{kind});
    EXPECT_TRUE(reads(fmt::format("1/{} {} Found!", Set(set).size(), set ? "Barrels" : "Car Parts")));
    ComeBackFromALiveRace();
    EXPECT_FALSE(Set(set)[0]->ActiveSelf()) << "a live race must not reset the set";

    Leave();
    StartMission();
    EXPECT_TRUE(Set(set)[0]->ActiveSelf()) << "the next drive starts with a full set";
    for (const auto& thing : Set(set) | std::views::drop(1)) thing->SetActive(false);
    DriveThrough(*Set(set)[0]);
    EXPECT_EQ(Prizes(), cars + 1);
    EXPECT_TRUE(reads("Car Unlocked!"));
    EXPECT_EQ(found.size(), 1u);
    Leave();
    StartMission();
    EXPECT_FALSE(Set(set)[0]->ActiveSelf()) << "a complete set is paid only once";
  }
}

TEST_F(FreeRoam, DistrictNamesAppearOnlyOnEntry) {
  const auto reads = [this](vec3 position) -> std::string {
    Player()->transform->SetWorldPosition(position);
    app.Run(1.5f);
    const bool shown = FindByName("DistrictEntry_Banner")->Get<Group>()->alpha > 0.9f;
    return shown ? FindByName("District_Title")->Get<Text>()->Words() : "";
  };
  const vec3 uptown(-235, 88, 760), downtown(135, 88, 340);
  for (const auto& [position, name] : {std::pair(uptown, "UPTOWN"), {uptown, ""}, {downtown, "DOWNTOWN"}}) {
    app.Run(8);  // until the previous name has disappeared
    EXPECT_EQ(reads(position), name);
  }
}

TEST_F(FreeRoam, AQuestMakesItsStarsAppear) {
  const auto* quests = (new SceneObject)->Add<QuestsForStars>();
  const auto marked = [] {
    return std::ranges::count_if(MapController::Instance()->mapObjectContainer->object->Children(),
                                 [](const SceneObject* mark) { return mark->name == "Collectible" && mark->Active(); });
  };
  app.Step();
  Leave();
  StartMission();
  const auto shown = [&] {
    std::vector<SceneObject*> all;
    for (const auto& star : mode->objectiveObjects.at(0).objectivePrefab)
      if (star->ActiveSelf()) all.push_back(star.Get());
    return all;
  };
  const std::vector<SceneObject*> stars = shown();
  ASSERT_EQ(stars.size(), 3u);
  EXPECT_EQ(marked(), 3);
  const int coins = player->Coin();
  DriveThrough(*stars[0]);
  EXPECT_EQ(shown().size(), 2u);
  EXPECT_EQ(marked(), 2);
  EXPECT_EQ(found, std::vector{FreeRoamMode::CollectibleType::Star});
  EXPECT_EQ(quests->GetCurrentDailyQuestsProgress().at(0), 1);
  Leave();
  EXPECT_EQ(player->Coin(), coins + 1);
}

TEST_F(FreeRoam, StarsArePaidOnceWhenThePlayerLeaves) {
  game->gameTime = 0.01f;
  app.Run(0.1f);
  EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
  EXPECT_GT(game->gameTime, 890) << "free roaming has no time limit";
  const int coins = player->Coin(), diamonds = player->Diamond();
  for (int i = 0; i < 3; ++i) mode->StarCollected();
  mode->GemCollected();
  ComeBackFromALiveRace();
  for (int times = 0; times < 2; ++times) {
    Leave();
    EXPECT_EQ(player->Coin(), coins + 3);
    EXPECT_EQ(player->Diamond(), diamonds + 1);
  }
  StartMission();
  mode->StarCollected();
  App::Shutdown();
  const auto stored = LocalBackend::Decode(Files::Read(Files::DataFolder() / "CarSave").value_or(""));
  ASSERT_TRUE(stored);
  EXPECT_EQ(ParseJson(*stored)["coin"]["value"], coins + 4) << "closing the game pays for stars, too";
}

TEST_F(FreeRoam, ASetPaysACopyIfThePlayerOwnsAllPrizes) {
  for (const int car : prizes) player->UnlockCar(car, ResourceType::Coin, false);
  for (const auto& thing : Set(0) | std::views::drop(1)) thing->SetActive(false);
  DriveThrough(*Set(0)[0]);
  int owned = 0;
  for (const int car : prizes) owned += player->GetQuantityOfCarOwned(car);
  EXPECT_EQ(owned, 4);
}

}  // namespace
