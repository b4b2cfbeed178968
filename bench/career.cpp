// Plays the whole game at full speed, from the end of the tutorial to the last boss, and prints the day on which each
// step was reached. The player is a good driver who plays twenty minutes a day and spends no money. Fails if the player
// gets stuck, or can't win a mission within five tries.
//
//   bench/run career [zones]
#include "engine/base/File.h"
#include "game/driving/gameplay/MissionDriver.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/player/EnergyTimeHandler.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "tests/game/driving/gameplay/MissionPlayer.h"
#include "tests/game/driving/missions/Catalogue.h"

namespace {

using Marker = MissionMarkerType;
using Reason = MissionPlayableReason;

// Reads its quests from the content folder, since start-up fetches no bundles here.
class CareerQuests : public RovantaQuestsSystem {
 public:
  MEMBERS(CareerQuests, RovantaQuestsSystem)

 protected:
  std::optional<TextAsset> QuestDataAsset() const override {
    return ReadFileOrThrow("content/bundles/data/QuestData.json");
  }
};
REGISTER(CareerQuests)

struct Career : MissionPlayer {
  static constexpr float pace = 0.9f;               // fraction of what the tyres allow
  static constexpr float dailyPlaytime = 20 * 60;   // seconds of play each day
  static constexpr float menus = 40;                // seconds between two missions
  static constexpr int maxTries = 5, maxJobs = 60;  // more than that means that something is wrong

  int day = 1, played = 0, lost = 0, jobs = 0;
  int skipped = 0;  // missions that the player could not win
  float today = 0;
  std::map<std::string, int> tries;  // lost attempts at missions that are not won yet
  std::map<std::string, int> gifts;  // coins, by source
  RacePassDataSO seasons;
  std::vector<CrateData> crates;

  Career() {
    StartUp();
    app.Run(1);
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::LevelLoaded);  // leaves the garage
    FillCatalogue();
    game = GameplayManager::Instance();
    TemporaryZoneUnlocks::Instance();  // tells the walls which zones are open
    (new SceneObject)->Add<Qv::Energy::EnergyTimeHandler>();
    TargetGenerator::Instance()->pickupPrefabs = {Template::Load("passengers/luggage")};
    TargetGenerator::Instance()->dropoffPrefabs = {Template::Load("passengers/dropoff")};
    FromText(ReadFileOrThrow("content/bundles/data/RacePassData.json"), "RacePassData", seasons);
    FromText(ReadFileOrThrow("content/bundles/data/CratesData.json"), "CratesData", crates);
    SceneObject* rewards = new SceneObject;
    rewards->SetActive(false);
    rewards->Add<CareerQuests>()->_randomizeQuestsDaily = true;
    rewards->Add<RacePassDataManager>();
    rewards->Add<CratesSystem>();
    rewards->SetActive(true);
    app.Run(0.2f);
    // The player starts with the rewards of the tutorial, the diamonds left over from the first car, and one star.
    const int price = CarDataManager::Instance()->GetCarData(player->CurrentCarId())->Diamond;
    for (const Marker marker : {Marker::Tutorial, Marker::TutorialBoss})
      for (const auto& mission : MissionDataManager::Instance()->GetMissionsByType(marker, 0))
        player->AddRewards(mission->HasOneTimeReward() ? mission->oneTimeRewards : mission->rewards);
    player->AddCurrency(ResourceType::Diamond, CarShopController::firstDiamonds - price);
    BuyStar();
  }

  void PassTime(float seconds) {
    today += seconds;
    Time::AdvanceFakeClock(double(seconds));
    for (int i = 0; i < 3; ++i) app.Step();
    if (today < dailyPlaytime) return;
    ++day;
    today = 0;
    Time::AdvanceFakeClock(24 * 3600 - dailyPlaytime);
    for (int i = 0; i < 15; ++i) app.Step();
  }

  void Take(const char* source, const std::function<void()>& take) {
    const int before = player->Coin();
    take();
    gifts[source] += player->Coin() - before;
  }

