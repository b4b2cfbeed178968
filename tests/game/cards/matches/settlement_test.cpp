#include "engine/interface/Canvas.h"
#include "engine/platform/WriteQueue.h"
#include "engine/sound/SoundSource.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/arenas/history/MatchHistory.h"
#include "game/cards/guides/TutorialReplay.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/PostGameUIController.h"
#include "game/cards/matches/streets/StreetMusic.h"
#include "game/cards/online/RoomSyncListener.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "services/Ads.h"
#include "services/Answers.h"
#include "tests/InAnotherRun.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct Settlement : CardFixture {
  GameController* match = nullptr;
  UserData* user = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    user = UserData::Instance.Get();
    CreateMatch();
    ASSERT_TRUE(match && user && Arena::instance && LineUps::Instance);
  }
  void CreateMatch() {
    CopyObject(Template::Load("cards/match"))->KeepAcrossScenes();
    app.Step();
    match = GameController::Instance.Get();
  }
  void Begin(MatchType type, int arena = 0) {
    RoomSyncListener::Instance = nullptr;  // there is no other player to wait for
    match->currentArena = Arena::instance->GetArenaInfo(arena);
    match->SetMatchType(type, type == MatchType::SpecialEvent ? 2 : -1);
    match->CreateOpponent(type);
    match->StartGame("Main");
  }
  void Play(MatchType type, MatchResult result, int arena = 0) {
    Begin(type, arena);
    match->GameOverEconomyGrant(result, 0, -1);
  }
};

}  // namespace

TEST_F(Settlement, EachMatchTypePaysItsOwnCoinsAndTrophies) {
  struct Case {
    MatchType type;
    MatchResult result;
    int coinsAtLeast, coinsAtMost, trophies;  // changes caused by the match
    int wonToday = 0;
  };
  // In arena 0 the stake is 5 coins. A win pays three times the stake plus 15 to 25 coins, and 30 trophies; a loss
  // costs 5 trophies.
  const Case cases[] = {
      {MatchType::New, MatchResult::Win, 25, 35, 30},         {MatchType::New, MatchResult::Lose, -5, -5, -5},
      {MatchType::Multiplayer, MatchResult::None, -5, -5, 0},  // the opponent left
      {MatchType::Rematch, MatchResult::Win, 25, 35, 30},     {MatchType::Tutorial, MatchResult::Win, 0, 0, 0},
      {MatchType::Tutorial2, MatchResult::Win, 150, 150, 3},  {MatchType::Tutorial2, MatchResult::Lose, 0, 0, 0},
      {MatchType::Coop, MatchResult::Lose, 0, 0, 0},          {MatchType::New, MatchResult::Win, 25, 35, 30, 19},
      {MatchType::New, MatchResult::Win, -5, -5, 30, 20}};  // only 20 wins a day pay coins
  for (const Case& c : cases) {
    user->SetDailyWinCount(c.wonToday);
    EXPECT_EQ(Arena::Prize(5), c.wonToday < 20 ? 10 : 0);
    user->SetTotalTrophyAmount(50);
    user->SetWinStreak(0);
    const int coins = user->FreemiumCurrency(), trophies = user->TotalTrophies();
    Play(c.type, c.result);
    const int gained = user->FreemiumCurrency() - coins;
    EXPECT_GE(gained, c.coinsAtLeast) << NameOf(c.type) << " " << NameOf(c.result);
    EXPECT_LE(gained, c.coinsAtMost) << NameOf(c.type) << " " << NameOf(c.result);
    EXPECT_EQ(user->TotalTrophies() - trophies, c.trophies) << NameOf(c.type) << " " << NameOf(c.result);
  }
}

// The player may close the game while the result is shown, or leave the match and close the game while the menu fades
// in.
TEST_F(Settlement, AMatchIsSettledOnlyOnce) {
  int endedMatches = 0;
  GameController::MatchEnded.Add(match, [&](const MatchSummary&) { ++endedMatches; });
  for (const MatchType type : {MatchType::New, MatchType::SpecialEvent}) {
    Play(type, MatchResult::Win);
    const int coins = user->FreemiumCurrency();
    match->GameOverEconomyGrant(MatchResult::Win, 0, -1);
    match->OnQuit();
    EXPECT_EQ(user->FreemiumCurrency(), coins);
  }
  EXPECT_EQ(endedMatches, 2);
}

TEST_F(Settlement, OnlyFinishedCoopMatchesAreUsedUp) {
  const struct {
    MatchType type;
    MatchResult result;
    int used;
  } cases[] = {{MatchType::Coop, MatchResult::Win, 1},
               {MatchType::MultiplayerCoop, MatchResult::Lose, 1},
               {MatchType::MultiplayerCoop, MatchResult::None, 0},  // the partner left
               {MatchType::New, MatchResult::Lose, 0}};
  for (const auto& c : cases) {
    user->SetCoopModeCount(4);
    Play(c.type, c.result);
    EXPECT_EQ(4 - user->CoopModeCount(), c.used) << NameOf(c.type) << " " << NameOf(c.result);
  }
}

