#include <gtest/gtest.h>

#include "engine/platform/Device.h"
#include "engine/platform/WebRequest.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/QvTime.h"
#include "game/shared/core/RemoteValues.h"
#include "services/Functions.h"
#include "services/Settings.h"
#include "tests/StepUntil.h"

namespace {

constexpr uint8_t clockSet = 0x1C, clockNotSet = 0xDC;    // first byte of an answer: whether the server's clock is set
constexpr uint32_t secondsToNewYear2024 = 3'913'056'000;  // since 1900

// `stratum`: how many servers are between this one and the reference clock; 0 = unknown.
std::string NtpAnswer(uint8_t first, uint8_t stratum, uint32_t seconds, uint32_t fraction) {
  std::string answer(48, '\0');
  answer[0] = char(first);
  answer[1] = char(stratum);
  for (int i = 0; i < 4; ++i) {
    answer[40 + i] = char(seconds >> (24 - 8 * i));
    answer[44 + i] = char(fraction >> (24 - 8 * i));
  }
  return answer;
}

NetworkInfo* AskingForTheTime() {
  App::firstScene = "";
  App::Start();
  NetworkInfo* info = (new SceneObject("Info"))->Add<NetworkInfo>();
  info->networkedTime = true;
  info->StartRoutine();
  return info;
}

}  // namespace

TEST(QvTime, TrustsOnlyServersWithAValidClock) {
  const DateTime newYear(2024, 1, 1, 0, 0, 0, TimeKind::Utc);
  EXPECT_EQ(QvTime::GetDateTimeFromNtpResponse(NtpAnswer(clockSet, 2, secondsToNewYear2024, 1u << 31)),
            newYear.AddSeconds(0.5));
  EXPECT_EQ(QvTime::GetDateTimeFromNtpResponse(NtpAnswer(clockSet, 2, 1, 0)),
            DateTime(2036, 2, 7, 6, 28, 17, TimeKind::Utc))
      << "the seconds start again at 0";
  for (const std::string& answer :
       {NtpAnswer(clockNotSet, 2, secondsToNewYear2024, 0), NtpAnswer(clockSet, 0, secondsToNewYear2024, 0),
        NtpAnswer(clockSet, 2, 0, 0), std::string(40, 'x')})
    EXPECT_THROW(QvTime::GetDateTimeFromNtpResponse(answer), std::invalid_argument);

  EXPECT_EQ(QvTime::GetDateTimeFromNistResponse("60310 24-01-01 00:00:00 00 0 0 .0 UTC(NIST) *"), newYear);
  for (const char* answer : {"", "60310 24-01-01 00:00:00 00 0", "60310 24-01-01 00:00:00 00 0 1 .0", "a b c d e 0 f"})
    EXPECT_THROW(QvTime::GetDateTimeFromNistResponse(answer), std::invalid_argument) << answer;
  EXPECT_THROW(QvTime::GetDateTimeFromNistResponse("60310 24-13-01 00:00:00 00 0 0 .0"), std::out_of_range);
  EXPECT_EQ(QvTime::GetTimeFromNtpServer({"no.such.host.invalid"}), DateTime());
  EXPECT_EQ(QvTime::GetTimeFromNistServer({"no.such.host.invalid"}), DateTime())
      << "fewer than three servers are allowed";
}

TEST(NetworkInfo, IgnoresChangesOfTheDeviceClock) {
  TestApp app;
  NetworkInfo* info = AskingForTheTime();
  EXPECT_FALSE(info->InternetReachable());
  EXPECT_EQ(info->GetErrorCode(), 101000) << "neither the time nor the web is known yet";
  const DateTime start = DateTime::UtcNow();
  for (int i = 0; i < 200 && !info->InternetReachable(); ++i) app.Step(0.01f);
  ASSERT_TRUE(info->InternetReachable());
  WebCheck::Verify();
  EXPECT_TRUE(info->InternetReachable()) << "the last answer counts until the new one arrives";

  app.Run(10, 0.1f);
  const DateTime before = info->GetUtcTime();
  EXPECT_NEAR((before - start).TotalSeconds(), 10, 3);
  Time::SetFakeUtc(DateTime::UtcNow().AddDays(2).Ticks());
  EXPECT_EQ(info->GetUtcTime(), before);
  EXPECT_EQ(GameClock::UtcNow(), before) << "gifts and offers use this time";

  Device::EditProfile().connectivity = Connectivity::None;
  EXPECT_FALSE(info->InternetReachable());
  EXPECT_EQ(info->GetErrorCode(), 1001000) << "there is no connection";
}

