#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/UpgradeAll.h"
#include "game/cards/collection/exchange/ExchangeController.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "tests/game/cards/CardFixture.h"

namespace {

// The page with the player's cards, on a canvas without the rest of the menu.
struct CardPage : CardFixture {
  SceneObject* canvas = nullptr;
  InventoryDisplay* page = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    std::vector<std::string> errors;
    canvas = CopyObject(Template::FromJson(ParseJson(R"({"with": {"Canvas": {"least": [1920, 1080]},
        "StandardUIController": {"playerPrefab": "/ui/cards/card", "statsWindowPrefab": "/ui/cards/stats_window",
                                 "contentContainer": "Windows"}},
        "children": [{"name": "Windows", "stretch": true}]})"),
                                           "menu", errors));
    EXPECT_EQ(errors, std::vector<std::string>());
    page = CopyObject(Template::Load("ui/cards/menu_cards"), canvas)->Get<InventoryDisplay>();
    for (int i = 0; i < 10; ++i) app.Step();
  }
  // The names of all cards of a type, in the order on the page. Cards that the player doesn't own yet are in brackets.
  std::string Row(const std::string& kind) const {
    std::string names;
    for (const PlayerPrefab* tile : page->object->AllInChildren<PlayerPrefab>())
      if (tile->playerInfo->type == kind)
        names += tile->playerInfo->IsLocked() ? "[" + tile->playerInfo->name + "] " : tile->playerInfo->name + " ";
    return names;
  }
};

TEST_F(CardPage, ShowsOwnedCardsFirst) {
  const size_t all = cards->playerInfoStatic.size();
  EXPECT_EQ(page->acquiredPlayerInstances.size(), 5u);
  EXPECT_EQ(page->unacquiredPlayerInstances.size(), all - 5);
  cards->AddCards(&Card(chipShip), 1);
  app.Run(0.1f);
  EXPECT_TRUE(Row("Striker").starts_with("Grill Bill Chip Ship [")) << Row("Striker");
  EXPECT_EQ(page->acquiredPlayerInstances.size(), 6u);
  const std::vector<PlayerPrefab*> tiles = page->object->AllInChildren<PlayerPrefab>(Inactive::Include);
  EXPECT_EQ(tiles.size(), all) << "the tiles are reused";
  page->ChangeSortMode();
  EXPECT_EQ(page->SortMode(), InventoryDisplay::InventorySortMode::ArenaDescending);
  EXPECT_TRUE(Row("Striker").starts_with("Chip Ship Grill Bill [")) << Row("Striker");
}

TEST_F(CardPage, SortingKeepsTheCardsVisible) {
  Rect::Of(page->scrollSnap->object)->SetInset({0, 500, 0, 104});  // has the same effect as a longer list
  app.Run(0.1f);
  page->ChangeSortMode();
  app.Run(0.1f);
  EXPECT_EQ(page->object->GetInChildren<PlayerPrefab>()->Get<Group>()->alpha, 1);
}

TEST_F(CardPage, PutsACardIntoTheLineUp) {
  cards->AddCards(&Card(tacoTom), 1);
  page->UpdateSelected(&Card(tacoTom), 0);
  EXPECT_TRUE(Card(tacoTom).IsSelected());
  EXPECT_FALSE(Card(grillBill).IsSelected());
  const struct {
    int requested, selected;
  } cases[] = {{1, 1}, {3, 1}, {7, 0}, {2, 2}, {-1, 0}};  // line-up 3 requires the season pass
  for (const auto& each : cases) {
    page->SetSelectedRoster(each.requested);
    EXPECT_EQ(cards->selectedRoster(), each.selected) << each.requested;
  }
  UserData::Instance->UnlockBattlePass(true);
  page->SetSelectedRoster(3);
  EXPECT_EQ(cards->selectedRoster(), 3);
  UserData::Instance->UnlockBattlePass(false);
  EXPECT_EQ(cards->selectedRoster(), 0) << "without the season pass, the first line-up is used";
  page->SetSelectedRoster(1);
  EXPECT_TRUE(Card(grillBill).IsSelected()) << "changing one line-up doesn't affect the others";
  Restart();
  EXPECT_EQ(cards->rosters[0].at("Striker")[0], &Card(tacoTom));
}