TEST_F(Settlement, AnAbandonedMatchKeepsFedStreetsAndIsNoDefeat) {
  const int before = user->GoalTarget();
  Begin(MatchType::MultiplayerCoop);
  match->streetsFed = 3;
  match->GameOverEconomyGrant(MatchResult::None, 0, -1);
  EXPECT_EQ(user->GoalTarget(), before + 3);
  Play(MatchType::Multiplayer, MatchResult::None);
  EXPECT_EQ(user->GetDefeats(RecordCategory::AllTime), 0);
}

TEST_F(Settlement, CountsMatchesForThePlayedCards) {
  constexpr RecordCategory now = RecordCategory::ThisSeason;
  using enum MatchResult;
  for (const MatchResult result : {Win, Win, Win, Lose}) Play(MatchType::New, result);
  const int mine = match->Matchup().front().first->id;
  EXPECT_EQ(user->GetTowerTimesUsed(mine, now), 4);
  EXPECT_EQ(user->GetTowerWinrate(mine, now), 75);
  EXPECT_EQ(user->GetVictories(now), 3);
  EXPECT_EQ(user->GetDefeats(now), 1);
  EXPECT_EQ(user->GetFavouriteTower(now), mine);
}

TEST_F(Settlement, PracticeMatchesChangeNoSaveData) {
  static int endedMatches = 0;
  GameController::MatchEnded.Add([](const MatchSummary&) { ++endedMatches; });
  const auto saved = [&] {
    return std::vector{
        user->WinCount(),         user->LossCount(),     user->DailyWinCount(),
        user->FreemiumCurrency(), user->TotalTrophies(), user->GetVictories(RecordCategory::AllTime),
        user->GoalTarget(),       user->CurrentChest(),  PlayerPrefsHandler::Instance()->CoopModeCount()};
  };
  const std::vector<int> before = saved();
  const std::pair<void (TutorialReplay::*)(), MatchType> practices[] = {
      {&TutorialReplay::PlayTutorial, MatchType::Tutorial2},
      {&TutorialReplay::PlayCoopTutorial, MatchType::CoopTutorial}};
  for (const auto& [play, type] : practices)
    for (const MatchResult result : {MatchResult::Win, MatchResult::Lose}) {
      ((new SceneObject)->Add<TutorialReplay>()->*play)();
      EXPECT_EQ(match->matchType, type);
      match->streetsFed = 3;
      match->matchData.waveCount = 1;  // left over from a duel
      match->GameOverEconomyGrant(result, 0, -1);
      EXPECT_EQ(saved(), before) << NameOf(match->matchType) << " " << NameOf(result);
      EXPECT_EQ(match->matchData.waveCount, 0) << "no guests fly into the Crowd Chest";
    }
  EXPECT_EQ(endedMatches, 0);
  Play(MatchType::New, MatchResult::Win);
  EXPECT_EQ(user->WinCount(), before[0] + 1) << "the next real match counts again";
  EXPECT_EQ(endedMatches, 1);
}

// The match before may have been played, cancelled during the search, or abandoned by the opponent after both had shown
// their cards. None of this may affect the next match.
TEST_F(Settlement, EarlierMatchesDoNotAffectTheNext) {
  user->object->KeepAcrossScenes();
  using Scenario = std::function<void()>;
  const auto setUp = [&](MatchType type) {
    match->SetMatchType(type, -1);
    match->currentArena = Arena::instance->GetArenaInfo(0);
    match->CreateOpponent(type);
  };
  const auto practise = [](void (TutorialReplay::*play)()) { ((new SceneObject)->Add<TutorialReplay>()->*play)(); };
  const std::pair<const char*, Scenario> scenarios[] = {
      {"ranked", [&] { setUp(MatchType::New); }},
      {"ranked, won",
       [&] {
         setUp(MatchType::New);
         match->StartGame("Main");
         match->GameOverEconomyGrant(MatchResult::Win, 0, -1);
       }},
      {"online", [&] { setUp(MatchType::Multiplayer); }},
      {"co-op", [&] { setUp(MatchType::Coop); }},
      {"practice", [&] { practise(&TutorialReplay::PlayTutorial); }},
      {"co-op practice", [&] { practise(&TutorialReplay::PlayCoopTutorial); }},
      {"event", [&] {
         match->SetMatchType(MatchType::SpecialEvent, 2);
         MatchupList lent = LineUps::Instance->GetUserRoster();
         for (auto& [card, state] : lent) state.cardLevel = 6;
         match->SetDraftEvenMatchup(lent);
         match->CreateOpponent(MatchType::SpecialEvent);
       }}};
  const auto after = [&](const Scenario& first, const Scenario& second) {
    Destroy(match->object);
    app.Step();
    CreateMatch();
    OpponentProfile::Instance->isVip = true;
    first();
    // The match history influences the next opponent, so it is deleted.
    FileSave::FlushSaveQueue();
    WriteQueue::Finish();
    std::filesystem::remove(StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::History));
    match->tasteShown = true;  // as after a search for an opponent
    match->searchTime = 900;
    user->SetTotalTrophyAmount(50);
    Random::Seed(7);
    second();
    const OpponentProfile& opponent = *OpponentProfile::Instance;
    return fmt::format("{} {}, {} trophies, pass {}, taste {}, search {}, practice {}", match->Rosters("|"),
                       opponent.nickname, opponent.trophies, opponent.isVip, match->tasteShown,
                       match->searchTime.has_value(), match->IsPractice());
  };
  for (const auto& [name, second] : scenarios) {
    if (name == std::string_view("online")) continue;  // that opponent comes from the other player's device
    const std::string alone = after([] {}, second);
    for (const auto& [before, first] : scenarios) EXPECT_EQ(after(first, second), alone) << name << " after " << before;
  }
}

