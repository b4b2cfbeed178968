#include <gtest/gtest.h>

#include "engine/platform/BundleCache.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"
#include "tests/engine/platform/LoopbackServer.h"

using namespace engine;

namespace {

template <class R>
void Finish(R& request) {
  request.Send();
  for (int i = 0; i < 1000 && !request.Done(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

}  // namespace

TEST(WebRequest, ReportsItsResult) {
  Files::UseTemporaryFolder();
  LoopbackServer server([](const std::string& path, const std::string&) -> LoopbackServer::Answer {
    if (path == "/fine") return {200, "hello", "ETag: \"7\"\r\n"};
    if (path == "/moved") return {302, "", "Location: /fine\r\n"};
    if (path == "/into-files") return {302, "", "Location: file:///etc/hostname\r\n"};
    if (path == "/slow") return {.body = "late", .delay = 5};
    if (path == "/cut") return {.body = std::string(5000, 'x'), .cutAfter = 100};
    if (path == "/long") return {200, std::string(5000, 'x')};
    if (path == "/broken") return {503, "sorry"};
    return {404, "nothing here"};
  });
  ASSERT_TRUE(Files::Write(Files::DataFolder() / "local", "from disk"));
  const std::string disk = "file://" + Files::DataFolder().string();
  const struct {
    std::string url;
    WebResult result;
    int code;
    std::string body;
    float timeout = 30;
  } cases[] = {
      {server.Address("/fine"), WebResult::Success, 200, "hello"},
      {server.Address("/moved"), WebResult::Success, 200, "hello"},
      {server.Address("/into-files"), WebResult::ConnectionError, 302, ""},
      {server.Address("/absent"), WebResult::ProtocolError, 404, "nothing here"},
      {server.Address("/broken"), WebResult::ProtocolError, 503, "sorry"},
      {server.Address("/slow"), WebResult::ConnectionError, 0, "", 0.5f},
      {server.Address("/cut"), WebResult::ConnectionError, 200, std::string(100, 'x')},
      {server.Address("/long"), WebResult::DataError, 200, ""},
      {"http://127.0.0.1:1/", WebResult::ConnectionError, 0, ""},
      {disk + "/local", WebResult::Success, 200, "from disk"},
      {disk + "/absent", WebResult::ProtocolError, 404, ""},
      {"gopher://127.0.0.1/", WebResult::ConnectionError, 0, ""},
  };
  for (const auto& c : cases) {
    WebRequest request("GET", c.url, "");
    request.timeout = c.timeout;
    request.limit = 4999;  // bytes; the response of /long is longer
    Finish(request);
    EXPECT_EQ(request.Result(), c.result) << c.url << ": " << request.Error();
    EXPECT_EQ(request.Code(), c.code) << c.url;
    if (c.result != WebResult::DataError) EXPECT_EQ(request.Body(), c.body) << c.url;
    EXPECT_EQ(request.Error().empty(), c.result == WebResult::Success) << c.url;
  }
}

TEST(WebRequest, AbortResumesWaitingRoutinesAtOnce) {
  TestApp app;
  LoopbackServer server([](const std::string&, const std::string&) -> LoopbackServer::Answer { return {.delay = 5}; });
  auto request = WebRequest::Get(server.Address());
  request->Send();
  bool resumed = false;
  App::Run([&]() -> Routine {
    co_await request;
    resumed = true;
  });
  app.Step();
  EXPECT_FALSE(resumed);
  request->Abort();
  app.Step();
  EXPECT_TRUE(resumed);
  EXPECT_EQ(request->Result(), WebResult::ConnectionError);
}

TEST(BundleRequest, VerifiesBundlesAndDownloadsThemOnce) {
  Files::UseTemporaryFolder();
  const std::string good = Bundle::Pack("data", {{{"Cars", "text", ""}, "fast"}});
  std::string changed = good;
  changed.back() = '!';
  bool tampered = true;
  LoopbackServer server([&](const std::string&, const std::string&) -> LoopbackServer::Answer {
    return {200, tampered ? changed : good};
  });
  const ContentHash hash = ContentHash::Of(good);
  const auto fetch = [&] {
    auto request = std::make_unique<BundleRequest>(server.Address("/data"), "data", hash);
    Finish(*request);
    return request;
  };
  EXPECT_EQ(fetch()->Result(), WebResult::DataError);
  EXPECT_FALSE(BundleCache::IsCached("data", hash));
  tampered = false;
  EXPECT_EQ(fetch()->Content()->Text("Cars"), "fast");
  EXPECT_EQ(fetch()->Content()->Text("Cars"), "fast");
  EXPECT_EQ(server.RequestCount("/data"), 2) << "the third came from the cache";

  for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::CacheFolder()))
    if (entry.path().extension() == Bundle::ending) Files::Write(entry.path(), changed);
  EXPECT_EQ(fetch()->Content()->Text("Cars"), "fast") << "a damaged copy is downloaded again";
  EXPECT_EQ(server.RequestCount("/data"), 3);
}
