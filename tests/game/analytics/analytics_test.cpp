#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/analytics/EventNames.h"
#include "game/analytics/PlayerStat.h"
#include "game/startup/QvGameManager.h"
#include "tests/StepUntil.h"

namespace {

TEST(EventNames, BecomeThoseOfTheService) {
  const std::pair<std::string, std::string> cases[] = {
      {"Level Complete", "level_end"}, {"5Purchase", "purchase_5"},       {"currency_grant", "currency_grant"},
      {"level-complete", "levelcomplete"}, {" _Odd Name", "odd_name"},    {"firebase_x", "invalid_event_prefix_scrubbed"},
      {"", "invalid_event_empty_name"},    {std::string(41, 'A'), std::string(40, 'A')}};
  for (const auto& [name, expected] : cases)
    EXPECT_EQ(FirebaseEventName::GetFirebaseEventFromAttributionPartnerEvent(name), expected) << name;
}

TEST(PlayerStat, WaitsForTheServicesAndGoesOutInOrder) {
  TestApp app;
  std::vector<std::string> early{"first", "second"};
  StandardModule::PlayerStat stat;
  for (const std::string& name : early) {
    stat.type = name;
    stat.SendFirebaseEvent(name);
  }
  stat.type = "changed afterwards";
  const auto log = [] { return Files::Read(Files::DataFolder() / "analytics.log").value_or(""); };
  EXPECT_EQ(log().find("first"), std::string::npos);
  App::firstScene = "first";
  App::Start();
  ASSERT_TRUE(StepUntil(app, [] { return QvGameManager::Available() && QvGameManager::Instance()->remoteConfigInitialized() == RemoteConfigStatus::Success; }));
  app.Run(0.5f);
  stat.SendFirebaseEvent("third");
  app.Run(0.5f);
  const std::string sent = log();
  const size_t first = sent.find("\"type\":\"first\""), second = sent.find("\"type\":\"second\""), third = sent.find("\"event\":\"third\"");
  EXPECT_NE(third, std::string::npos) << sent;
  EXPECT_LT(first, second);
  EXPECT_LT(second, third);
}

}  // namespace