TEST_F(Settlement, TrophiesNeverDropBelowZero) {
  user->SetTotalTrophyAmount(2);
  Play(MatchType::New, MatchResult::Lose);
  EXPECT_EQ(user->TotalTrophies(), 0);
  Play(MatchType::New, MatchResult::Win);
  EXPECT_EQ(user->TotalTrophies(), 30);
  Play(MatchType::New, MatchResult::Win);
  EXPECT_EQ(user->TotalTrophies(), 62) << "the second win in a row brings two more";
}

TEST_F(Settlement, ABoostDoublesOneWinAndSurvivesLosses) {
  user->SetTotalTrophyAmount(500);
  GameModeBoosts::Boost(BoostMode::PVP);
  Play(MatchType::New, MatchResult::Lose, 2);
  EXPECT_TRUE(GameModeBoosts::GetGameModeBoosted(BoostMode::PVP));
  int trophies = user->TotalTrophies();
  const int gems = user->PremiumCurrency();
  Play(MatchType::Multiplayer, MatchResult::Win, 2);  // PLAY may also find a real player
  EXPECT_EQ(user->TotalTrophies() - trophies, 60);
  EXPECT_EQ(user->PremiumCurrency() - gems, match->gemBoost);
  EXPECT_FALSE(GameModeBoosts::GetGameModeBoosted(BoostMode::PVP));

  user->SetWinStreak(0);
  trophies = user->TotalTrophies();
  const int coins = user->FreemiumCurrency();
  Play(MatchType::New, MatchResult::Win, 2);
  ASSERT_TRUE(match->CanBoostAfterwards());
  const int once = match->currencyGrant;
  match->PostgameBoostGameOverEconomy(match->BoostOfLastMatch());
  EXPECT_EQ(match->currencyGrant, 2 * once);
  EXPECT_EQ(user->TotalTrophies() - trophies, 60);
  EXPECT_EQ(user->FreemiumCurrency() - coins, 2 * once - match->currentArena->betAmount);
  EXPECT_EQ(user->GetHighestTrophies(RecordCategory::AllTime), user->TotalTrophies());
  EXPECT_FALSE(match->CanBoostAfterwards());
}

// The ad for the boost may end while the result is shown, during the next match, or after it.
TEST_F(Settlement, ALateBoostPaysOnceForItsOwnMatch) {
  static int reportedTrophies = 0;
  GameController::MatchEnded.Add([](const MatchSummary& summary) { reportedTrophies = summary.trophies; });
  user->SetTotalTrophyAmount(500);
  enum { OnResult, InNextMatch, AfterNextMatch };
  for (const int when : {OnResult, InNextMatch, AfterNextMatch}) {
    SCOPED_TRACE(when);
    Play(MatchType::New, MatchResult::Win, 2);
    const int paid = match->currencyGrant;
    const GameController::PostgameBoost boost = match->BoostOfLastMatch();
    if (when != OnResult) Begin(MatchType::New, 2);
    if (when == AfterNextMatch) match->GameOverEconomyGrant(MatchResult::Lose, 0, -1);

    const int coins = user->FreemiumCurrency(), gems = user->PremiumCurrency(), trophies = user->TotalTrophies();
    for (int i = 0; i < 2; ++i) match->PostgameBoostGameOverEconomy(boost);
    EXPECT_EQ(user->FreemiumCurrency() - coins, paid);
    EXPECT_EQ(user->PremiumCurrency() - gems, 1);
    EXPECT_EQ(user->TotalTrophies() - trophies, 30);
    const MatchData stored = MatchHistoryFile::Newest(2)[when == AfterNextMatch];
    EXPECT_EQ(stored.trophyDiff, boost.match.trophyDiff + 30);
    EXPECT_EQ(stored.playerTrophies, boost.match.playerTrophies + 30);

    if (when == InNextMatch) match->GameOverEconomyGrant(MatchResult::Lose, 0, -1);
    if (when != OnResult)
      EXPECT_EQ(reportedTrophies, match->gameStartTrophyDeduct) << "the boost must not count for the next match";
  }
}

