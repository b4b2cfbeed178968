#include "game/cards/record/chests/Chests.h"

#include "engine/draw/Texture.h"
#include "engine/platform/WebRequest.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/store/chests/ChestCardIcon.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/cards/store/chests/ChestMenuSlot.h"
#include "game/cards/store/chests/ChestOpenContainer.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/cards/store/chests/GoalChest.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/save/files/FileSerializer.h"
#include "services/Functions.h"
#include "tests/game/cards/CardFixture.h"

namespace {

constexpr float hour = 3600;

struct ChestsOfPlayer : CardFixture {
  ChestSaveContainer* chests = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    chests = (new SceneObject)->Add<ChestSaveContainer>();
  }
  bool Win(ChestType type) { return chests->AddChestToChestSlot(ChestSaveContainer::CreateChestSlotInfo(type, 0)); }
  ChestSlotInfo& At(int slot) { return *chests->Slot(slot); }
  static void Pass(double seconds) { Time::AdvanceFakeClock(seconds); }
  // Ends countdowns that have run out, as the chests in the menu do.
  void FinishCountdowns() {
    for (ChestSlotInfo& slot : chests->chestSlotInfos.slots)
      if (slot.IsCounting() && slot.TimeRemaining().ticks <= 0) slot.FinishCountdown();
  }
  static char Symbol(const ChestSlotInfo& slot) {
    if (slot.IsFree()) return '-';
    if (slot.readyToOpen) return '!';
    if (slot.IsQueued()) return 'q';
    return slot.IsCounting() ? 'c' : 'w';  // counting down, or waiting
  }
  std::string Slots() {
    std::string text;
    for (const ChestSlotInfo& slot : chests->chestSlotInfos.slots) text += Symbol(slot);
    return text;
  }
};

TEST_F(ChestsOfPlayer, EveryChestTypeHasANameAndAPicture) {
  std::set<int> kinds;
  const Json data = ParseJson(*AssetManager::Instance()->LoadChestData(), "chests");
  for (const Json& chest : data["chestsData"]) kinds.insert(chest["chestType"].get<int>());
  EXPECT_GT(kinds.size(), 10u);
  for (const int type : kinds) {
    const ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType(type));
    ASSERT_NE(chest, nullptr) << type;
    const std::string& name = chest->chestName;
    EXPECT_EQ(Chests::ChestName(*chest), name);
    for (const bool open : {false, true})
      EXPECT_NO_THROW(Texture::Load(Chests::GetChestSprite(chest->chestType, open))) << type;
    // The content lists chests by number, and the code lists pictures by ChestType. They have to agree.
    if (name.ends_with(" Chest"))
      EXPECT_EQ(Chests::GetChestSprite(chest->chestType),
                "cards/chests/" + name.substr(0, name.size() - 6) + "_closed");
  }
}

TEST_F(ChestsOfPlayer, ArenasWithoutAChestDefinitionUseAnEarlierOne) {
  Chests& catalogue = *Chests::Instance();
  EXPECT_EQ(catalogue.GetChestInfo(ChestType::GoldChest, 3)->arena, 3);
  EXPECT_EQ(catalogue.GetChestInfo(ChestType::GoldChest, 99)->arena, 8);
  EXPECT_EQ(catalogue.GetChestInfo(ChestType::LegendaryChest, 4)->arena, 0);
  EXPECT_EQ(catalogue.GetChestInfo(ChestType::SurpriseChest, 0), nullptr);
  EXPECT_EQ(Chests::GetChestNameFromType(ChestType::LegendaryDealChestII), "Legendary Deal Chest II");
  EXPECT_THROW(Chests::ParseChestType("Handbag"), std::invalid_argument);
}

