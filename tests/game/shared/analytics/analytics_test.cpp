#include "services/Analytics.h"

#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/shared/analytics/CMPDataAccess.h"
#include "game/shared/analytics/EventNames.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/StepUntil.h"

namespace {

void StartUp(TestApp& app) {
  App::Start();
  ASSERT_TRUE(StepUntil(app, [] {
    return QvGameManager::Available() &&
           QvGameManager::Instance()->remoteConfigInitialized() == RemoteConfigStatus::Success;
  }));
}

std::string Logged() { return Files::Read(Files::DataFolder() / "analytics.log").value_or(""); }

TEST(EventNames, AreTranslatedForTheService) {
  TestApp app;
  const auto translated = &FirebaseEventName::GetFirebaseEventFromAttributionPartnerEvent;
  EXPECT_EQ(translated("Level Complete"), "Level Complete") << "names don't change while there is no service";
  StartUp(app);
  const std::pair<std::string, std::string> cases[] = {
      {"Level Complete", "level_end"},      {"5Purchase", "purchase_5"},
      {"currency_grant", "currency_grant"}, {"level-complete", "levelcomplete"},
      {" _Odd Name", "odd_name"},           {"firebase_x", "invalid_event_prefix_scrubbed"},
      {"", "invalid_event_empty_name"},     {std::string(41, 'A'), std::string(40, 'A')}};
  for (const auto& [name, expected] : cases) EXPECT_EQ(translated(name), expected) << name;
}

TEST(PlayerStat, IsSentInOrderOnceTheServicesAreReady) {
  TestApp app;
  std::string asked;
  Object listener;
  StandardModule::PlayerStat::OnEventSent.Add(&listener, [&](const std::string& name) { asked += name + " "; });
  StandardModule::PlayerStat stat;
  for (const std::string name : {"first", "second"}) {
    stat.type = name;
    stat.SendFirebaseEvent(name);
  }
  stat.type = "changed afterwards";
  EXPECT_EQ(Logged().find("first"), std::string::npos);
  StartUp(app);
  app.Run(0.5f);
  stat.SendFirebaseEvent("third");
  app.Run(0.5f);
  const std::string sent = Logged();
  const size_t first = sent.find("\"type\":\"first\""), second = sent.find("\"type\":\"second\""),
               third = sent.find("\"event\":\"third\"");
  EXPECT_NE(third, std::string::npos) << sent;
  EXPECT_EQ(sent.rfind("\"event\":\"third\""), third) << "only the analytics service receives it";
  EXPECT_LT(first, second);
  EXPECT_LT(second, third);
  EXPECT_NE(asked.rfind("first second"), asked.find("first second"))
      << "OnEventSent has to be raised again when they are sent: " << asked;
}

TEST(PlayerStat, SendsOnlyChosenEventsToTheAttributionService) {
  TestApp app;
  StartUp(app);
  bool& all = QvGameManager::Instance()->sendExcludedEventsToAdjust;
  const struct {
    const char* event;
    bool everything, told;
  } cases[] = {{"Level Complete", false, false}, {"currency_grant", false, true}, {"Level Complete", true, true}};
  for (const auto& c : cases) {
    all = c.everything;
    StandardModule::PlayerStat().SendEvent(c.event);
    app.Run(0.5f);
    const std::string log = Logged();
    const std::string token = AdjustEventTokenProvider::Instance().GetEventToken(c.event);
    EXPECT_EQ(log.find(R"("attribution","event":")" + token) != std::string::npos, c.told) << c.event;
    EXPECT_NE(log.find(fmt::format(R"("engine","event":"{}")", c.event)), std::string::npos);
  }
}

TEST(CrashLog, HasEveryLineOnce) {
  TestApp app;
  QvDebug::Install();
  LogWarning("puddle");
  std::thread([] { LogWarning("pothole"); }).join();
  FirebaseLog::Error("gravel");
  app.Step();
  const std::string log = Files::Read(Files::DataFolder() / "crash.log").value_or("");
  for (const char* line : {"[W] puddle\n", "[W] [Threaded] pothole\n", "[E] gravel\n",
                           "REPORT gravel @ CrashLog_HasEveryLineOnce_Test:TestBody:", " @ testing::Test:Run:0 @ "})
    EXPECT_NE(log.find(line), std::string::npos) << line << " in " << log;
  for (const char* word : {"puddle", "pothole"}) EXPECT_EQ(log.find(word), log.rfind(word)) << log;
}

TEST(Consent, IsGrantedByThePlayerOrWhereNotRequired) {
  TestApp app;
  using Status = Consent::Status;
  const struct {
    Status status;
    const char* purposes;
    bool granted;
  } cases[] = {{Status::Unknown, "1", false},
               {Status::NotRequired, "", true},
               {Status::Required, "", false},
               {Status::Obtained, "0", false},
               {Status::Obtained, "1", true}};
  int n = 0;
  for (const auto& c : cases) {
    QvFirebaseController::SetConsent(c.status, c.purposes);
    const std::string event = fmt::format("event{}", n++);
    Analytics::Log(event);
    const std::string log = Logged();
    EXPECT_EQ(log.find(event) != std::string::npos, c.granted) << event;
  }
}

}  // namespace