  // Collects whatever is available: finished quests, levels of the free race pass, the daily crate, and crates that the
  // player has keys for.
  void CollectGifts() {
    auto& quests = *static_cast<CareerQuests*>(QuestsSystemBase::Instance());
    Take("quests", [&] {
      for (const auto& quest : Quests(quests.GetCurrentDailyQuests()))
        if (quests.IsDailyQuestProgressCompleted(quest->QuestID) && !quests.IsDailyQuestRewardsAccepted(quest->QuestID))
          quests.OnDailyQuestRewardsAccepted(quest->QuestID);
      for (const auto& quest : Quests(quests.GetCurrentBonusQuests()))
        if (quests.IsBonusQuestProgressCompleted(quest->QuestID) && !quests.IsBonusQuestRewardsAccepted(quest->QuestID))
          quests.OnBonusQuestRewardsAccepted(quest->QuestID);
    });
    Take("pass", [&] {
      RacePassDataManager& pass = *RacePassDataManager::Instance();
      pass.StartNewSeasonIfDue();
      pass.racePassData = seasons.OfSeason(pass.GetCurrentRacePassSeasonNum());
      if (const auto* track = pass.GetAllRacePassRewards())
        for (const RacePassReward& reward : std::vector<RacePassReward>(*track))
          if (reward.IsClaimable()) player->ClaimRacePassItem(reward.Id);
    });
    Take("crates", [&] {
      CratesSystem& system = *CratesSystem::Instance();
      for (const CrateData& crate : crates) {
        if (system.IsFreeCrateAvailable(crate.CrateID)) {
          system.OpenFreeCrate(crate.CrateID);  // without bundles it only records the day
          system.BuyCrate(crate, true);
        }
        while (system.CanBuyCrate(crate)) system.BuyCrate(crate, false);
      }
    });
  }

  bool BuyStar() {
    std::string part;
    const int car = player->CurrentCarId();
    if (!player->TryGetCheapestAffordableUpgradePartName(car, part)) return false;
    player->UpgradeCarPart(car, part, false);
    return true;
  }

  // Switches to the player's best car of a tier. If there is none, buys the cheapest one that the player can pay for.
  bool TakeCar(int tier) {
    int best = -1;
    const CarDataInfo* cheapest = nullptr;
    for (const CarDataInfo* car : CarDataManager::Instance()->GetPlayableCarsOfTier(tier)) {
      if (player->OwnsCar(car->Id) && (best < 0 || player->GetCarLevel(car->Id) > player->GetCarLevel(best)))
        best = car->Id;
      if (car->Coin > 0 && car->UnlocksAt <= player->carUpgradeTotal && (!cheapest || car->Coin < cheapest->Coin))
        cheapest = car;
    }
    if (best < 0 && cheapest && player->CanBuyCar(cheapest->Id, ResourceType::Coin)) {
      player->BuyCar(cheapest->Id, ResourceType::Coin, false);
      best = cheapest->Id;
      Say("buys", cheapest->DisplayName);
    }
    if (best >= 0) player->SetCurrentCarId(best);
    return best >= 0;
  }

  void Say(const char* what, const std::string& which) const {
    std::printf("career day %2d, %3d missions, %6d coins: %s %s\n", day, played, player->Coin(), what, which.c_str());
    std::fflush(stdout);
  }