TEST_F(Settlement, ABoostIsPaidAfterLeavingTheResultScreen) {
  Device::EditProfile().connectivity = Connectivity::Wifi;
  Answers::Of("ads.show").never = true;  // the test itself reports how the ad ends
  QvGameManager::Instance()->stage = LoadingStage::EndOfStartup;
  GameAdManager::Instance()->WakeUp({});
  app.Run(0.5f);
  Play(MatchType::New, MatchResult::Win);
  const int trophies = user->TotalTrophies();
  auto* result = (new SceneObject)->Add<PostGameUIController>();
  for (SceneObject* object : {user->object, result->object}) object->KeepAcrossScenes();  // the match is being loaded
  result->boostButton = new SceneObject("Boost", result->object);
  const AdFacts ad{"unit", "network", "creative", "dsp", "", "REWARDED", 0.5};
  for (const bool another : {false, true}) {
    Answers::Of("ads.load").never = !another;
    app.Run(0.1f);
    if (another) EXPECT_TRUE(result->boostButton->ActiveSelf()) << "the next ad has only just been loaded";
    result->Boost();
    Ads::closed.Raise(AdKind::Rewarded, ad);
    app.Run(1);
    EXPECT_FALSE(result->boostButton->ActiveSelf()) << "the reward may still come, so no other ad can start";
    app.Run(5);
    EXPECT_EQ(result->boostButton->ActiveSelf(), another) << "the player can try again once there is another ad";
  }
  result->Boost();
  Destroy(result->object);
  app.Step();
  Ads::rewarded.Raise(AdKind::Rewarded, ad);
  Ads::closed.Raise(AdKind::Rewarded, ad);
  app.Run(0.1f);
  EXPECT_EQ(user->TotalTrophies() - trophies, 30);
}

TEST_F(Settlement, WinsGrantChestsWhileSlotsAreFree) {
  auto* slots = ChestSaveContainer::Instance();
  int kind = 0;
  for (int won = 1; won <= 4; ++won) {
    Play(MatchType::New, MatchResult::Win);
    ASSERT_TRUE(match->latestGrantedChest) << won;
    EXPECT_EQ(slots->NumOccupiedSlots(), won);
    kind = match->latestGrantedChest->chestId;
  }
  const int next = user->CurrentChest();
  Play(MatchType::New, MatchResult::Win);
  EXPECT_FALSE(match->latestGrantedChest);
  EXPECT_TRUE(match->latestSlotsFull);
  EXPECT_EQ(user->CurrentChest(), next);
  Play(MatchType::Coop, MatchResult::Lose);
  EXPECT_FALSE(match->latestSlotsFull) << "this only applies to the match before";

  slots->ClearChestSlots();
  Play(MatchType::New, MatchResult::Win);
  ASSERT_TRUE(match->latestGrantedChest);
  EXPECT_NE(match->latestGrantedChest->chestId, kind) << "better chests follow after the first four";
}

// With the best trucks, the player feeds more than five streets in a co-op match, so that all trucks are needed again,
// and then wins a duel.
TEST_F(Settlement, MatchAndResultScreensShowTheRightValues) {
  user->object->KeepAcrossScenes();
  for (const auto& [card, state] : LineUps::Instance->GetUserRoster()) card->SetLevel(card->GetMaxLevel() - 1);
  const auto playingInstruments = [](const MatchScreen& screen) {
    return std::ranges::count_if(screen.music->instruments, [](const auto& source) { return source->volume > 0; });
  };
  const auto playToTheEnd = [&](MatchType type) -> const MatchScreen& {
    Begin(type);
    EXPECT_TRUE(StepUntil(app, [] { return Find<MatchScreen>() && Find<MatchScreen>()->CanSend(); }));
    MatchScreen& screen = *Find<MatchScreen>();
    for (size_t i = 0; i < screen.hand.size(); ++i) {
      const MatchCard& card = *screen.hand[i]->card;
      EXPECT_EQ(card.Pull(), screen.Match()->Trucks(0)[i].pull) << "the card shows the pull of its truck";
      EXPECT_GE(card.Pull(), card.Card()->OverallAt(card.Card()->Level()))
          << "the pull is at least that of the card's level";
    }
    for (; !screen.Over(); app.Step(0.05f)) {
      if (!screen.CanSend()) continue;
      const auto waiting = std::ranges::count_if(screen.hand, [](const auto& truck) { return !truck->Sent(); });
      EXPECT_EQ(waiting, 5 - screen.Match()->StreetIndex() % 5) << "street " << screen.Match()->StreetIndex();
      EXPECT_GE(playingInstruments(screen), 1) << "the band plays";
      if (screen.Match()->StreetIndex() == 2) {  // the player doesn't send a truck
        App::SetFocused(false);
        app.Run(2 * screen.streetLasts);
        EXPECT_TRUE(screen.CanSend()) << "the match pauses while another window is open";
        App::SetFocused(true);
        app.Run(screen.streetLasts - 1);
        EXPECT_EQ(screen.hint->Words().starts_with("Hurry!"), type == MatchType::New) << screen.hint->Words();
        app.Run(1.1f);
        EXPECT_FALSE(screen.CanSend()) << "a truck is sent automatically when the time is up";
      } else {
        screen.Send(screen.Match()->Weakest(0));
      }
    }
    app.Run(1);
    EXPECT_EQ(playingInstruments(screen), 0) << "the band stops after the match";
    return screen;
  };
  EXPECT_GT(playToTheEnd(MatchType::Coop).Match()->StreetIndex(), 5);
  user->SetWinStreak(3);
  const int coins = user->FreemiumCurrency();
  const MatchScreen& duel = playToTheEnd(MatchType::New);
  EXPECT_GT(std::stoi(duel.myCrowds->Words()), std::stoi(duel.theirCrowds->Words()));
  for (size_t i = 0; i < size_t(duel.Match()->StreetIndex()); ++i) {
    const StreetTile& street = *duel.tiles[i];
    const int winner = duel.Match()->Streets()[i].winner;
    const StreetLook& look =
        street.looks.at(std::array{StreetState::Nobody, StreetState::Mine, StreetState::Theirs}[winner + 1]);
    EXPECT_EQ(street.face->colour.value, look.colour.value) << "street " << i << " belongs to " << winner;
    if (winner >= 0)
      EXPECT_EQ(std::stoi(street.mine.score->Words()) > std::stoi(street.theirs.score->Words()), winner == 0) << i;
  }

  const PostGameUIController& result = *duel.result;
  EXPECT_TRUE(result.chestName->object->Active()) << "the chest that was won";
  EXPECT_EQ(result.playerPlusMinus->Words(), "+30");
  EXPECT_TRUE(result.streakTrophies->object->Active()) << "for the fourth win in a row";
  EXPECT_EQ(result.currencyGranted->Words(), fmt::format("+{}", user->FreemiumCurrency() - coins + 5))
      << "the stake was 5 coins";
  EXPECT_EQ(result.theirName->Words(), duel.opponentName->Words());
  const auto guestsWon = [](const StreetMatch::Street& street) { return street.winner == 0 ? street.worth : 0; };
  const int best = std::ranges::max_element(duel.Match()->Streets(), {}, guestsWon)->picks[0];
  EXPECT_EQ(result.trucks.front()->picture, duel.hand[best]->card->truck->picture)
      << "the truck that won most guests comes first";

  duel.result->MultiplayerGameOver(PostGameUIController::Won, 30, 0, -5, nullptr, true);
  EXPECT_TRUE(result.chestSlotsFullBanner->Active()) << "the reason why there is no chest";
  duel.result->MultiplayerGameOver(PostGameUIController::Lost, -5, 0, 30, nullptr, false);
  EXPECT_EQ(result.playerPlusMinus->Words() + result.opponentPlusMinus->Words(), "-5+30");
  EXPECT_NE(result.resultAmount->Words().find("-5"), std::string::npos) << "the lost stake";
  EXPECT_FALSE(result.lostTip->Words().empty());
}