TEST_F(ChestsOfPlayer, OnlyNewlyUnlockedCardsAreMarkedAsNew) {
  constexpr int melonMover = 3;  // rare cards begin at a higher level
  const struct {
    int card, copies;
    bool isNew;
  } cases[] = {{tacoTom, 1, true}, {melonMover, 3, true}, {melonMover, 1, false}, {lemonDrop, 4, false}};
  ChestInfo& chest = *Chests::Instance()->GetChestInfo(ChestType::SilverChest);
  for (const auto& c : cases) {
    cards->AddCards(&Card(c.card), c.copies);
    auto* opening = CopyObject(Template::Load("ui/cards/chest_opening"))->Get<ChestOpenContainer>();
    opening->OpenChest(ChestType::SilverChest, chest, {{&Card(c.card), c.copies}}, 0, 0, 0, ChestOrigin::Unassigned);
    opening->ShowQueuedCards();
    EXPECT_EQ(opening->cardNew->ActiveSelf(), c.isNew) << Card(c.card).name << " x" << c.copies;
    Destroy(opening->object);
  }
}

TEST_F(ChestsOfPlayer, ARingAnnouncesAnEpicOrLegendaryTruck) {
  auto* item = CopyObject(Template::Load("ui/cards/chest_item"))->Get<ChestCardIcon>();
  const std::pair<const char*, int> cases[] = {{"Common", 0}, {"Rare", 0}, {"Epic", 1}, {"Legendary", 1}};
  for (const auto& [rarity, rings] : cases) {
    item->SetIcon(rarity);
    item->StartParticles();
    const auto shown = std::ranges::count_if(item->object->Children(), &SceneObject::ActiveSelf);
    EXPECT_EQ(shown, 1 + rings) << rarity;
  }
}

TEST_F(ChestsOfPlayer, StarsFlyOutTogetherWithTheTruck) {
  constexpr int bassWhale = 30;  // epic trucks appear after a pause
  for (const int card : {lemonDrop, bassWhale}) {
    auto* opening = CopyObject(Template::Load("ui/cards/chest_opening"))->Get<ChestOpenContainer>();
    app.Step();
    opening->PresentCards({{&Card(card), 1}}, nullptr);
    const auto starsFly = [&] { return opening->PoppedParticle->Count() > 0; };
    EXPECT_EQ(starsFly(), card == lemonDrop);
    app.Run(0.7f);
    EXPECT_TRUE(starsFly()) << card;
    Destroy(opening->object);
  }
  auto* opening = CopyObject(Template::Load("ui/cards/chest_opening"))->Get<ChestOpenContainer>();
  app.Step();
  opening->PresentCards({{&Card(bassWhale), 1}}, nullptr);
  opening->ShowQueuedCards();
  EXPECT_GT(opening->PoppedParticle->Count(), 0) << "a tap ends the pause";
}

TEST_F(ChestsOfPlayer, ADoubleTapRevealsOnlyOneItem) {
  ChestInfo& chest = *Chests::Instance()->GetChestInfo(ChestType::SilverChest);
  auto* opening = CopyObject(Template::Load("ui/cards/chest_opening"))->Get<ChestOpenContainer>();
  app.Step();
  opening->OpenChest(ChestType::SilverChest, chest, {{&Card(lemonDrop), 4}, {&Card(grillBill), 3}}, 20, 2, 0,
                     ChestOrigin::Unassigned);
  for (const int left : {3, 2}) {
    opening->ShowQueuedCards();
    if (left == 3) opening->ShowQueuedCards();
    EXPECT_EQ(opening->ItemsLeft(), left);
    app.Run(2);
    EXPECT_EQ(opening->currencyCount->Words(), left == 3 ? "+20" : "+2");
    EXPECT_EQ(opening->currencyRain->icon, left == 3 ? "coin" : "gem");
  }
  for (const char* card : {"4x Lemon Drop", "3x Grill Bill"}) {
    opening->ShowQueuedCards();
    app.Run(2);
    EXPECT_EQ(opening->cardCountText->Words(), card);
    EXPECT_FALSE(opening->currencyCountObject->Active());
  }
}