  bool Play(const SharedMission& mission) {
    completed = failed = 0;
    const double began = Time::now;
    player->PlayMission(mission, Reason::Playable);
    game->ChangeState(GameState::GAME_BEGIN);
    for (int i = 0; i < 1000 && game->gameState != GameState::IN_PLAYING; ++i) app.Step();
    const MissionType type = mission->mType;
    const bool straight =
        type == MissionType::Speed || type == MissionType::DistanceJump || type == MissionType::FloorJump;
    MissionDriver driver(pace);
    while (game->gameState == GameState::IN_PLAYING && Time::now - began < 900) {
      const PaceDriver::Pedals wish =
          !straight && driver.FindRoute() ? driver.Drive(Time::fixedStep) : PaceDriver::Pedals{0, 1, 0};
      if (!driver.MustWait()) wish.Press(*Player());
      app.Step();
    }
    for (int i = 0; i < 250 && !completed && !failed; ++i) app.Step();  // the flow announces the result a little later
    const bool won = completed > 0;
    game->ChangeState(GameState::GAME_END, GameStateData::ToMap());
    app.Step();
    ++played;
    today += float(Time::now - began);
    PassTime(menus);
    CollectGifts();
    return won;
  }

  // Whether the mission can be played with the current car. Missing gas doesn't count, because it comes back.
  bool Ready(const SharedMission& mission) {
    const Reason reason = player->GetMissionPlayableInfo(*mission);
    return reason == Reason::Playable || reason == Reason::FreePlayable || reason == Reason::NotEnoughGas;
  }

  // Plays a mission. While there isn't enough gas for it, the player does side jobs or waits.
  void TryToWin(const SharedMission& mission) {
    while (player->GetMissionPlayableInfo(*mission) == Reason::NotEnoughGas)
      if (!EarnCoins(mission->zoneId)) PassTime(300);
    int& fails = tries[mission->titleText];
    if (Play(mission)) {
      if (fails >= 3) Say(fmt::format("wins after {} losses", fails).c_str(), mission->titleText);
      fails = jobs = 0;
      return;
    }
    ++lost;
    if (++fails < maxTries) return;
    Say("CANNOT WIN", mission->titleText);
    ++skipped;
    player->MissionComplete(mission->zoneId, *mission);
    fails = 0;
  }

  // Plays a side job in the last zone for which the player has a car.
  bool EarnCoins(int zone) {
    const int now = player->CurrentCarId();
    while (zone > 0 && !TakeCar(zone)) --zone;
    TakeCar(zone);
    std::vector<SharedMission> open;
    for (const auto& job : MissionDataManager::Instance()->GetMissionsByType(Marker::Grind, zone))
      if (!player->IsMissionLocked(job.get(), zone) && Ready(job)) open.push_back(job);
    if (open.empty() || ++jobs > maxJobs) return false;
    if (!Play(open[size_t(jobs) % open.size()])) ++lost;
    player->SetCurrentCarId(now);
    return true;
  }

  // Plays a zone until its last boss is beaten. Returns false if the player is stuck.
  bool PlayZone(int zone) {
    const MissionDataManager& all = *MissionDataManager::Instance();
    while (!player->IsZoneCleared(zone)) {
      if (!TakeCar(zone)) {
        if (!EarnCoins(zone)) return false;
        continue;
      }
      SharedMission next;
      for (const Marker marker : {Marker::Boss, Marker::Story}) {
        const SharedMission mission = all.GetMissionData(zone, marker, player->GetMissionProgress(zone, marker));
        if (!next && mission && !player->IsMissionLocked(mission.get(), zone) && Ready(mission)) next = mission;
      }
      if (next)
        TryToWin(next);
      else if (!BuyStar() && !EarnCoins(zone))
        return false;
    }
    return true;
  }
};

}  // namespace

int main(int count, char** arguments) {
  const int zones = count > 1 ? std::stoi(arguments[1]) : MissionDataManager::MaxZoneCount;
  Career career;
  for (int zone = 0; zone < zones; ++zone) {
    career.player->userData->currentZoneId = zone;
    const bool done = career.PlayZone(zone);
    career.Say(done ? "has done" : "IS STUCK in",
               fmt::format("zone {}: {} lost so far, {} stars, {} cars", zone + 1, career.lost,
                           career.player->carUpgradeTotal, career.player->userData->ownedCars->size()));
    for (const auto& [source, coins] : career.gifts) career.Say("has from", fmt::format("{}: {}", source, coins));
    if (!done) return 1;
  }
  return career.skipped ? 1 : 0;
}
