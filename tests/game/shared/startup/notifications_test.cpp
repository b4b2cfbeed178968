#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/PushMessages.h"
#include "tests/InAnotherRun.h"
#include "tests/StepUntil.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Messages : PlayerFixture {
  NotificationsManager* messages = nullptr;
  QvGameManager* manager = nullptr;
  void SetUp() override {
    SceneObject* object = new SceneObject("Manager");
    messages = object->Add<NotificationsManager>();
    manager = object->Add<QvGameManager>();
    PlayerFixture::SetUp();
  }
  // Hours from now to each reminder
  std::vector<int> Planned() const {
    std::vector<int> hours;
    for (const Notification& n : Notifications::Scheduled())
      hours.push_back(int(std::lround((n.time - DateTime::UtcNow()).TotalHours())));
    return hours;
  }
};

TEST_F(Messages, RemindersStartOncePermissionIsGranted) {
  Notifications::Schedule({.time = DateTime::UtcNow()});
  app.Step();
  messages->Initialize({}, true);
  EXPECT_TRUE(Notifications::Displayed().empty()) << "notifications that were already shown are removed";
  EXPECT_TRUE(Planned().empty());
  manager->tipLocTags = {"txtTip1", "txtTip2", "txtTip3"};
  messages->RequestNotificationPermissions({}, {});
  SystemDialog::Answer(1);
  EXPECT_EQ(Planned(), (std::vector<int>{26, 48, 72}));
  GameClock::advancingDays = 1;  // the device's clock is a day behind
  messages->MissYouNotification();
  GameClock::advancingDays = 0;
  EXPECT_EQ(Planned(), (std::vector<int>{26, 48, 72})) << "they replace the earlier ones and use the device's clock";
  EXPECT_EQ(Notifications::Scheduled()[0].title, Device::productName);
  for (const size_t day : {0, 1, 2})
    EXPECT_EQ(Notifications::Scheduled()[day].text, SayTagged("txtTip" + std::to_string(day + 1), ""));
  QvPrefs::SetInt("Energy", *Notifications::Scheduled()[0].id);  // came with the save data from another device
  messages->CancelNotification("Energy");
  EXPECT_EQ(Planned().size(), 3u);
}

TEST_F(Messages, ThreeRemindersADayIfThereAreEnoughTips) {
  Device::EditProfile().systemVersion = 32;  // allows notifications without asking
  manager->tipLocTags = std::vector<std::string>(12, "txtTip1");
  manager->showNightNotifs = manager->showEveningNotifs = manager->showLunchNotifs = true;
  const double hour = DateTime::UtcNow().TimeOfDay().TotalHours();
  const auto at = [&](double wanted) { Time::AdvanceFakeClock(std::fmod(24 + wanted - hour, 24) * 3600); };
  at(10);
  messages->Initialize({}, true);
  const std::vector<int> planned = Planned();
  ASSERT_EQ(planned.size(), 12u);
  EXPECT_EQ(std::vector<int>(planned.begin() + 9, planned.end()), (std::vector<int>{8, 11, 3}))
      << "at 17:30, 20:30 and 12:30";
  Notifications::CancelAll();
  Time::AdvanceFakeClock(8 * 3600);
  messages->MissYouNotification();
  ASSERT_EQ(Planned().size(), 10u) << "reminders for this evening are skipped";
  EXPECT_EQ(Planned().back(), 22);
}

TEST(Notifications, AreStillScheduledInTheNextRun) {
  TestApp app;
  InAnotherRun([&] {
    for (const int days : {1, 2}) Notifications::Schedule({.time = DateTime::UtcNow().AddDays(days)});
  });
  Time::AdvanceFakeClock(30 * 3600);
  EXPECT_EQ(Notifications::Displayed().size(), 1u) << "one of them was shown in the meantime";
  EXPECT_EQ(Notifications::Scheduled().size(), 1u);
}

TEST(PushMessages, InvalidGrantValuesAreIgnored) {
  TestApp app;
  Device::EditProfile().systemVersion = 32;
  App::Start();
  ASSERT_TRUE(
      StepUntil(app, [] { return QvGameManager::Available() && !QvGameManager::Instance()->fcmToken.empty(); }));
  const auto& grant = QvGameManager::Instance()->fcmGrantInfo;
  const auto send = [&](std::map<std::string, std::string> data) {
    PushMessages::Inject({"Hello", "There", std::move(data)});
    app.Step();
  };
  send({{"CarID", "3"}});
  send({{"Coins", "500"}, {"Gems", "many"}, {"CarPartLevel", "99999999999"}, {"CarPartName", "Engine"}});
  send({});
  send({{"Page", "news"}});  // a plain reminder doesn't remove the grant
  ASSERT_TRUE(grant);
  EXPECT_EQ(grant->coins, 500);
  EXPECT_EQ(grant->gems, 0);
  EXPECT_EQ(grant->carID, -1);
  EXPECT_EQ(grant->carPartLevel, 0);
  EXPECT_EQ(grant->carPartName, "Engine");
  send({{"Gems", "20"}});
  EXPECT_EQ(grant->gems, 20);
  EXPECT_EQ(grant->coins, 0);
}

}  // namespace