TEST(ChestRarities, CombineTheListedRarities) {
  TestApp app;
  const int rare = int(CardType::Rare), three = rare | int(CardType::Common) | int(CardType::Epic);
  const std::pair<const char*, int> cases[] = {{R"({"cardsRarity": {"All": 1}})", int(CardType::All)},
                                               {R"({"cardsRarity": {"Common": 1, "Epic": 1}})", three},
                                               {R"({"cardsRarity": {}})", rare},  // keeps the previous rarities
                                               {"nothing of the kind", rare}};
  for (const auto& [json, types] : cases)
    EXPECT_EQ(int(Chests::ReadCardRarityData(json, CardType::Rare)), types) << json;
}

// The price falls with the time that is left.
TEST(ChestPrice, DependsOnTheRemainingTime) {
  const std::pair<float, int> cases[] = {{-1, 1}, {0, 1},     {14.98f, 2}, {15.02f, 4}, {30, 4},
                                         {60, 8}, {60.1f, 9}, {180, 16},   {1440, 100}};
  for (const auto& [minutes, gems] : cases) EXPECT_EQ(ChestSlotPrefab::GetCostToOpen(minutes), gems) << minutes;

  // Picnic chests, the first type, and the chests of guides are left out: they only take a few seconds.
  for (int kind = 1; kind < int(ChestType::TutorialLightningChestFirst); ++kind) {
    const ChestSlotInfo chest = ChestSaveContainer::CreateChestSlotInfo(ChestType(kind), 0);
    EXPECT_GE(chest.costToOpen, ChestSlotPrefab::GetCostToOpen(float(chest.timeToOpen) / 60))
        << "kind " << kind << " costs more once its countdown has started";
  }
}

TEST_F(ChestsOfPlayer, AWonChestTakesTheFirstFreeSlotAndSurvivesARestart) {
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(Win(ChestType::SilverChest));
  EXPECT_FALSE(Win(ChestType::GoldChest));
  EXPECT_TRUE(chests->SlotsFull());
  EXPECT_TRUE(chests->OpenChest(2, true));
  EXPECT_TRUE(Win(ChestType::GoldChest));
  EXPECT_EQ(At(2).chestId, int(ChestType::GoldChest));
  const auto picture = [](int place) {
    auto* view = CopyObject(Template::Load("ui/cards/chest_slot"))->Get<ChestSlotPrefab>();
    view->Initialize(place);
    return view->normalChestImage->picture->path;
  };
  EXPECT_NE(picture(1), picture(2)) << "each chest type has its own picture";
  At(1).StartCountdown();

  Restart();
  chests->chestSlotInfos = {};
  chests->ReadChestDataFromMemory();
  EXPECT_EQ(Slots(), "wcww");
  EXPECT_TRUE(At(2).loadedFromSave);
  ChestSaveContainer::SetChestsFromJson(R"({"slots": [{"slotId": 7, "chestId": 1}, {"slotId": 1, "chestId": 2}]})");
  EXPECT_EQ(Slots(), "-w--") << "slots that don't exist are ignored";
  ChestSaveContainer::SetChestsFromJson("{\"slots\": [{");
  EXPECT_EQ(Slots(), "----");

  const std::string path = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Chests);
  Files::Delete(path);
  std::filesystem::create_symlink(path, path);  // a link to itself, which can't be opened
  chests->ReadChestDataFromMemory();
  EXPECT_FALSE(Win(ChestType::GoldChest)) << "it couldn't be saved";
  for (const char* version : {"", ".old"}) Files::Delete(path + version);
  EXPECT_TRUE(Win(ChestType::GoldChest)) << "now it can be saved";
}