// The game's servers run on this machine, whose clock is a month ahead. Only the last kind of public clock answers, and
// in the second case it is too late.
TEST(NetworkInfo, PrefersPublicClocksToTheDeviceClock) {
  const struct {
    bool answers;
    double days;  // by which the game's time is ahead
  } cases[] = {{true, 0}, {false, 30}};
  for (const auto& c : cases) {
    TestApp app;
    Settings::Set("time.ntp", Json::array({"no.such.host.invalid"}));
    Settings::Set("time.daytime", Json::array({"no.such.host.invalid"}));
    Settings::Set("time.web", "https://clock.test");
    const DateTime truth(2026, 1, 5, 12, 0, 0, TimeKind::Utc);
    std::function<void(WebRequest::Answer)> answer;
    std::atomic<bool> asked = false;
    WebRequest::Serve("https://clock.test", [&](const WebRequest&, const auto& reply) {
      answer = reply;
      asked = true;
    });
    Time::SetFakeUtc(truth.AddDays(30).Ticks());
    App::headless = App::deterministic = false;  // as for a real player
    NetworkInfo* info = AskingForTheTime();
    App::headless = App::deterministic = true;
    for (int i = 0; i < 3000 && !asked; ++i) {  // gives other threads real time, while hardly any passes in the game
      app.Step(0.001f);
      detail::WaitForPool(0.05f);
    }
    ASSERT_TRUE(asked);
    EXPECT_FALSE(info->InternetReachable());
    if (c.answers) answer({.headers = {{"Date", "Mon, 05 Jan 2026 10:00:00 GMT"}, {"Age", "7200"}}});
    ASSERT_TRUE(StepUntil(app, [&] { return info->TimeStatus() == NetworkInfo::State::Success; }, 6));
    EXPECT_NEAR((info->GetUtcTime() - truth).TotalDays(), c.days, 0.01);
    if (!c.answers) answer({.result = WebResult::ConnectionError});
  }
}

TEST(NetworkInfo, RequestsTheTimeAgainWhenTheClockIsSetBack) {
  TestApp app;
  App::firstScene = "";
  App::Start();  // first, because it would replace what the test serves at that address
  const DateTime truth = DateTime::UtcNow();
  WebRequest::Serve(Functions::Address(), [&](const WebRequest&, const auto& reply) {
    reply({.body = std::to_string(int64_t(truth.UnixSeconds() * 1000))});
  });
  NetworkInfo* info = (new SceneObject("Info"))->Add<NetworkInfo>();
  info->networkedTime = true;
  info->StartRoutine();
  app.Run(1);
  for (const int days : {-1, -3}) {
    Time::SetFakeUtc(truth.AddDays(days).Ticks());
    app.Run(1);
    EXPECT_NEAR((info->GetUtcTime() - truth).TotalSeconds(), 0, 5) << days;
  }
}

TEST(NetworkInfo, TheTimeContinuesWhileServersAreDown) {
  TestApp app;
  NetworkInfo* info = AskingForTheTime();
  app.Run(5, 0.1f);
  ASSERT_EQ(info->TimeStatus(), NetworkInfo::State::Success);
  WebRequest::Serve(Functions::Address(), [](const WebRequest&, const auto& reply) { reply({.code = 503}); });
  const DateTime before = info->GetUtcTime();
  Time::AdvanceFakeClock(3600);
  EXPECT_NEAR((info->GetUtcTime() - before).TotalSeconds(), 3600, 1);
  Time::SetFakeUtc(DateTime::UtcNow().AddDays(30).Ticks());
  EXPECT_NEAR((info->GetUtcTime() - before).TotalSeconds(), 3600, 1) << "changes of the device clock are ignored";
  Time::AdvanceFakeClock(60);
  EXPECT_NEAR((info->GetUtcTime() - before).TotalSeconds(), 3660, 1);
}

TEST(NetworkInfo, OperatorsCanSwitchToTheDeviceClock) {
  TestApp app;
  NetworkInfo* info = AskingForTheTime();
  app.Run(5, 0.1f);
  ASSERT_EQ(info->TimeStatus(), NetworkInfo::State::Success);
  Remote().NetInfoDisableWebcheck = true;
  app.Run(1);
  EXPECT_FALSE(info->networkedTime);
}
