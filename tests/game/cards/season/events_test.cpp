#include "engine/interface/Canvas.h"
#include "engine/scene/Template.h"
#include "game/cards/collection/lineup/RosterSwapWindow.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/streets/PostGameUIController.h"
#include "game/cards/record/events/PlayerEvent.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/EventMatches.h"
#include "game/cards/season/events/EventRosterInventory.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/store/popups/CustomPopupDataHandler.h"
#include "game/cards/windows/QvButton.h"
#include "tests/InAnotherRun.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

struct Events : SeasonFixture {
  const SpecialEventInfo& Event(int picture) { return *SpecialEventsDataHandler::Instance()->GetEventInfo(picture); }
  void SetCurrencies(int gems, int tickets) {
    player->SetPremiumCurrency(gems);
    player->SetEventTickets(tickets);
  }
};

using enum EventEntry::Outcome;

TEST_F(Events, TheFirstEntryIsFreeOthersCostATicketOrGems) {
  const SpecialEventInfo& beach = Event(3);  // 20 gems or a ticket
  const struct {
    const char* name;
    int gems, tickets;
    EventEntry::Outcome outcome;
    int gemsAfter, ticketsAfter;
  } cases[] = {
      {"the first entry", 0, 1, Entered, 0, 1},
      {"a ticket", 50, 1, Entered, 50, 0},
      {"gems", 50, 0, Entered, 30, 0},
      {"neither", 19, 0, CannotPay, 19, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    SetCurrencies(c.gems, c.tickets);
    EXPECT_EQ(EventEntry::Enter(beach), c.outcome);
    EXPECT_EQ(player->PremiumCurrency(), c.gemsAfter);
    EXPECT_EQ(player->EventTickets(), c.ticketsAfter);
    EXPECT_EQ(player->HasStartedEvent(beach.eventTypeID), c.outcome == Entered);
    if (c.outcome == Entered) EXPECT_EQ(EventEntry::Enter(beach), Refused) << "only one entry at a time";
    player->FinishSpecialEvent(beach.eventTypeID, true);
  }

  SpecialEventInfo empty = beach;
  empty.eventRosters.clear();
  SetCurrencies(50, 0);
  EXPECT_EQ(EventEntry::Enter(empty), NoCards);
  EXPECT_EQ(player->PremiumCurrency(), 50) << "an event without cards costs nothing";
}

TEST_F(Events, LineUpsUseEventCardsThenThePlayersOwn) {
  SpecialEventInfo info{.uniqueID = "test", .validEventIds = {1, 2, 3, 4, 5, 6}, .commonLevel = 3};
  const auto cardsOf = [&](int preset = -1) {
    std::vector<int> ids;
    for (const CardAndLevel& card : EventEntry::BuildLineUp(info, preset).cards) ids.push_back(card.Item1->id);
    return ids;
  };
  EXPECT_EQ(cardsOf(), std::vector<int>()) << "this event provides no line-up";
  info.useEventRoster = true;
  EXPECT_EQ(cardsOf(), std::vector({1, 2, 3, 4, 5}));
  info.eventRosters = {{{10, 11, 12}}, {{20}}};
  EXPECT_EQ(cardsOf(0), std::vector({10, 11, 12, 1, 2}));
  EXPECT_EQ(EventEntry::BuildLineUp(info, 1).featured, std::vector({true, false, false, false, false}));

  info.rosterIncludesInventory = true;
  std::vector<int> own = {10, 11, 12};
  CardList line;
  for (const auto& [kind, places] : cards->roster()) line.insert(line.end(), places.begin(), places.end());
  for (size_t i = 3; i < line.size(); ++i) own.push_back(line[i]->id);
  EXPECT_EQ(own.size(), 5u);
  EXPECT_EQ(cardsOf(0), own) << "the player's own cards keep their slots";
}

TEST_F(Events, AMatchCountsAsLostUntilItIsWon) {
  const SpecialEventInfo& beach = Event(3);  // 4 wins or 2 losses
  const EventID kind = beach.eventTypeID;
  ASSERT_EQ(EventEntry::Enter(beach), Entered);
  const auto play = [&](MatchResult result) {
    player->OnSpecialEventGameStart(kind);
    player->OnSpecialEventGameOver(kind, result);
    return std::pair(player->SpecialEventWins(kind), player->SpecialEventLoses(kind));
  };
  EXPECT_EQ(play(MatchResult::Win), std::pair(1, 0));
  EXPECT_EQ(play(MatchResult::Draw), std::pair(1, 1));
  EXPECT_FALSE(player->HasFinishedEvent(kind));
  player->OnSpecialEventGameStart(kind);  // the game is closed during the match
  EXPECT_TRUE(player->HasFinishedEvent(kind));

  SetCurrencies(19, 0);
  EXPECT_FALSE(EventEntry::BuyRetry(beach));
  SetCurrencies(20, 0);
  EXPECT_TRUE(EventEntry::BuyRetry(beach));
  EXPECT_EQ(player->SpecialEventLoses(kind), 0);
  EXPECT_EQ(player->SpecialEventWins(kind), 1);
  SetCurrencies(100, 0);
  EXPECT_FALSE(EventEntry::BuyRetry(beach)) << "only one retry per entry";

  player->CheckSpecialEventUniqueID(kind, beach.uniqueID);
  EXPECT_TRUE(player->HasStartedEvent(kind));
  player->CheckSpecialEventUniqueID(kind, "next month");
  EXPECT_FALSE(player->HasStartedEvent(kind)) << "the next event has replaced it";
  SpecialEventInfo unlimited = beach;
  unlimited.maxRetries = -1;
  EXPECT_FALSE(EventEntry::BuyRetry(unlimited)) << "there is nothing to retry";
  player->CheckSpecialEventUniqueID(kind, beach.uniqueID);
  EXPECT_EQ(player->SpecialEventWins(kind), 1) << "progress is kept if only the clock was wrong";
}

TEST_F(Events, RewardChestsMatchTheCurrentArena) {
  const auto arena = [] { return SpecialEventsDataHandler::Instance()->GetRewards(2)->at(2).rewardArena; };
  EXPECT_EQ(arena(), 0);
  player->SetTotalTrophyAmount(1200);
  EXPECT_EQ(arena(), 4);
}

TEST_F(Events, MatchesCountWithoutTheMenu) {
  SceneObject* kept = new SceneObject("Kept");
  GameController* match = kept->Add<GameController>();
  kept->Add<EventMatches>();
  const SpecialEventInfo& mirror = Event(2);
  player->OnNewSpecialEventStarted(mirror);
  match->SpecialEventID = int(EventID::Mirror);

  const auto points = [&] { return player->GetEventPoints("202701"); };
  GameController::MatchEnded.Raise({.type = MatchType::SpecialEvent, .guests = 3});
  EXPECT_EQ(points(), 0) << "no point event is active on the 10th";
  int before = -1;
  for (int i = 0; i < 20; ++i) {
    const int truck = player->GetSpecialEventPlayerRoster(EventID::Mirror)->at(0).Item1->id;
    EXPECT_NE(truck, before) << "new trucks for every match";
    before = truck;
    GameController::MatchEnded.Raise({.type = MatchType::SpecialEvent});
  }

  SetDay(2027, 1, 16);
  GameController::MatchEnded.Raise({.type = MatchType::New, .guests = 3});
  GameController::MatchEnded.Raise({.type = MatchType::Multiplayer, .isCustom = true, .guests = 4});
  EXPECT_EQ(points(), 3);
  SetDay(2027, 1, 28);
  GameController::MatchEnded.Raise({.type = MatchType::New, .guests = 3});
  EXPECT_EQ(points(), 3) << "the event is over";
}

TEST_F(Events, InviteOnlyPlayersWhoHaveNeverEntered) {
  const auto invited = [] { return CustomPopupDataHandler::Instance().GetPopupToShow().prefabName; };
  player->SetTotalTrophyAmount(300);
  EXPECT_EQ(invited(), "PopupMirrorStreet");
  const SpecialEventInfo& mirror = Event(2);
  player->OnNewSpecialEventStarted(mirror);
  player->FinishSpecialEvent(mirror.eventTypeID, true);
  EXPECT_EQ(invited(), "");
}

TEST_F(Events, TheResultScreenShowsEventProgress) {
  GameController* match = (new SceneObject("Match"))->Add<GameController>();
  auto* result = Canvas::Show(Template::Load("ui/cards/result"))->Get<PostGameUIController>();
  ASSERT_EQ(EventEntry::Enter(Event(3)), Entered);  // 4 wins or 2 losses
  match->matchType = MatchType::SpecialEvent;
  match->SpecialEventID = int(EventID::Draft);
  match->currentArena = ArenaInfo{.betAmount = 10};  // left over from the previous match
  const struct {
    MatchResult outcome;
    PostGameUIController::EndState shown;
    const char* words;
  } cases[] = {
      {MatchResult::Win, PostGameUIController::Won, "Win 1 of 4. Your reward is waiting!"},
      {MatchResult::Lose, PostGameUIController::Lost, "Loss 1 of 2. You're still in!"},
      {MatchResult::Lose, PostGameUIController::Lost, "Loss 2 of 2. You're out!"},
      {MatchResult::Draw, PostGameUIController::Tie, "A tie counts as a loss: 1 of 2. You're still in!"},
      {MatchResult::Draw, PostGameUIController::Tie, "A tie counts as a loss: 2 of 2. You're out!"},
  };
  for (const auto& c : cases) {
    if (player->SpecialEventLoses(EventID::Draft) == 2) player->RetrySpecialEvent(EventID::Draft);
    player->OnSpecialEventGameStart(EventID::Draft);
    player->OnSpecialEventGameOver(EventID::Draft, c.outcome);
    result->MultiplayerGameOver(c.shown, 0, 0, 0, nullptr, false);
    EXPECT_EQ(result->eventProgress->Words(), c.words);
    EXPECT_EQ(result->resultAmount->Words(), "") << "nothing was staked";
    EXPECT_FALSE(result->trophiesContainer->Active());
  }
}

TEST_F(Events, PayForEachWinButFewerGemsThanTheyCost) {
  const auto& events = SpecialEventsDataHandler::Instance()->SpecialEventData();
  const Json all = ParseJson(*SpecialEventsDataHandler::LoadLocalEventData(), "SpecialEventsData");
  EXPECT_EQ(events.size(), all.at("specialEventInfos").size()) << "events without rewards are left out";
  const std::map<RewardType, int> gemsIfOwned = {{RewardType::Emote, UserData::duplicateEmoteGems},
                                                 {RewardType::Avatar, UserData::duplicateAvatarGems}};
  for (const auto& [picture, event] : events) {
    SCOPED_TRACE(event.info.uniqueID);
    EXPECT_EQ(int(event.rewards.size()), event.info.maxWins);
    EXPECT_NE(PlayerEvent::NameInReports(event.info.eventTypeID), "");
    int gems = 0;
    for (const EventRewardInfo& reward : event.rewards)
      gems += reward.Kind() == RewardType::Gem ? reward.amount : LookupOr(gemsIfOwned, reward.Kind(), 0);
    EXPECT_TRUE(gems > 0 && gems < event.info.eventCostGems) << gems;
  }
}

TEST_F(Events, TheCalendarRepeatsEveryYear) {
  SetDay(2028, 6, 5);
  const SpecialEventInfo& june = Event(8);
  EXPECT_EQ(june.uniqueID, "high_tide_2028_06") << "the first entry of each year is free";
  EXPECT_TRUE(june.IsActive());
  EXPECT_EQ(june.EventDescription().size(), 2u);
  EXPECT_EQ(DateTime(Event(7).startTime), DateTime(2029, 5, 1)) << "the event in May is over";

  SetDay(2028, 6, 16);
  PointEventController::LoadInfo();
  const PointEventInfo* week = PointEventController::InfoHandler().Info();
  ASSERT_TRUE(week);
  EXPECT_EQ(week->eventName, "Melon Month 2028") << "claims are stored under this name";
  EXPECT_EQ(week->EventName(), "Melon Month");
  EXPECT_EQ(week->eventId, 202806);
  EXPECT_EQ(week->EventDescription(), "Every guest you win over counts.");
}

TEST_F(Events, PointEventsFindTheNextReward) {
  SetDay(2027, 1, 16);
  PointEventController::LoadInfo();
  PointEventInfoHandler& event = PointEventController::InfoHandler();
  ASSERT_TRUE(event.IsEventActive());
  EXPECT_EQ(event.HighestRewardIndex(), 0) << "the first reward is free";
  player->GrantEventPoints("202701", 95);
  EXPECT_EQ(event.HighestReward().points, 90);
  ASSERT_TRUE(event.NextReward());
  EXPECT_EQ(event.NextReward()->points, 150);
  EXPECT_TRUE(event.IsRewardAvailable());
  EXPECT_FALSE(event.RequestReward(event.NextReward()->uniqueID)) << "not reached yet";
}

TEST_F(Events, TheLineUpWindowRecognisesEventCards) {
  const SpecialEventInfo& beach = Event(3);
  ASSERT_EQ(EventEntry::Enter(beach), Entered);
  EventRosterInventory* window = (new SceneObject("Roster"))->Add<EventRosterInventory>();
  window->Initialize(int(beach.eventTypeID), beach);
  const int card = beach.eventRosters[0].ids[1];
  EXPECT_TRUE(window->IsPlayerInEventRoster(card));
  EXPECT_TRUE(window->IsPlayerInEventRoster(card, 1));
  EXPECT_FALSE(window->IsPlayerInEventRoster(card, 0));
  EXPECT_TRUE(window->IsPlayerEventLocked(card));
  EXPECT_FALSE(window->IsPlayerInEventRoster(-1));
  Ref<SceneObject> second = new SceneObject("Second");
  second->Add<EventRosterInventory>();
  EXPECT_FALSE(second) << "only one window can exist";
  EXPECT_EQ(EventRosterInventory::Instance(), window);
}

TEST_F(Events, CardsAddedToAnEventLineUpAreUsed) {
  SpecialEventInfo beach = Event(3);
  ASSERT_EQ(EventEntry::Enter(beach), Entered);
  beach.eventRosters.clear();  // as in an event that leaves the choice to the player
  (new SceneObject("Roster"))->Add<EventRosterInventory>()->Initialize(int(beach.eventTypeID), beach);
  const auto cardOf = [&](size_t place) {
    return player->GetSpecialEventPlayerRoster(beach.eventTypeID)->at(place).Item1;
  };
  const PlayerInfoStatic* chosen = nullptr;
  for (const PlayerInfoStatic* card : cards->playerInfoStatic)
    if (card->type == cardOf(1)->type && card != cardOf(1)) chosen = card;

  std::vector<std::string> errors;
  SceneObject* canvas = CopyObject(Template::FromJson(
      ParseJson(R"({"with": {"Canvas": {}, "StandardUIController": {"playerPrefab": "/ui/cards/card"}}})"), "menu",
      errors));
  auto* window = CopyObject(Template::Load("ui/cards/roster_swap_window"), canvas)->Get<RosterSwapWindow>();
  window->eventWindow = true;
  window->Initialize(chosen);
  app.Step();
  window->inventoryItemContainer->AllInChildren<QvButton>().at(0)->Press();
  EXPECT_EQ(cardOf(1), chosen);
}

// Whenever the program is killed, a player who has paid 60 gems for an entry has the entry, and a player who has
// claimed its first reward has the 60 coins.
TEST_F(Events, AKillNeverLosesAPaidEntryOrReward) {
  const auto visit = [this] {
    const SpecialEventInfo& legends = Event(1);
    const EventID kind = legends.eventTypeID;
    player->FinishSpecialEvent(kind, true);
    app.Step();
    EventEntry::Enter(legends);
    app.Step();
    player->OnSpecialEventGameStart(kind);
    player->OnSpecialEventGameOver(kind, MatchResult::Win);
    player->RequestEventReward(kind, SpecialEventsDataHandler::Instance()->GetRewards(1)->front(), 1);
    app.Step();
  };
  constexpr int gems = 60'000, price = 60, coins = 60, kills = 50;
  SetCurrencies(gems, 0);
  player->SetFreemiumCurrency(0);
  visit();  // the first entry is free
  app.Step();
  ASSERT_TRUE(FileSave::SaveAll());

  int last = 1, claims = 1, before = 0;
  std::chrono::duration<double, std::micro> runTime{};  // 0 at first, so that the first run is not killed
  for (int i = 0; i < kills; ++i) {
    const auto start = std::chrono::steady_clock::now();
    InAnotherRun(
        [&] {
          SetUp();
          visit();
          ::usleep(30'000);
        },
        int(runTime.count() * i / kills));
    if (!i) runTime = std::chrono::steady_clock::now() - start;
    Restart();
    player = UserData::Instance.Get();
    const int entries = LookupOr(player->UserSpecialEventsHistory(), Event(1).uniqueID, 0);
    claims += entries > last && player->HasReceivedSpecialEventReward(EventID::Feature, 1);
    before += entries == last;
    last = entries;
    EXPECT_EQ(player->PremiumCurrency(), gems - price * (entries - 1)) << i;
    EXPECT_EQ(player->FreemiumCurrency(), coins * claims) << i;
  }
  EXPECT_TRUE(before > 0 && before < kills) << before << " of " << kills << " were killed before anything happened";
}

}  // namespace
