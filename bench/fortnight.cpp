// Plays the first weeks of the card game, to tune its difficulty and its rewards: how far different players have come
// after each day, as medians. All rules are those of the game; only the players' decisions are simulated.
//
//   bench/run fortnight [players of each kind, 12 by default] [days, 14 by default]
//
// "matches" to "rewards" are coins earned so far, by source. "missed" counts matches for which there were no coins
// left. Medians of 12 players can be off by 200 trophies. The test Streets.ThinkingBeatsRandomTapsAndFixedOrders prints
// how often different strategies win with equal cards.
#include <unistd.h>

#include <deque>
#include <thread>

#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/deals/DealList.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"
#include "game/shared/ui/Fader.h"
#include "tests/game/cards/NewCardPlayer.h"
#include "tests/game/cards/matches/SimulatedPlayers.h"

namespace {

constexpr const char* columns[] = {"trophies", "won %",   "cards",  "upgrades", "pull",    "tier",  "coins",
                                   "gems",     "matches", "chests", "quests",   "rewards", "missed"};
using Day = std::array<int, std::size(columns)>;

struct Kind {  // of players; all of them play four times a day
  const char* name;
  Strategy strategy = Person;
  int matchesPerVisit = 4;
  bool hasPass = false;  // the season pass, from the first day on
};
constexpr Kind kinds[] = {{"free"}, {"guesses", RandomTaps}, {"has pass", Person, 4, true}, {"often", Person, 12}};

class Player : NewCardPlayer {
 public:
  Player(const Kind& kind, uint64_t seed) : kind(kind), chance(seed) {
    Time::SetFakeUtc(DateTime(2027, 1, 10, 8).Ticks());
    Random::Seed(seed);
    StartUp();
    player = UserData::Instance.Get();
    QvGameManager::Instance()->ForceConnCheckSuccess = true;
    CopyObject(Template::Load("cards/match"))->KeepAcrossScenes();
    baskets = (new SceneObject)->Add<FreeChestTimer>();
    deals = (new SceneObject)->Add<DailyDeals>();
    collection = Hidden<InventoryDisplay>();
    road = Hidden<ArenaRoad>();
    pass = Hidden<BattlePassController>();
    pass->LoadTiers();
    app.Step();
    if (kind.hasPass) player->UnlockBattlePass(true);
  }

  std::vector<Day> Play(int days) {
    std::vector<Day> results;
    while (int(results.size()) < days) {
      for (const int hoursToNextVisit : {5, 6, 3, 10}) Visit(hoursToNextVisit);
      BuyDeals();
      int pull = 0;
      for (const auto& [card, state] : LineUps::Instance->GetUserRoster()) pull += card->CurrentOverall();
      results.push_back({player->TotalTrophies(), 100 * player->WinCount() / played,
                         cards->GetCollectionProgress().first, upgrades, pull / StreetMatch::size,
                         player->BattlePassTier(), player->FreemiumCurrency(), player->PremiumCurrency(),
                         income["matches"], income["chests"], income["quests"], income["rewards"], missed});
    }
    return results;
  }

 private:
  // A page of the menu that is never shown.
  template <class Page>
  static Page* Hidden() {
    SceneObject* object = new SceneObject;
    object->SetActive(false);
    return object->Add<Page>();
  }

  void Earn(const char* source, const std::function<void()>& work) {
    const int before = player->FreemiumCurrency();
    work();
    income[source] += player->FreemiumCurrency() - before;
  }

  const ArenaInfo& CurrentArena() const { return Arena::instance->GetArenaInfo(player->Arena()); }
  int SpareCoins() const { return player->FreemiumCurrency() - 3 * CurrentArena().betAmount; }  // keeps some stakes

