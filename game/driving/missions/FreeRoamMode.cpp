#include "game/driving/missions/FreeRoamMode.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/FreeRoamDataManager.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"  // up: a quest asks for the stars
#include "game/driving/screens/CanvasManager.h"                   // up: opens windows
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(FreeRoamMode)

namespace {

using Objects = std::vector<Ref<SceneObject>>;

int CountRemaining(const Objects& objects) {
  return int(std::count_if(objects.begin(), objects.end(), [](const auto& o) { return o && o->ActiveSelf(); }));
}

// Indices in realObjectiveObjects, which tools/city/courses/Collectibles.cpp fills. The save data and FreeRoamData
// refer to the sets by the same numbers.
constexpr int partsSet = 0, barrelsSet = 1;

// Chooses stars that no other quest in this run uses. If it finds none, it returns the first star.
class StarChoice {
 public:
  explicit StarChoice(int count) : count(count) {}
  int Next(int from) {
    for (int i = 0; i < count; ++i)
      if (const int star = (from + i) % count; chosen.insert(star).second) return star;
    return 0;
  }
  int Any() {
    constexpr int draws = 100;
    for (int i = 0; i < draws; ++i)
      if (const int star = Random::Range(0, count); chosen.insert(star).second) return star;
    return 0;
  }

 private:
  int count;
  std::set<int> chosen;
};

bool AllFound(int set) {
  const auto objectives = PlayerInfo::Instance()->GetFreeRoamObjectives();
  const auto flags = objectives.find(set);
  return flags != objectives.end() && !Contains(flags->second, false);
}

// A player who already owns all of these cars gets another copy of one, which the garage converts into a mod.
void GrantPrize() {
  static const std::vector<int> cars{48, 65, 2};  // ids in the catalogue
  PlayerInfo& player = *PlayerInfo::Instance();
  if (std::ranges::all_of(cars, [&](int car) { return player.OwnsCar(car); }))
    return player.AddReward(ResourceType::Car, Random::ForRewards().OneOf(cars));
  player.GrantFreeCar(cars);
}

// Tells the player how many of a kind they have found. The last one earns a car. `found` is the text for the two
// numbers: found so far, and in total.
void AnnounceFind(const FreeRoamMode& mode, int set, FreeRoamMode::CollectibleType kind, const char* found,
                  const char* hint) {
  if (size_t(set) >= mode.realObjectiveObjects.size()) return;
  const Objects& objects = mode.realObjectiveObjects[set].objectivePrefab;
  CanvasManager& canvas = *CanvasManager::Instance();
  if (FreeRoamMode::isObjectiveSetComplete(objects)) {
    PlayerInfo::Instance()->CompleteFreeRoamObjectiveSet(set);
    canvas.ShowGenericText(Say("Car Unlocked!"), Say("Find it in your garage!"), /*toast*/ true);
    return GrantPrize();
  }
  const int total = int(objects.size());
  canvas.ShowGenericText(Say(found, total - CountRemaining(objects), total), Say(hint), /*toast*/ true);
  FreeRoamMode::OnFreeRoamCollectibleCollected.Raise(kind);
}

}  // namespace

// Stars are only shown when a quest asks for them. Car parts and barrels all reappear with each run, until the player
// has found all of one kind in a single run.
void FreeRoamMode::Setup(bool resumes) {
  if (!resumes) {
    starsCollected = gemsCollected = 0;
    for (int set = 0; set < int(realObjectiveObjects.size()); ++set)
      ShowParts(realObjectiveObjects[set].objectivePrefab, !PlayerInfo::Available() || !AllFound(set));
  }
  if (objectiveObjects.empty()) return;
  const Objects& stars = objectiveObjects[0].objectivePrefab;
  ShowParts(stars, false);
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  auto* quests = RovantaQuestsSystem::IfAvailable();
  if (!mission || mission->markerType != MissionMarkerType::FreeRoam || !quests || stars.empty()) return;

  StarChoice choice(int(stars.size()));
  const auto showStar = [&](int star) {
    if (stars[star]) stars[star]->SetActive(true);
    if (MapController::Available()) MapController::Instance()->InitCollectibleMarker(star, stars[star].Get());
  };
  for (const auto& quest : quests->GetCurrentDailyQuests()) {
    if (quest->QuestType != int(QuestType::FindFreeRoamStars) || quests->IsDailyQuestProgressCompleted(quest->QuestID))
      continue;
    if (quest->NumRequired == 1)
      showStar(choice.Next(GameClock::UtcNow().Day() % int(stars.size())));  // the same one all day
    else
      for (int i = 0; i < quest->NumRequired; ++i) showStar(choice.Any());
  }
}

void FreeRoamMode::StarCollected() {
  ++starsCollected;
  OnFreeRoamCollectibleCollected.Raise(CollectibleType::Star);
}

void FreeRoamMode::GemCollected() {
  ++gemsCollected;
  OnFreeRoamCollectibleCollected.Raise(CollectibleType::Diamond);
}

void FreeRoamMode::PayCollectibles() {
  const int coins = std::exchange(starsCollected, 0), diamonds = std::exchange(gemsCollected, 0);
  if (!PlayerInfo::Available()) return;
  PlayerInfo::Instance()->AddReward(ResourceType::Coin, coins);
  PlayerInfo::Instance()->AddReward(ResourceType::Diamond, diamonds);
}

void FreeRoamMode::PartCollected() {
  AnnounceFind(*this, partsSet, CollectibleType::CarPart, ToSay("{0}/{1} Car Parts Found!"),
               ToSay("Find all the others in a single run for a free car!"));
}

void FreeRoamMode::BarrelCollected() {
  AnnounceFind(*this, barrelsSet, CollectibleType::Barrel, ToSay("{0}/{1} Barrels Found!"),
               ToSay("Find all the others in a single run for a free prize!"));
}

bool FreeRoamMode::isObjectiveSetComplete(const Objects& objects) { return CountRemaining(objects) == 0; }

bool FreeRoamMode::FreeRoamObjectivesComplete() {
  if (starsCollected > 0 || gemsCollected > 0) return true;
  PlayerInfo& player = *PlayerInfo::Instance();
  for (int set = 0; set < int(realObjectiveObjects.size()); ++set)
    if (isObjectiveSetComplete(realObjectiveObjects[set].objectivePrefab)) player.CompleteFreeRoamObjectiveSet(set);
  const auto objectives = player.GetFreeRoamObjectives();
  return std::all_of(objectives.begin(), objectives.end(), [](const auto& set) { return AllFound(set.first); });
}

namespace {

// Whether the player drives in an online room. By then, the other players there have sent their state.
bool DrivesInRoom() {
  return VKX_PhotonManager::ConnectedToRoom() && GameplayManager::Instance()->gameState == GameState::IN_PLAYING;
}

// Whether the player has returned to the map. Their request must not be carried out in a later game.
bool SearchGivenUp() { return GameplayManager::Instance()->gameState == GameState::IN_MISSION_SCREEN; }

}  // namespace

void FreeRoamMode::DoWhenLoaded(Action<> action) {
  const auto wait = [](Action<> whatFollows) -> Routine {
    co_await Until([] { return DrivesInRoom() || SearchGivenUp(); });
    if (!SearchGivenUp()) whatFollows();
  };
  if (object->Active())  // an inactive object can't run routines
    Run(wait(std::move(action)));
  else
    GameplayManager::Instance()->Run(wait(std::move(action)));
}