TEST_F(Settlement, ATruckPressedEarlyGoesToTheNextStreet) {
  user->object->KeepAcrossScenes();
  for (const auto& [card, state] : LineUps::Instance->GetUserRoster()) card->SetLevel(card->GetMaxLevel() - 1);
  for (const MatchType type : {MatchType::New, MatchType::Coop}) {
    Begin(type);
    ASSERT_TRUE(StepUntil(app, [] { return Find<MatchScreen>() && Find<MatchScreen>()->CanSend(); }));
    MatchScreen& screen = *Find<MatchScreen>();
    const StreetMatch& streets = *screen.Match();
    screen.Send(streets.Weakest(0));
    ASSERT_TRUE(StepUntil(app, [&] { return streets.StreetIndex() == 1; }));
    const int early = streets.Strongest(0);
    screen.Send(early);
    ASSERT_TRUE(StepUntil(app, [&] { return streets.StreetIndex() == 2; }));
    EXPECT_EQ(streets.Streets()[1].picks[0], early) << NameOf(type);
    if (type == MatchType::New) continue;
    for (; streets.StreetIndex() < 5; app.Step(0.05f))
      if (screen.CanSend()) screen.Send(streets.Weakest(0));
    screen.Send(0);
    ASSERT_TRUE(StepUntil(app, [&] { return screen.CanSend(); }));
    EXPECT_EQ(streets.StreetIndex(), 5) << "a truck that looks sent doesn't go to the next round";
  }
}

TEST_F(Settlement, LeavingADecidedMatchKeepsTheWin) {
  user->object->KeepAcrossScenes();
  for (const auto& [card, state] : LineUps::Instance->GetUserRoster()) card->SetLevel(card->GetMaxLevel() - 1);
  Begin(MatchType::New);
  ASSERT_TRUE(StepUntil(app, [] { return Find<MatchScreen>() && Find<MatchScreen>()->CanSend(); }));
  MatchScreen& screen = *Find<MatchScreen>();
  for (; !screen.Match()->Over(); app.Step(0.05f))
    if (screen.CanSend()) screen.Send(screen.Match()->Weakest(0));
  ASSERT_FALSE(screen.Over()) << "its last street is still shown";
  const int wins = user->WinCount();
  screen.Leave();
  EXPECT_TRUE(screen.question->object->AllInChildren<GenericPopupMessagePrefab>().empty()) << "nothing warns of a loss";
  screen.question->OnOkButtonClick();
  EXPECT_EQ(user->WinCount(), wins + 1);
}

TEST_F(Settlement, AfterALossTheTrucksAreInViewAtOnce) {
  auto* result = CopyObject(Template::Load("ui/cards/result"))->Get<PostGameUIController>();
  result->MultiplayerGameOver(PostGameUIController::Lost, 0, 0, 0, nullptr, false);
  for (const Ref<Image>& truck : result->trucks) EXPECT_GT(truck->GetRect().At().x, -300);
}