TEST_F(ChestsOfPlayer, QueuedChestsCountDownInOrder) {
  for (int i = 0; i < 4; ++i) Win(ChestType::SilverChest);  // three hours each
  At(0).StartCountdown();
  Pass(hour);
  for (const int slot : {1, 2}) At(slot).QueueChest();
  EXPECT_EQ(Slots(), "cqqw");
  EXPECT_EQ(chests->QueueNextChestStartTimeSeconds(), 8 * hour);
  for (const auto& [slot, gems] : {std::pair{0, 12}, {1, 18}, {2, 18}, {3, 18}}) {
    auto* view = (new SceneObject)->Add<ChestSlotPrefab>();
    view->Initialize(slot);
    EXPECT_EQ(view->GetCostToOpen(), gems) << "waiting in the queue doesn't raise the price";
  }

  At(1).FinishCountdown();  // bought before its turn, so only the chests queued behind it are ready sooner
  EXPECT_EQ(At(0).TimeRemainingInSeconds(), 2 * hour);
  EXPECT_EQ(At(2).TimeRemainingInSeconds(), 5 * hour);
  At(0).SpeedUpCountdown();
  EXPECT_EQ(At(0).TimeRemainingInSeconds(), 1.5f * hour);
  EXPECT_EQ(At(2).TimeRemainingInSeconds(), 4.5f * hour);
  At(2).SpeedUpCountdown();  // no effect, since its countdown hasn't started
  EXPECT_EQ(At(2).TimeRemainingInSeconds(), 4.5f * hour);

  Pass(1.5f * hour);
  FinishCountdowns();
  EXPECT_EQ(Slots(), "!!cw");
}

TEST_F(ChestsOfPlayer, TheChestWindowOffersOnlyPossibleActions) {
  for (int i = 0; i < 2; ++i) Win(ChestType::SilverChest);
  const auto visibleOptions = [&](int place) {
    auto* view = CopyObject(Template::Load("ui/cards/chest_slot"))->Get<ChestSlotPrefab>();
    view->Initialize(place);
    auto* window = CopyObject(Template::Load("ui/cards/chest_window"))->Get<ChestPurchaseWindow>();
    window->InitializeSlotChest(*Chests::Instance()->GetChestInfo(ChestType::SilverChest), 12, *view);
    std::string text;
    for (const auto& [part, word] : {std::pair{&window->startUnlockContainer, "unlock "},
                                     {&window->openNowContainer, "buy "},
                                     {&window->speedUpContainer, "sooner "},
                                     {&window->queueContainer, "queue "},
                                     {&window->shopPurchaseButton, "shop "}})
      if ((*part)->ActiveSelf()) text += word;
    Destroy(window->object);
    Destroy(view->object);
    return text;
  };
  EXPECT_EQ(visibleOptions(1), "unlock ");
  At(0).StartCountdown();
  EXPECT_EQ(visibleOptions(0), "buy sooner ");
  EXPECT_EQ(visibleOptions(1), "buy ");
  UserData::Instance->userDataInfo.isVip = true;
  EXPECT_EQ(visibleOptions(0), "buy ");
  EXPECT_EQ(visibleOptions(1), "buy queue ");
}

TEST_F(ChestsOfPlayer, CountdownsRecoverFromAClockThatWasAhead) {
  for (int i = 0; i < 2; ++i) Win(ChestType::SilverChest);
  Pass(1000 * 24 * hour);
  At(0).StartCountdown();
  At(1).QueueChest();
  Pass(-1000 * 24 * hour);
  for (int i = 0; i < 2; ++i) {
    chests->BeginQueue();
    EXPECT_EQ(Slots(), "cq--");
    EXPECT_EQ(At(0).TimeRemainingInSeconds(), (3 - i) * hour);
    EXPECT_EQ(At(1).TimeRemainingInSeconds(), (6 - i) * hour);
    Pass(hour);
  }
}

