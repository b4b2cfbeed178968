#include "engine/platform/Input.h"
#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/arenas/road/ArenaRoadDisplay.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/home/HomeLineUp.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/windows/SceneChange.h"
#include "tests/game/cards/menus/MenuFixture.h"

namespace {

struct Pages : MenuFixture {
  void SetUp() override {
    MenuFixture::SetUp();
    // otherwise the form that asks for a name covers the pages
    UserData::Instance->userDataInfo.firebaseUniqueId = "Ava";
  }
};

bool InView(const SceneObject& page) { return std::abs(Rect::Of(&page)->Middle().x) < 1; }

// Swipes twice across the middle of a list. The second swipe begins before the list has stopped.
void SwipeTwice(TestApp& app, const KxScrollSnapBehaviour& list, float units) {
  const Canvas& canvas = *list.object->GetInParents<Canvas>();
  const vec2 middle = canvas.ToPixels(Rect::Of(list.object)->Middle());
  const vec2 way = (list.IsHorizontal() ? vec2(1, 0) : vec2(0, 1)) * units * canvas.Scale();
  for (int swipe = 0; swipe < 2; ++swipe) {
    constexpr int frames = 6;
    for (int i = 0; i <= frames; ++i) {
      Input::SetPointer(0, middle + way * (float(i) / frames), true);
      app.Step();
    }
    Input::SetPointer(0, Input::PointerPosition(), false);
    app.Run(0.1f);
  }
  app.Run(4);
}

}  // namespace

TEST_F(Pages, HomeHidesQuestsFromNewPlayersUntilNeeded) {
  const auto shown = [this](int matches, bool guided) {
    UserData::Instance->SetWinCount(matches);
    menus->HighlightQuests(guided);
    app.Run(0.1f);
    return menus->questButton->GetOrAdd<Group>()->alpha > 0;
  };
  OpenMenu();
  menus->SetNotification(NotifyOption::QuestRedeemable, false);
  EXPECT_FALSE(shown(1, false));
  EXPECT_TRUE(shown(1, true)) << "a guide points there";
  EXPECT_FALSE(shown(4, false));
  menus->SetNotification(NotifyOption::QuestRedeemable, true);
  EXPECT_TRUE(shown(2, false)) << "a quest can be collected";
  menus->SetNotification(NotifyOption::QuestRedeemable, false);
  EXPECT_TRUE(shown(2, false)) << "buttons must not move while the menu is open";
  OpenMenu();
  EXPECT_FALSE(shown(2, false));
  EXPECT_TRUE(shown(5, false));
  menus->questButton->Get<Button>()->interactable = false;
  app.Run(0.1f);
  EXPECT_LT(menus->questButton->Get<Group>()->alpha, 1) << "a disabled button is dimmed";
}

TEST_F(Pages, HomeShowsAReplacementInItsOwnSize) {
  cards->AddCards(&Card(tacoTom), 1);
  OpenMenu();
  ASSERT_TRUE(StepUntil(app, &HomeLineUp::IsVisible));
  Card(grillBill).SetLevel(5);
  InventoryDisplay::Instance->UpdateSelected(&Card(tacoTom), 0);
  app.Run(2);
  const auto& places = Find<HomeLineUp>()->places;
  const Image& truck = *std::ranges::find(places, Card(tacoTom).type, &HomeLineUp::Place::kind)->truck;
  EXPECT_EQ(truck.picture, AssetManager::GetSprite(Card(tacoTom).Picture()));
  EXPECT_FLOAT_EQ(truck.GetRect().Scale().x, PlayerInfoStatic::TruckSize(1));
}

TEST_F(Pages, HomeKeepsTheNextRewardWithinItsBar) {
  OpenMenu();
  const ArenaRoadDisplay& road = *Find<ArenaRoadDisplay>();
  for (const TrophyRewardInfo& reward : ArenaRoad::ArenaRoadData().Rewards()) {
    UserData::Instance->SetTotalTrophyAmount(reward.trophy - 1);
    const float middle = road.nextRewardRT->At().x, half = road.nextRewardRT->Size().x / 2;
    EXPECT_GE(middle, half) << reward.trophy;
    EXPECT_LE(middle, road.nextRewardBarRT->Extent().x - half) << reward.trophy;
    UserData::Instance->userDataInfo.trophyRewardsProgress.push_back(reward.uniqueID);
  }
}