// In Mirror Street, a tied street can still have a winner.
TEST_F(Settlement, LossTipsMentionATieOnlyForTiedStreets) {
  StreetMatch::LineUp trucks;
  const MatchupList roster = LineUps::Instance->GetUserRoster();
  for (size_t i = 0; i < trucks.size(); ++i) trucks[i] = StreetMatch::Make(*roster[i].first, 0);
  auto* result = CopyObject(Template::Load("ui/cards/result"))->Get<PostGameUIController>();
  Random::Sequence chance(1);
  std::array<std::array<int, StreetMatch::size>, 2> order;
  for (auto& side : order) std::iota(side.begin(), side.end(), 0);
  int lostTies = 0;
  for (int i = 0; i < 2000; ++i) {
    for (auto& side : order) chance.Shuffle(side);
    StreetMatch match(StreetMatch::Kind::Mirror, trucks, trucks, chance.Next());
    while (!match.Over()) match.Send({order[0][match.StreetIndex()], order[1][match.StreetIndex()]}, chance);
    const auto missed = match.MissedChance(0);
    if (match.Winner() == 0 || !missed) continue;
    const StreetMatch::Street& street = match.Streets()[missed->street];
    result->ExplainLoss(match, 0);
    result->MultiplayerGameOver(PostGameUIController::Lost, 0, 0, 0, nullptr, false);
    const bool saysTie = result->lostTip->Words().find("tie") != std::string::npos;
    ASSERT_EQ(saysTie, street.numbers[0] == street.numbers[1]) << result->lostTip->Words();
    lostTies += saysTie && street.winner == 1;
  }
  EXPECT_GT(lostTies, 0);
}

TEST_F(Settlement, ShowsUpgradesBeforeTheNextMatchWithOwnTrucks) {
  MatchupList lent = LineUps::Instance->GetUserRoster();
  const PlayerInfoStatic& upgraded = *lent.front().first;
  cards->lastSeenLevels[upgraded.id] = upgraded.Level();
  upgraded.SetLevel(upgraded.Level() + 1);
  for (auto& [card, state] : lent) state.cardLevel = 6;
  for (const MatchType type : {MatchType::SpecialEvent, MatchType::New}) {
    match->SetMatchType(type, 2);
    match->SetDraftEvenMatchup(lent);
    match->CreateOpponent(type);
    auto* search = CopyObject(Template::Load("ui/cards/find_opponent"))->Get<CanvasFindingOpponent>();
    search->Initialize(type, false, false);
    app.Run(1.5f);
    EXPECT_EQ(cards->lastSeenLevels.empty(), type == MatchType::New);
    Destroy(search->object);
  }
}

TEST_F(Settlement, ThePullOfATruckSwellsInItsPlace) {
  for (const char* card : {"ui/cards/match_card", "ui/cards/hand_card", "ui/cards/rival_card"}) {
    Rect& pull = CopyObject(Template::Load(card))->GetInChildren<MatchCard>()->pull->GetRect();
    const vec2 position = pull.Middle();
    pull.SetScale(vec3(1.5f));
    EXPECT_EQ(pull.Middle(), position) << card;
  }
}

TEST_F(Settlement, TheTrucksRollInAgainIfTheSearchWasTooShortToSeeThem) {
  const auto open = [] { return CopyObject(Template::Load("ui/cards/find_opponent"))->Get<CanvasFindingOpponent>(); };
  for (const bool tooShort : {true, false}) {
    CanvasFindingOpponent *search = open(), *next = open();
    search->Initialize(MatchType::New, true, false);
    app.Run(tooShort ? 0.02f : 1);
    const Rect& truck = *Rect::Of(next->player.cards[0]->object);
    const float place = truck.At().x;
    next->ContinueFrom(*search);
    next->Initialize(MatchType::New, true, false);
    EXPECT_EQ(truck.At().x < place, tooShort);
    Destroy(search->object);
    Destroy(next->object);
  }
}

TEST_F(Settlement, ACancelledSearchSaysSo) {
  auto* search = CopyObject(Template::Load("ui/cards/find_opponent"))->Get<CanvasFindingOpponent>();
  search->Initialize(MatchType::Multiplayer, true, false);
  search->CancelMatchmaking();
  search->OnUpdate();
  EXPECT_TRUE(search->searchingText->object->Active());
}

TEST_F(Settlement, SimultaneousGuestsPlayOneSound) {
  CopyObject(Template::Load("audio_manager"))->KeepAcrossScenes();
  user->object->KeepAcrossScenes();
  Begin(MatchType::New);
  ASSERT_TRUE(StepUntil(app, [] { return Find<MatchScreen>() && Find<MatchScreen>()->CanSend(); }));
  MatchScreen& screen = *Find<MatchScreen>();
  const std::string hop = AudioManager::instance->Find("Match_Hop")->audioClip->path;
  int mostAtOnce = 0;
  for (; !screen.Over(); app.Step(0.05f)) {
    if (screen.CanSend())
      screen.Send(screen.Match()->Weakest(0));
    else
      screen.Hurry();
    mostAtOnce = std::max(mostAtOnce, Sound::CountPlaying(hop));
  }
  EXPECT_EQ(mostAtOnce, 1);
}