// Nothing changes if the device's clock is a day ahead or behind, or has just passed midnight.
TEST_F(ChestsOfPlayer, CountdownsUseTrustedTimeOnly) {
  const DateTime evening(2026, 3, 4, 23, 30, 0, TimeKind::Utc);
  Device::EditProfile().connectivity = Connectivity::Wifi;
  Time::SetFakeUtc(evening.Ticks());
  WebRequest::Serve(Functions::Address(), [&](const WebRequest&, const auto& reply) {
    reply({.body = std::to_string(int64_t(evening.UnixSeconds() * 1000))});
  });
  NetworkInfo& network = *NetworkInfo::Instance();
  network.networkedTime = true;
  EXPECT_FALSE(SeasonCalendar::TimeIsTrusted());
  network.StopRoutine();  // started before `networkedTime` was set, so it doesn't fetch the time
  app.Run(5, 0.1f);
  network.StartRoutine();
  ASSERT_TRUE(StepUntil(app, [] { return SeasonCalendar::TimeIsTrusted(); }));

  for (int i = 0; i < 2; ++i) Win(ChestType::SilverChest);
  At(0).StartCountdown();
  At(1).QueueChest();
  ChestSaveContainer::CheckForDailyChestReset();
  const int64_t reset = UserData::Instance->userDataInfo.nextDailyChestResetTicks;
  for (const double days : {1., -1., 40 / 1440., 0.}) {
    Time::SetFakeUtc(evening.AddDays(days).Ticks());
    FinishCountdowns();
    ChestSaveContainer::CheckForDailyChestReset();
    EXPECT_EQ(Slots(), "cq--") << days;
    EXPECT_NEAR(At(0).TimeRemainingInSeconds(), 3 * hour, 60) << days;
    EXPECT_NEAR(At(1).TimeRemainingInSeconds(), 6 * hour, 60) << days;
    EXPECT_EQ(UserData::Instance->userDataInfo.nextDailyChestResetTicks, reset) << days;
  }
}

TEST_F(ChestsOfPlayer, SlotTimersContinueWhileTheGameIsClosed) {
  const auto open = [&] {
    ChestMenuSlot* slot = (new SceneObject)->Add<ChestMenuSlot>();
    slot->chestSlotNum = 2;
    slot->minutesToWait = 90;
    app.Step();
    return slot;
  };
  ChestMenuSlot* first = open();
  first->SetTimeToOpen(GameClock::UtcNowTicks());
  first->SetTimerActive(true);
  Pass(hour / 2);
  ChestMenuSlot* next = open();
  EXPECT_TRUE(next->TimerActive());
  EXPECT_FALSE(next->readyToOpen);
  Pass(hour);
  app.Step();
  EXPECT_TRUE(next->readyToOpen);
}

// Whatever the player does, and in whatever order: each chest is opened once, at most one is counting down, and a queue
// never stops.
TEST_F(ChestsOfPlayer, NoChestIsLostOrOpenedTwice) {
  int won = 0, opened = 0;
  UserData& user = *UserData::Instance;
  const auto open = [&](int slot, bool ready) {
    const int before = user.TotalChests();
    if (chests->OpenChest(slot, ready)) ++opened;
    EXPECT_EQ(user.TotalChests(), before + 1);
  };
  for (int step = 0; step < 100'000; ++step) {
    const int place = Random::Range(0, 4);
    ChestSlotInfo* slot = chests->Slot(place);
    const bool anyCounting = chests->HasAnyCountdown();
    switch (Random::Range(0, 8)) {  // one for each case below
      case 0:
      case 1:
        won += Win(ChestType(Random::Range(0, 3)));
        break;
      case 2:
        if (slot && !anyCounting) slot->StartCountdown();
        break;
      case 3:
        if (slot && anyCounting) slot->QueueChest();
        break;
      case 4:  // bought
        if (!slot || slot->readyToOpen) break;
        if (slot->IsCounting()) slot->FinishCountdown();
        open(place, false);
        break;
      case 5:  // opened
        if (slot && slot->readyToOpen) open(place, true);
        break;
      case 6:  // sped up by an ad
        if (slot) slot->SpeedUpCountdown();
        break;
      case 7:
        Pass(Random::Range(1.f, 4 * hour));
        FinishCountdowns();
        if (step % 100 == 0) chests->ReadChestDataFromMemory();
    }
    int counting = 0, queued = 0;
    for (const ChestSlotInfo& each : chests->chestSlotInfos.slots) {
      counting += each.IsCounting() && !each.IsQueued() && each.TimeRemaining().ticks > 0;
      queued += each.IsQueued();
    }
    ASSERT_LE(counting, 1) << step << " " << Slots();
    ASSERT_TRUE(queued == 0 || counting == 1) << step << " " << Slots();
    ASSERT_EQ(won - opened, chests->NumOccupiedSlots());
  }
  EXPECT_GT(opened, 1000);
}

