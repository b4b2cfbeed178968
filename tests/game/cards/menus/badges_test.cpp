#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/cards/menus/settings/DropDownPanel.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/windows/QvWindow.h"
#include "tests/game/cards/menus/MenuFixture.h"

namespace {

struct MenuBadges : MenuFixture {
  void SetUp() override {
    MenuFixture::SetUp();
    UserData::Instance->userDataInfo.firebaseUniqueId = "Ava";  // otherwise the form that asks for a name opens first
    UserData::Instance->userDataInfo.freemiumCurrency = 10'000;
    QvGameManager::Instance()->ForceConnCheckSuccess = true;
  }

  SceneObject& Part(const std::string& path) const { return *menus->object->Child(path); }
  bool IsShown(const std::string& badgePath) const {
    return Part(badgePath).Active() || (badgePath.starts_with(dropDown) && Part(badgePath).ActiveSelf());
  }
  void Open(StandardMenuPage page) {
    tabs->ChangePage(page);
    app.Run(1, 0.05f);
  }
  void Press(const std::string& button) {
    Part(button).Get<Button>()->Press();
    app.Run(0.6f, 0.05f);
  }
  void PressTab(const char* name) {
    for (Toggle* tab : FindAll<Toggle>())
      if (tab->object->name == name && tab->object->GetInParents<QvWindow>()) tab->Press();
    app.Run(0.3f, 0.05f);
  }
  void CloseWindows() {
    for (QvWindow* window : FindAll<QvWindow>()) window->CloseWindow();
    app.Run(0.6f, 0.05f);
  }

  static constexpr const char* dropDown = "View/TopBar/More";  // a drop-down list that stays closed in these tests
};

const std::string bar = "View/TopBar/", tabRow = bar + "Pages/Tabs/", column = "View/Pages/Content/Home/Column/";

}  // namespace

TEST_F(MenuBadges, DisappearOnceSeenAndStayAway) {
  const PlayerInfoStatic &newCard = Card(tacoTom), &upgradable = Card(lemonDrop);
  UserData& player = *UserData::Instance;
  const struct {
    const char* what;
    std::vector<std::string> badgePaths;  // badges that lead the player to it
    std::function<void()> notify, visit;
  } cases[] = {
      {"a new card",
       {tabRow + "CardsTab/Row/Icon/NewCards/Mark"},
       [&] { cards->AddCards(&newCard, 1); },
       [&] { menus->OpenStatsWindow(&newCard); }},
      {"an upgradable card",
       {tabRow + "CardsTab/Row/Icon/Grown"},
       [&] { cards->AddCards(&upgradable, 2); },
       [&] { cards->UpgradeAllPlayers(); }},
      {"a free deal", {tabRow + "ShopTab/Row/Icon/Alert"}, [] {}, [] { DailyDeals::Instance->ClaimFreeDeal(); }},
      {"tickets",
       {tabRow + "EventsTab/Row/Icon/Alert"},
       [&] { player.SetEventTickets(player.EventTickets() + 2); },
       [&] { Open(StandardMenuPage::Events); }},
      {"a friend's request",
       {tabRow + "FriendsTab/Row/Icon/Alert"},
       [&] { menus->SetNotification(NotifyOption::Friends, true); },
       [&] { Open(StandardMenuPage::Social); }},
      {"an avatar",
       {bar + "Profile/Alert"},
       [&] { menus->SetNotification(NotifyOption::Avatars, true); },
       [&] {
         Press(bar + "Profile");
         PressTab("Avatars");
       }},
      {"an emote",
       {bar + "Profile/Alert"},
       [&] { menus->SetNotification(NotifyOption::Emotes, true); },
       [&] {
         Press(bar + "Profile");
         PressTab("Emotes");
       }},
      {"what's new",
       {bar + "Settings/Alert", bar + "More/List/News/Alert"},
       [&] { menus->SetNotification(NotifyOption::UpdateNotes, true); },
       [&] { menus->object->GetInChildren<DropDownPanel>()->OpenUpdateNotes(); }},
      {"the daily reward",
       {column + "CheckIn/Alert"},
       [] {},
       [&] {
         menus->OpenDailyCheckInPopup();
         DailyCheckInRewardsHandler& days = DailyCheckInController::RewardsHandler();
         EXPECT_TRUE(days.RequestReward(days.Rewards()->rewards[0].uniqueID, 0));
       }},
      {"quests",
       {column + "Quests/Alert"},
       [] { QuestManager::NotifyQuests(true); },
       [&] {
         menus->OpenQuestDisplay();
         app.Run(1, 0.05f);
         for (const ActiveQuest& quest : std::vector(QuestManager::questTracker.activeQuests))
           if (quest.complete && !quest.redeemed) QuestManager::RedeemQuest(quest.questID);
       }},
  };
  OpenMenu();
  app.Run(3, 0.1f);
  EXPECT_FALSE(IsShown(column + "Quests/Alert")) << "there is nothing to collect yet";
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Open(StandardMenuPage::MainMenu);
    c.notify();
    app.Run(0.3f, 0.05f);
    for (const std::string& badgePath : c.badgePaths) EXPECT_TRUE(IsShown(badgePath)) << badgePath;
    Open(StandardMenuPage::Shop);
    Open(StandardMenuPage::MainMenu);
    for (const std::string& badgePath : c.badgePaths) EXPECT_TRUE(IsShown(badgePath)) << badgePath << ", not seen yet";
    c.visit();
    app.Run(1, 0.05f);
    CloseWindows();
    Open(StandardMenuPage::Shop);
    Open(StandardMenuPage::MainMenu);
    for (const std::string& badgePath : c.badgePaths) EXPECT_FALSE(IsShown(badgePath)) << badgePath;
  }
  OpenMenu();
  app.Run(3, 0.1f);
  for (const auto& c : cases)
    for (const std::string& badgePath : c.badgePaths)
      EXPECT_FALSE(IsShown(badgePath)) << c.what << ", after the menu was opened again: " << badgePath;
}