TEST_F(Settlement, MatchEndedIsRaisedAfterTheRewardsAreGranted) {
  static MatchSummary last;
  static int saved = 0;
  GameController::MatchEnded.Add([](const MatchSummary& summary) {
    last = summary;
    saved = UserData::Instance->TotalTrophies();
  });
  user->SetTotalTrophyAmount(50);
  Play(MatchType::New, MatchResult::Win);
  EXPECT_EQ(last.trophies, 30);
  EXPECT_EQ(saved, 80);
  EXPECT_GT(last.coins, 0);
}

TEST_F(Settlement, OpponentsHaveCompleteProfilesInEveryArena) {
  for (int i = 0; i < 300; ++i) {
    user->SetTotalTrophyAmount(i * 20);
    const MatchType types[] = {MatchType::New, MatchType::Coop, MatchType::Tutorial, MatchType::Tutorial2};
    const MatchType type = types[i % 4];
    match->currentArena = Arena::instance->GetArenaInfo(user->Arena());
    match->SetMatchType(type, -1);
    match->CreateOpponent(type);
    for (bool own : {true, false}) {
      std::set<int> ids;
      std::vector<std::string> kinds;
      for (const auto& [card, state] : match->GetMatchupRoster(own)) {
        ids.insert(card->id);
        kinds.push_back(card->type);
        EXPECT_GE(state.cardLevel, 0);
        EXPECT_LT(state.cardLevel, int(card->overall.size()));
      }
      EXPECT_EQ(ids.size(), 5u);
      EXPECT_EQ(kinds, (std::vector<std::string>{"Striker", "Forward", "RightWing", "LeftWing", "Midfield"}));
    }
    EXPECT_FALSE(OpponentProfile::Instance->nickname.empty());
    EXPECT_GE(OpponentProfile::Instance->trophies, 0);
  }
}

TEST_F(Settlement, LosingStreaksBringWeakerOpponents) {
  const auto levels = [&] {
    int sum = 0;
    for (const auto& [card, state] : match->GetMatchupRoster(false)) sum += state.cardLevel;
    return sum;
  };
  const auto average = [&] {  // total level of an opponent's trucks, averaged over 40 opponents
    int sum = 0;
    constexpr int opponents = 40;
    for (int i = 0; i < opponents; ++i) {
      match->CreateOpponent(MatchType::New);
      sum += levels();
    }
    return float(sum) / opponents;
  };
  user->SetTotalTrophyAmount(1200);
  const float usualAverage = average();
  for (int lost = 1; lost <= 4; ++lost) {
    Play(MatchType::New, MatchResult::Lose, 4);
    user->SetTotalTrophyAmount(1200);
    if (lost == 1) EXPECT_NEAR(average(), usualAverage, 3);
  }
  EXPECT_LT(average(), usualAverage - 5) << "two levels less on most trucks";
  Play(MatchType::New, MatchResult::Win, 4);
  user->SetTotalTrophyAmount(1200);
  EXPECT_NEAR(average(), usualAverage, 3);
}

TEST_F(Settlement, OpponentsNeverUseThePlayersAvatar) {
  for (int avatar : {0, 1}) {
    user->SetCurrentAvatar(avatar);
    for (int i = 0; i < 100; ++i) {
      match->CreateOpponent(i % 4 ? MatchType::New : MatchType::Tutorial2);
      EXPECT_NE(OpponentProfile::Instance->avatar, avatar);
    }
  }
}

TEST_F(Settlement, FewOpponentsOwnTheSeasonPass) {
  int owners = 0;
  for (int i = 0; i < 100; ++i) {
    match->CreateOpponent(MatchType::New);
    owners += OpponentProfile::Instance->isVip;
    match->AppendMatchHistory();
  }
  EXPECT_LT(owners, 30);
}

TEST_F(Settlement, OpponentsUseOnlyTrucksOfReachedArenas) {
  for (int trophies : {0, 50, 120, 250, 450, 750, 1100, 1500, 2000, 2600, 3300, 6000}) {
    user->SetTotalTrophyAmount(trophies);
    for (int i = 0; i < 50; ++i) {
      match->CreateOpponent(MatchType::New);
      const OpponentProfile& opponent = *OpponentProfile::Instance;
      for (const auto& [card, state] : match->GetMatchupRoster(false))
        EXPECT_LE(card->Arena(), opponent.arena)
            << card->name << " used by an opponent with this many trophies: " << opponent.trophies;
    }
  }
}

// Line-ups for opponents if content defines no trophy brackets.
TEST_F(Settlement, GeneratedLineUpsMatchThePlayersStrength) {
  LineUps& lineUps = *LineUps::Instance;
  OpponentProfile::Instance->arena = 9;
  int average = 0;
  for (const auto& [card, state] : lineUps.GetUserRoster()) average += card->CurrentOverall() / 5;
  // The difficulty shifts the target pull and the allowed range around it. From that range a card is picked at random.
  constexpr float byDifficulty = 5.4f, byChance = 5;
  for (float difficulty : {-3.f, 1.f, 3.f}) {
    const ValuedMatchup valued = lineUps.GenerateMatchup(difficulty);
    const MatchupList levelled = lineUps.GenerateMatchupLevel(difficulty);
    ASSERT_EQ(valued.size(), 10u);
    ASSERT_EQ(levelled.size(), 10u);
    for (size_t i = 5; i < 10; ++i) {
      EXPECT_EQ(valued[i].first->type, valued[i - 5].first->type);
      EXPECT_EQ(levelled[i].first->type, valued[i - 5].first->type);
      EXPECT_NEAR(valued[i].second, average, 2 * byDifficulty + byChance);
    }
  }
  EXPECT_EQ(lineUps.GenerateTutMatchup().size(), 10u);
  EXPECT_TRUE(LineUps::LoadLoadoutCatalog(MatchType::New, -1).empty()) << "content defines none";
}