TEST_F(ChestsOfPlayer, SpecialCardsAreNotAddedToLaterChests) {
  ChestSlotInfo chest = ChestSaveContainer::CreateChestSlotInfo(ChestType::WoodenChest, 0);
  chest.specialCardGrantId = tacoTom;
  chest.specialCardGrantQuantity = 5;
  chests->AddChestToChestSlot(chest);
  const std::vector<int> before = Chests::Instance()->GetChestInfo(ChestType::WoodenChest, 0)->specialCardGrantQuantity;
  chests->OpenChest(0, true);
  EXPECT_FALSE(Card(tacoTom).IsLocked());
  EXPECT_EQ(Chests::Instance()->GetChestInfo(ChestType::WoodenChest, 0)->specialCardGrantQuantity, before);
}

TEST_F(ChestsOfPlayer, ChestsThatCannotBeOpenedStayInTheirSlot) {
  Win(ChestType::SurpriseChest);
  EXPECT_FALSE(chests->OpenChest(0, true)) << "unknown chest type";
  Win(ChestType::SilverChest);
  Destroy(cards->object);
  app.Step();
  EXPECT_FALSE(chests->OpenChest(1, true)) << "the player's cards can't be read";
  EXPECT_EQ(Slots(), "ww--");
}

TEST_F(ChestsOfPlayer, OnlyAFewChestsADayOpenAutomatically) {
  QvGameManager::Instance()->DailyChestUnlocks = 3;
  UserDataInfo& user = UserData::Instance->userDataInfo;
  EXPECT_TRUE(chests->CanClaimMoreChests());
  user.chestUnlocksToday = 2;
  for (int i = 0; i < 3; ++i) Win(ChestType::SilverChest);
  chests->OpenWaitingChests();
  EXPECT_EQ(Slots(), "-ww-");
  chests->OpenWaitingChests();
  EXPECT_EQ(Slots(), "-ww-") << "the limit is checked before a chest is removed";
  EXPECT_FALSE(chests->CanClaimMoreChests());
  Pass(24 * hour);
  chests->OpenWaitingChests();
  EXPECT_EQ(Slots(), "----");
  EXPECT_EQ(user.nextDailyChestResetTicks, GameClock::UtcNow().Date().AddDays(1).Ticks());
}

TEST_F(ChestsOfPlayer, CrowdPointsBuyWholeChestsOnly) {
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  const std::pair<int, int> cases[] = {{0, 0}, {23, 0}, {24, 1}, {75, 3}, {24 * 12, 10}};
  for (const auto& [points, most] : cases) {
    prefs.SetGoalTarget(points);
    EXPECT_EQ(Chests::GetMaxChests(ChestOrigin::GoalChest), most) << points;
    EXPECT_EQ(Chests::GetMaxChests(ChestOrigin::Shop), 0);
  }
  prefs.SetGoalTarget(75);
  GoalChest::RedeemAllGoalChests(false);
  EXPECT_EQ(prefs.GoalTarget(), 51) << "one chest is opened and paid for";
  GoalChest::RedeemAllGoalChests(true);
  EXPECT_EQ(prefs.GoalTarget(), 3);
  GoalChest::RedeemAllGoalChests(true);
  EXPECT_EQ(prefs.GoalTarget(), 3);
  const std::pair<int, const char*> labels[] = {
      {30, "Next In:\n\t30s"}, {90, "Next In:\n1m, 30s"}, {7500, "Next In:\n2h, 5m"}};
  for (const auto& [seconds, text] : labels) EXPECT_EQ(GoalChest::TimeText(seconds), text);
}

}  // namespace