TEST_F(MenuBadges, DisabledWeeklyQuestsShowNoBadgeAndNoTab) {
  QuestManager::LoadQuestManagerData();
  QuestManager::ManagerData->disableWeeklyQuests = true;
  OpenMenu();
  menus->OpenQuestDisplay();
  app.Run(1, 0.05f);
  CloseWindows();
  EXPECT_FALSE(IsShown(column + "Quests/Alert")) << "the new quests have been seen";

  const auto finish = [&](QuestCategory category) {
    for (ActiveQuest& quest : QuestManager::questTracker.activeQuests)
      if (quest.questCategory == category) quest.SetProgress(quest.questTarget);
    QuestManager::CheckQuests(true);
    app.Run(0.3f, 0.05f);
  };
  finish(QuestCategory::Weekly);
  EXPECT_FALSE(IsShown(column + "Quests/Alert"));
  menus->OpenQuestDisplay();
  app.Run(1, 0.05f);
  const SceneObject* periods = Find<QuestsWindow>()->object->Child("Panel/Tabs");
  EXPECT_TRUE(periods->Child("Daily")->Get<Toggle>()->On());
  EXPECT_FALSE(periods->Child("Weekly")->ActiveSelf());
  CloseWindows();
  EXPECT_FALSE(IsShown(column + "Quests/Alert"));
  finish(QuestCategory::Daily);
  EXPECT_TRUE(IsShown(column + "Quests/Alert"));
}

TEST_F(MenuBadges, OnlyTheMostUsefulBadgeStandsOut) {
  OpenMenu();
  QuestManager::NotifyQuests(true);
  app.Run(3, 0.1f);
  const std::string day = column + "CheckIn/Alert", quests = column + "Quests/Alert";
  const auto standsOut = [&](const std::string& badgePath) {
    return IsShown(badgePath) && Part(badgePath).GetOrAdd<Group>()->alpha == 1;
  };
  EXPECT_FALSE(standsOut(quests)) << "the free basket is more useful";
  Find<FreeChestTimer>()->collectNotification->SetActive(false);
  EXPECT_TRUE(standsOut(quests));
  EXPECT_FALSE(standsOut(day));
  Part(quests).SetActive(false);
  EXPECT_TRUE(standsOut(day));
}

TEST(Badges, AreShownOnlyIfRequestedAndLive) {
  TestApp app;
  SceneObject* tab = new SceneObject("Tab");
  NotifiableBase* badge = tab->Add<NotifiableBase>();
  badge->notificationContainer = new SceneObject("Dot", tab);
  badge->Notify(false);
  badge->NotifyIfLive(true);
  EXPECT_FALSE(badge->IsNotified());
  badge->Notify(true);
  badge->NotifyIfLive(true);
  EXPECT_TRUE(badge->IsNotified());
  badge->NotifyIfLive(false);
  badge->NotifyIfLive(true);
  EXPECT_FALSE(badge->IsNotified()) << "it stays hidden until it is requested again";
}