TEST_F(Settlement, TheHistoryKeepsRecentMatchesAndSkipsDamagedOnes) {
  user->SetTotalTrophyAmount(1200);  // beginners all have the same trucks
  Play(MatchType::New, MatchResult::Win, 4);
  OpponentProfile::Instance->nickname = "Til~de";
  for (int i = 0; i < 60; ++i) {
    match->matchData.trophyDiff = i;
    match->AppendMatchHistory();
  }
  const auto newest = MatchHistoryFile::Newest(49);
  ASSERT_EQ(newest.size(), 49u);
  EXPECT_EQ(newest[0].trophyDiff, 59);
  EXPECT_EQ(newest[48].trophyDiff, 11);
  EXPECT_EQ(newest[0].opponentName, "Til~de");
  EXPECT_EQ(newest[0].playerTowerIDs.size(), 5u);
  EXPECT_NE(newest[0].opponentTowerIDs, newest[0].playerTowerIDs) << "both sides have their own trucks";
  auto* row = Canvas::Show(Template::Load("ui/cards/match_row"))->Get<DisplayedMatch>();
  for (const auto& [result, words] :
       {std::pair(MatchResult::Win, "Victory"), {MatchResult::Lose, "Defeat"}, {MatchResult::Draw, "Draw"}}) {
    MatchData shown = newest[0];
    shown.result = int(result);
    row->PopulateData(shown, cards->playerInfoStatic);
    EXPECT_EQ(row->MatchResult->Words(), words);
  }
  FileSave::SavePlain(Constants::FileType::History,
                      [] { return std::string(R"({"trophyDiff":7}~{"trophyDiff":8}~{"tro)"); });
  match->matchData.trophyDiff = 9;
  match->AppendMatchHistory();
  const auto mended = MatchHistoryFile::Newest(49);
  ASSERT_EQ(mended.size(), 3u);
  EXPECT_EQ(mended[0].trophyDiff, 9);
}

TEST_F(Settlement, AKillNeverSplitsStakeOrWin) {
  struct State {
    int coins, trophies, inArena, wins, chests;
  };
  const auto now = [] {
    UserData& record = *UserData::Instance;
    return State{record.FreemiumCurrency(), record.TotalTrophies(), record.ArenaTrophies()[0], record.WinCount(),
                 ChestSaveContainer::Instance()->NumOccupiedSlots()};
  };
  user->SetTotalTrophyAmount(60);
  user->SetFreemiumCurrency(1000);
  app.Step();
  ASSERT_TRUE(FileSave::SaveAll());

  constexpr int runs = 30;
  std::array<int, 3> seen{};  // how many runs saved nothing, only the start, or the whole match
  State before = now();
  float matchDuration = 30'000;  // duration of a match on this machine in microseconds, estimated from earlier runs
  for (int i = 0; i < runs || (!(seen[0] && seen[1] && seen[2]) && i < 10 * runs); ++i) {
    InAnotherRun(
        [&] {
          SetUp();
          user->SetDailyWinCount(0);  // only a limited number of wins per day pays coins
          app.Step();
          Begin(MatchType::New);
          app.Step();
          ::usleep(12'000 + useconds_t(matchDuration / 5));  // the busier the machine, the longer the match
          match->GameOverEconomyGrant(MatchResult::Win, 0, -1);
          app.Step();
          ::usleep(40'000);
        },
        int(matchDuration * Random::Range(0.f, 1.f)));
    Restart();
    ChestSaveContainer::Instance()->ReadChestDataFromMemory();
    const State after = now();
    const int coins = after.coins - before.coins, trophies = after.trophies - before.trophies;
    size_t stage = 0;
    if (after.wins > before.wins)
      stage = 2;
    else if (coins != 0)
      stage = 1;
    ++seen[stage];
    matchDuration *= stage == 2 ? 0.8f : 1.3f;
    if (stage == 0) EXPECT_EQ(trophies, 0) << i;
    if (stage == 1)
      EXPECT_TRUE(coins == -5 && trophies == -std::min(5, before.inArena)) << i << ": " << coins << " " << trophies;
    if (stage == 2) {
      EXPECT_TRUE(coins >= 25 && coins <= 35 && trophies >= 30 && trophies <= 40)
          << i << ": " << coins << " " << trophies;
      EXPECT_EQ(after.chests - before.chests, before.chests < 4) << i;
    }
    before = after;
  }
  EXPECT_TRUE(seen[0] && seen[1] && seen[2]) << seen[0] << " " << seen[1] << " " << seen[2];
}