TEST_F(CardPage, UpgradesRaiseTheShownPullOfTheLineUp) {
  StandardUIController::Instance()->rosterPrefab = Template::Load("ui/cards/roster");
  page->ChangeSortMode();
  app.Run(0.1f);
  const auto pull = [this] { return page->rosterSection->pullText->Words(); };
  EXPECT_EQ(pull(), "150");
  UserData::Instance->SetFreemiumCurrency(10'000);
  for (int id : {lemonDrop, grillBill}) cards->AddCards(&Card(id), 8);
  cards->UpgradePlayer(&Card(lemonDrop));
  EXPECT_EQ(pull(), "152");
  cards->UpgradeAllPlayers();
  EXPECT_EQ(pull(), "158");
}

TEST_F(CardPage, ATruckKeepsItsSizeIfItIsTouchedWhileItLands) {
  StandardUIController::Instance()->rosterPrefab = Template::Load("ui/cards/roster");
  page->ChangeSortMode();
  app.Run(0.1f);
  cards->AddCards(&Card(tacoTom), 1);
  page->UpdateSelected(&Card(tacoTom), 0);
  page->rosterSection->ShowNewSlot(&Card(tacoTom));
  app.Run(0.3f);
  const auto tiles = page->rosterSection->object->AllInChildren<PlayerPrefab>();
  const auto tile = std::ranges::find(tiles, &Card(tacoTom), &PlayerPrefab::playerInfo);
  ASSERT_NE(tile, tiles.end());
  EXPECT_NE((*tile)->transform->Scale().x, 1);
  QvButton* button = (*tile)->Get<QvButton>();
  button->OnPointerExit({});
  EXPECT_EQ(button->StartScale(), 1);
}

TEST_F(CardPage, UpgradeAllShowsTheNumberOfUpgrades) {
  StandardUIController::Instance()->rosterPrefab = Template::Load("ui/cards/roster");
  UserData::Instance->SetExperiencePoints(110);  // with fewer, the button is still locked
  page->ChangeSortMode();
  app.Run(0.1f);
  for (int copies : {2, 5}) cards->AddCards(&Card(lemonDrop), copies);
  EXPECT_EQ(page->rosterSection->object->GetInChildren<UpgradeAll>()->totalUpgrades->Words(), "2");
}

TEST_F(CardPage, ExchangeTilesHideTheBarOfMaxLevelCards) {
  Card(lemonDrop).SetLevel(Card(lemonDrop).GetMaxLevel() - 1);
  auto* tile = CopyObject(Template::Load("ui/cards/exchange_tile"), canvas)->Get<ExchangePlayerPrefab>();
  tile->SetPlayer(&Card(lemonDrop), nullptr, 4);
  EXPECT_FALSE(tile->object->GetInChildren<PlayerPrefab>()->levelProgressBar->ActiveSelf());
}

TEST_F(CardPage, TheBarsOfACardEndAtTheirValue) {
  StatsWindow* window = CopyObject(Template::Load("ui/cards/stats_window"), canvas)->Get<StatsWindow>();
  window->Initialize(&Card(lemonDrop));
  app.Run(2, 0.05f);
  const Slider& bar = *window->overall->progressGraphic;
  EXPECT_FLOAT_EQ(bar.Value(), window->overall->Current_targetProgress);
  window->SetOverall();
  EXPECT_FLOAT_EQ(bar.Value(), window->overall->Current_targetProgress) << "starts from zero again";
}

TEST_F(CardPage, TheCardWindowSaysWhatAnUpgradeNeeds) {
  const auto status = [this](int id) {
    StatsWindow* window = CopyObject(Template::Load("ui/cards/stats_window"), canvas)->Get<StatsWindow>();
    window->Initialize(&Card(id));
    const std::string words = window->cardStatus->Words() + (window->upgradeContainer->ActiveSelf() ? " +" : "");
    Destroy(window->object);
    return words;
  };
  EXPECT_EQ(status(tacoTom), "Found in arena 1 and above");
  cards->AddCards(&Card(tacoTom), 2);
  EXPECT_EQ(status(tacoTom), "Collect 1 more to upgrade! +");
  cards->AddCards(&Card(tacoTom), 1);
  EXPECT_EQ(status(tacoTom), " +");
  cards->AddCards(&Card(tacoTom), 0, 9);
  EXPECT_EQ(status(tacoTom), "Max Level");
}

struct CardRewards : CardPage {
  RewardPopup* popup = nullptr;
  std::string called;

  void SetUp() override {
    CardPage::SetUp();
    popup = CopyObject(Template::Load("ui/cards/reward_popup"), canvas)->Get<RewardPopup>();
    popup->object->SetActive(false);
  }
  Action<> Answer(const char* name) {
    return [this, name] { called += name; };
  }
  std::string ShownRewards() const {
    std::string cards;
    for (const RewardPopupPlayerCard* card : popup->object->AllInChildren<RewardPopupPlayerCard>())
      cards += card->tile->playerInfo->name + " " + card->cardCount->Words() + ", ";
    for (const Ref<Text>& money : {popup->coinCount, popup->gemCount, popup->eventTicketCount})
      if (money->Active()) cards += money->Words() + " ";
    return popup->titleText->Words() + ": " + cards;
  }
};

TEST_F(CardRewards, RewardsOfOneFrameShareAPopup) {
  popup->SetRewardPopupContents({{&Card(grillBill), 2}}, 100, 7, 0, "X", Answer("first "));
  popup->SetRewardPopupContents({{&Card(grillBill), 1}, {&Card(7), 1}}, 50, 0, 2, "Y", Answer("second "));
  app.Run(1);
  EXPECT_EQ(ShownRewards(), "REWARD: Sundowner x1, Grill Bill x3, 150 7 2 ") << "the rarest card comes first";
  popup->SetRewardPopupContents({{&Card(7), 1}}, 5, 0, 0, "Z", Answer("third "));
  app.Run(1);
  EXPECT_EQ(ShownRewards(), "Z: Sundowner x1, 5 ") << "earlier rewards are no longer shown";
  EXPECT_EQ(called, "");
  popup->OnOkButtonClick();
  EXPECT_EQ(called, "") << "callbacks run only after the popup has closed";
  app.Run(1);
  EXPECT_EQ(called, "first third ") << "the callback of the popup that was replaced runs, too";
  EXPECT_FALSE(popup->object->Active());
  EXPECT_FALSE(RewardPopup::popupActive);
}

TEST_F(CardRewards, OnlyUnlockedCardsAreShownAsNew) {
  UserData::Instance->SetFreemiumCurrency(1000);
  const auto showsAsNew = [this] {
    app.Run(1);
    const Ref<SceneObject>& badge = popup->object->GetInChildren<RewardPopupPlayerCard>()->tile->newCardBadge;
    return badge && badge->ActiveSelf();
  };
  cards->AddCards(&Card(tacoTom), 1 + Card(tacoTom).GetUpgradeCardCost());
  popup->SetRewardPopupContents({{&Card(tacoTom), Card(tacoTom).CardCount() + 1}});
  EXPECT_TRUE(showsAsNew());
  cards->UpgradeAllPlayers();
  popup->SetUpgradedAllPopupContents({{&Card(tacoTom), 1}});
  EXPECT_FALSE(showsAsNew());
}

}  // namespace