  void Visit(int hoursToNextVisit) {
    Collect();
    OpenChests(hoursToNextVisit);
    Upgrade();
    Scene* street = Scene::LoadNow("Main", true);
    Earn("matches", [&] {
      for (int i = 0; i < kind.matchesPerVisit; ++i) PlayMatch();
    });
    if (Fader* cover = Fader::Covering()) Destroy(cover->object);  // it would load the scene again
    Scene::Unload(street);
    app.Step();
    Collect();
    OpenChests(hoursToNextVisit);
    Upgrade();
    Time::AdvanceFakeClock(hoursToNextVisit * 3600);
    app.Step();
  }

  void PlayMatch() {
    if (player->FreemiumCurrency() < CurrentArena().betAmount) return void(++missed);
    constexpr MatchType guided[] = {MatchType::Tutorial, MatchType::Tutorial2};
    const MatchType type = played < 2 ? guided[played] : MatchType::New;
    ++played;
    GameController& game = *GameController::Instance;
    game.currentArena = CurrentArena();
    game.SetMatchType(type, -1);
    game.CreateOpponent(type);
    game.StartGame("Main");
    StreetMatch match = MatchScreen::NewMatch(game);
    StreetComputer opponent(MatchScreen::OpponentManner(game), chance.Next());
    while (!match.Over()) {
      const int mine = match.UnsentTrucks(0)[kind.strategy(StreetView::Of(match, 0), chance)];
      const bool answers = type == MatchType::Tutorial;
      match.Send({mine, answers ? opponent.Answer(match, 1, mine) : opponent.Choose(match, 1, false)}, chance);
    }
    MatchScreen::RememberOrder(match, 0);
    game.guestsWon = match.FinalGuests(0);
    game.GameOverEconomyGrant(match.Winner() == 0 ? MatchResult::Win : MatchResult::Lose, 0, -1);
  }

  // Opens the chests that are ready, and unlocks the largest one that will be ready at the next visit. With the season
  // pass, the others follow it.
  void OpenChests(int hoursToNextVisit) {
    Earn("chests", [&] {
      baskets->ChestClick();
      ChestSaveContainer& chests = *ChestSaveContainer::Instance();
      std::vector<ChestSlotInfo*> locked;
      for (ChestSlotInfo& chest : chests.chestSlotInfos.slots) {
        if (chest.IsCounting() && chest.TimeRemaining().ticks <= 0) chest.FinishCountdown();
        if (chest.readyToOpen) chests.OpenChest(chest.slotId, true);
        if (!chest.IsFree() && !chest.inCountdown) locked.push_back(&chest);
      }
      std::ranges::sort(locked, {}, [&](const ChestSlotInfo* chest) {
        return std::pair(chest->timeToOpen > hoursToNextVisit * 3600, -chest->timeToOpen);
      });
      for (ChestSlotInfo* chest : locked)
        if (kind.hasPass || !chests.InCountdown()) chest->QueueChest();
    });
  }

  // Upgrades cards, those in the line-up first, and keeps the line-up as strong as possible.
  void Upgrade() {
    for (;; ++upgrades) {
      while (const PlayerInfoStatic* better = cards->BestCardForLineUp()) collection->UpdateSelected(better, 0);
      CardList affordable = cards->upgradeableCards;
      std::erase_if(affordable, [&](const auto* card) { return card->GetUpgradeCurrencyCost() > SpareCoins(); });
      if (affordable.empty()) return;
      cards->UpgradePlayer(std::ranges::min(affordable, {}, [](const PlayerInfoStatic* card) {
        return std::pair(!card->IsSelected(), card->GetUpgradeCurrencyCost());
      }));
    }
  }

  void BuyDeals() {
    deals->RefreshDeals(true);
    deals->ClaimFreeDeal();
    for (const DailyPlayerDynamic& deal : std::vector(deals->Deals())) {
      if (!DailyDealList::IsCard(deal.playerClass) || (!deal.isGems && 2 * deal.price > SpareCoins())) continue;
      PurchasePlayerWindow* window = (new SceneObject)->Add<PurchasePlayerWindow>();
      window->Initialize(&Card(deal.id), deal.payout, deal.price, deal.isGems);
      window->Purchase();
    }
  }