// The selected tab, the page in view and the page that the menu reports always match, whichever page is missing.
TEST_F(Pages, TabsAndPagesMatchEvenIfAPageIsMissing) {
  constexpr int count = 5;
  for (int missing = -1; missing < count; ++missing) {
    if (missing >= 0) {
      std::vector<bool> live(count, true);
      live[missing] = false;
      MenuTutorialController::Instance()->SetOverrideMenuCanvasContent(live, 1);
    }
    OpenMenu();
    const size_t left = missing < 0 ? count : count - 1;
    ASSERT_EQ(tabs->pages.size(), left);
    EXPECT_EQ(tabs->buttons.size(), left);
    EXPECT_EQ(size_t(tabs->scrollSnapRect->PageCount()), left);
    if (missing >= 0) EXPECT_EQ(menus->NavBarButtonOf(StandardMenuPage(missing)), -1) << "no guide can point there";
    for (const StandardMenuPageManager::PageToggle& entry : tabs->pages) {
      tabs->ChangePage(entry.page);
      app.Run(2, 0.05f);
      EXPECT_EQ(menus->CurrentPage(), entry.page) << missing;
      for (const auto& other : tabs->pages) {
        EXPECT_EQ(other.toggle->On(), other.page == entry.page) << missing;
        EXPECT_EQ(InView(*other.content), other.page == entry.page) << missing << " " << other.content->name;
      }
    }
  }
}

TEST_F(Pages, TwoQuickSwipesEndOnExactlyOnePage) {
  OpenMenu();
  for (size_t from = 0; from < tabs->pages.size(); ++from)
    for (const float units : {-400.f, 400.f}) {
      tabs->ChangePage(tabs->pages[from].page);
      app.Run(2);
      SwipeTwice(app, *tabs->scrollSnapRect, units);
      const auto shown = std::ranges::count_if(tabs->pages, [&](const auto& page) { return InView(*page.content); });
      EXPECT_EQ(shown, 1) << "from page " << from << " by " << units;
      for (const auto& page : tabs->pages) EXPECT_EQ(page.toggle->On(), InView(*page.content)) << from;
    }
}

TEST_F(Pages, ListsDoNotSpringBackAfterASwipe) {
  OpenMenu();
  const auto page = [&](StandardMenuPage wanted) {
    tabs->ChangePage(wanted);
    return std::ranges::find(tabs->pages, wanted, &StandardMenuPageManager::PageToggle::page)->content.Get();
  };
  const std::function<SceneObject*()> cases[] = {
      [&] { return page(StandardMenuPage::Inventory); },
      [&] { return page(StandardMenuPage::Shop); },
      [&] {
        menus->OpenBattlePass();
        return menus->BattlePass()->object;
      },
  };
  for (const auto& open : cases) {
    const SceneObject* where = open();
    app.Run(3);
    const KxScrollSnapBehaviour& list = *where->GetInChildren<KxScrollSnapBehaviour>();
    const ScrollView& view = *list.Get<ScrollView>();
    const int along = list.IsHorizontal() ? 0 : 1;
    const float swiped = 300, end = list.IsHorizontal() ? 1 : 0;
    SwipeTwice(app, list, list.IsHorizontal() ? -swiped : swiped);
    EXPECT_TRUE(view.Offset()[along] > 2 * swiped || view.ScrollFraction()[along] == end) << list.object->Path();
    EXPECT_FALSE(list.IsLerping()) << list.object->Path();
  }
}

TEST_F(Pages, GamepadShoulderButtonsTurnPages) {
  OpenMenu();
  using enum StandardMenuPage;
  const std::pair<const char*, StandardMenuPage> presses[] = {
      {"Pad RB", Shop}, {"Pad RB", Events},   {"Pad RB", Social},    {"Pad RB", Social},    {"Pad LB", Events},
      {"Pad LB", Shop}, {"Pad LB", MainMenu}, {"Pad LB", Inventory}, {"Pad LB", Inventory}, {"Pad RB", MainMenu}};
  for (const float pause : {0.1f, 2.f})  // seconds between two presses; after 0.1 s the page is still moving
    for (const auto& [key, page] : presses) {
      Input::SetKey(key, true);
      app.Step();
      Input::SetKey(key, false);
      app.Run(pause, 0.05f);
      EXPECT_EQ(menus->CurrentPage(), page) << key;
    }
}