  void Collect() {
    player->BeginFirstSeason();
    while (player->IsNewSeason()) {
      pass->ReloadTiers();
      player->NewSeason();
      pass->ReloadTiers();
      if (kind.hasPass) player->UnlockBattlePass(true);  // a pass lasts one season
    }
    Earn("quests", [] {
      std::vector<ActiveQuest>& quests = QuestManager::questTracker.activeQuests;
      QuestManager::CheckQuests(false);
      const auto done = [&] { return std::ranges::find_if(quests, QuestManager::CanBeCollected); };
      while (done() != quests.end()) QuestManager::RedeemQuest(done()->questID);
    });
    Earn("rewards", [&] {
      DailyCheckInRewardsHandler& calendar = DailyCheckInController::RewardsHandler();
      const int today = calendar.CurrentDay();
      if (calendar.IsDailyRewardAvailable()) calendar.RequestReward(calendar.Rewards()->rewards[today].uniqueID, today);
      road->OnRewardBtnClicked(0);
      pass->OnRewardBtnClicked(false, 0);
      PointEventController::LoadInfo();
      PointEventController::InfoHandler().ClaimReached();
    });
  }

  Kind kind;
  Chance chance;
  UserData* player = nullptr;
  FreeChestTimer* baskets = nullptr;
  DailyDeals* deals = nullptr;
  InventoryDisplay* collection = nullptr;
  ArenaRoad* road = nullptr;
  BattlePassController* pass = nullptr;
  int played = 0, upgrades = 0, missed = 0;
  std::map<std::string, int> income;  // coins, by source
};

// Plays in a process of its own, because the game's global state outlives a TestApp. Returns a stream of its days.
std::FILE* Start(const Kind& kind, int seed, int days) {
  int pipe[2];
  const pid_t process = ::pipe(pipe) ? -1 : ::fork();
  if (process < 0) throw std::runtime_error("no further process can be started");
  if (!process) {
    const std::vector<Day> results = Player(kind, uint64_t(seed)).Play(days);
    const size_t size = results.size() * sizeof(Day);
    std::exit(::write(pipe[1], results.data(), size) == ssize_t(size) ? 0 : 1);
  }
  ::close(pipe[1]);
  return ::fdopen(pipe[0], "r");
}

int Median(std::vector<int> values) {
  const auto middle = values.begin() + ptrdiff_t(values.size() / 2);
  std::ranges::nth_element(values, middle);
  return *middle;
}

}  // namespace

int main(int count, char** arguments) {
  const int players = count > 1 ? std::stoi(arguments[1]) : 12, days = count > 2 ? std::stoi(arguments[2]) : 14;
  fmt::print("player    day");
  for (const char* column : columns) fmt::print("{:>9}", column);
  for (const Kind& kind : kinds) {
    std::fflush(stdout);  // otherwise each process would print this text again
    std::deque<std::FILE*> running;
    std::vector<std::vector<Day>> results;
    for (int seed = 1; int(results.size()) < players; ++seed) {
      if (seed <= players) running.push_back(Start(kind, seed, days));
      if (seed < players && running.size() < std::thread::hardware_concurrency()) continue;
      results.emplace_back(days);
      if (std::fread(results.back().data(), sizeof(Day), size_t(days), running.front()) != size_t(days)) {
        fmt::print("\nplayer {} of the kind \"{}\" has crashed\n", results.size(), kind.name);
        return 1;
      }
      std::fclose(running.front());
      running.pop_front();
    }
    for (size_t day = 0; day < size_t(days); ++day) {
      fmt::print("\n{:9}{:4}", kind.name, day + 1);
      for (size_t column = 0; column < std::size(columns); ++column) {
        std::vector<int> values;
        for (const std::vector<Day>& one : results) values.push_back(one[day][column]);
        fmt::print("{:9}", Median(values));
      }
    }
  }
  fmt::print("\n");
}