TEST_F(Pages, AQueuedPageOpensAfterTheNextPageChange) {
  OpenMenu();
  tabs->QueuePageChange(int(StandardMenuPage::Shop));
  tabs->ChangePage(StandardMenuPage::Inventory);
  app.Run(4, 0.05f);
  EXPECT_EQ(menus->CurrentPage(), StandardMenuPage::Shop);
  app.Run(2, 0.05f);
  EXPECT_EQ(menus->CurrentPage(), StandardMenuPage::Shop);
}

TEST_F(Pages, GuideFingersDisappearWithTheirStep) {
  OpenMenu();
  MenuTutorialController* guides = MenuTutorialController::Instance();
  const GuideTarget& target = menus->homeFingerPoint->Get<GuideFinger>()->Target();
  for (const StandardMenuPage page :
       {StandardMenuPage::Inventory, StandardMenuPage::MainMenu, StandardMenuPage::Events, StandardMenuPage::Shop}) {
    const int tab = menus->NavBarButtonOf(page);
    guides->AddTutorial("Tab", fmt::format(R"({{"TutorialID": "Tab{0}", "tutorialSteps": [{{
        "continueAction": "QuestRedeemed",
        "tutorialEvents": [{{"eventType": "HighlightTab", "eventParams": ["{0}"], "requiredAction": "Automatic"}}]}}]}})",
                                           tab));
    guides->StartTutorial(guides->AllTutorials().back(), 0);
    EXPECT_EQ(target.Part(), &menus->navBarButtons[tab]->GetRect()) << tab;
    guides->CheckContinueAction(MenuTutorialStep::QuestRedeemed);
    EXPECT_FALSE(target.IsSet()) << tab;
  }
}

TEST_F(Pages, AGuideToAPageThatIsOfflineEndsAtOnce) {
  std::vector<bool> live(5, true);
  live[size_t(StandardMenuPage::Events)] = false;
  OpenMenu();
  MenuTutorialController::Instance()->SetOverrideMenuCanvasContent(live, 1);
  OpenMenu();
  MenuTutorialController* guides = MenuTutorialController::Instance();
  guides->AddTutorial("Offline", R"({"TutorialID": "Offline", "tutorialSteps": [
      {"continueAction": "EventsClicked", "tutorialEvents": [
          {"eventType": "HighlightEvents", "requiredAction": "Automatic"},
          {"eventType": "DisplayMessage", "eventParams": ["Hello!"], "requiredAction": "Automatic"}]}]})");
  const size_t others = guides->CurrentEvents().size();
  guides->StartTutorial(guides->AllTutorials().back(), 0);
  EXPECT_EQ(guides->CurrentEvents().size(), others);
  EXPECT_NE(MenuTutorialMessage::OfMenu()->messageText->Words(), "Hello!") << "there is nothing to point at";
}

TEST_F(Pages, GuidesAreNotCancelledByTheirOwnSpeechBubble) {
  OpenMenu();
  MenuTutorialController* guides = MenuTutorialController::Instance();
  guides->AddTutorial("Talk", R"({"TutorialID": "Talk", "tutorialSteps": [
      {"continueAction": "QuestRedeemed", "cancelAction": "PopupClosed", "tutorialEvents": [
          {"eventType": "DisplayMessage", "eventParams": ["Hello!", "0", "0", "True"], "requiredAction": "Automatic"}]},
      {"continueAction": "QuestRedeemed"}]})");
  guides->StartTutorial(guides->AllTutorials().back(), 0);
  app.Run(1);
  guides->CheckContinueAction(MenuTutorialStep::QuestRedeemed);
  EXPECT_TRUE(guides->TutorialActive()) << "the second step follows";
}

TEST_F(Pages, SmallBasketsDoNotOpenWhileLeavingTheMenu) {
  QvGameManager::Instance()->ForceConnCheckSuccess = true;
  for (const bool leaves : {false, true}) {
    OpenMenu();
    ChestSaveContainer& chests = *ChestSaveContainer::Instance();
    ASSERT_TRUE(chests.AddChestToChestSlot(ChestSaveContainer::CreateChestSlotInfo(ChestType::WoodenChest, 0)));
    chests.Slot(0)->StartCountdown();
    app.Run(float(chests.Slot(0)->timeToOpen) - 0.2f);
    constexpr float fadeSpeed = 0.1f;  // change of the cover's opacity per second
    if (leaves) FadeToNewScene("Main", {0, 0, 0, 1}, fadeSpeed);
    app.Run(1);
    EXPECT_EQ(chests.Slot(0) != nullptr, leaves);
  }
}
