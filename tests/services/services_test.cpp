#include <gtest/gtest.h>
#include <unistd.h>

#include <deque>
#include <fstream>

#include "engine/base/Crypto.h"
#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/SystemDialog.h"
#include "engine/scene/App.h"
#include "services/Accounts.h"
#include "services/AdCard.h"
#include "services/CrashLog.h"
#include "services/Database.h"
#include "services/RemoteConfig.h"
#include "services/Settings.h"
#include "services/Store.h"
#include "tests/StepUntil.h"
#include "tests/WriteBlocker.h"

using namespace engine;
using namespace services;

namespace {

const Credential credential{std::string(Accounts::google), "token", "", "", ""};
constexpr size_t buy = 2;  // index of this answer in the store's dialog

}  // namespace

TEST(Services, CanSimulateDelaysAndFailures) {
  TestApp app;
  Answers::Of("remoteConfig") = {.delay = 2};
  auto late = RemoteConfig::Fetch();
  app.Run(1.9f);
  EXPECT_FALSE(late.Done());
  app.Run(0.2f);
  EXPECT_TRUE(late.Succeeded());

  Answers::Of("remoteConfig") = {.failure = "out of order"};
  const auto wrong = RemoteConfig::Fetch();
  app.Step();
  EXPECT_EQ(wrong.Error(), "out of order");
  EXPECT_EQ(RemoteConfig::Info().status, RemoteConfig::Status::Failure);

  Settings::Set("answers", {{"reviews.launch", {{"failure", "out of paper"}}}});
  EXPECT_EQ(Answers::Of("reviews.launch").failure, "out of paper") << "settings can name a single call";

  Answers::Of("remoteConfig") = {.never = true};
  const auto never = RemoteConfig::Fetch();
  app.Run(100, 1);
  EXPECT_FALSE(never.Done());
}

TEST(RemoteConfig, KeepsItsValuesIfNewOnesAreInvalid) {
  TestApp app;
  const auto offer = [&](const char* values) {
    Files::Write(Files::DataFolder() / "remote.json", values);
    const auto fetch = RemoteConfig::Fetch();
    app.Step();
    RemoteConfig::Activate();
    return fetch.Succeeded();
  };
  EXPECT_TRUE(offer(R"({"coins": 5})"));
  EXPECT_FALSE(offer(R"({"coins": 6, })"));
  EXPECT_EQ(RemoteConfig::Whole("coins"), 5);
}

TEST(Logs, NeverFillTheDisk) {
  TestApp app;
  const auto file = Files::DataFolder() / "crash.log";
  Files::Write(file, std::string(5 << 20, 'x'));
  for (int i = 0; i < 9; ++i) CrashLog::Line(std::string(1 << 20, char('a' + i)));
  EXPECT_LT(std::filesystem::file_size(file), 6 << 20);
  EXPECT_LT(std::filesystem::file_size(file.string() + ".old"), 6 << 20);
  EXPECT_TRUE(Files::Read(file)->ends_with("i\n")) << "the latest lines are kept";
}

TEST(Database, NotifiesListenersOfChanges) {
  TestApp app;
  Database& database = Database::At("https://database.rovanta.test");
  std::vector<std::string> received;
  database.Listen("saves/me", [&](const Json& value, const std::string&) { received.push_back(value.dump()); });
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 1; }));
  database.Write("saves/me/coins", 5);
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 2; }));
  database.Delete("saves/me/coins");
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 3; }));
  database.WriteTogether("saves/me", {{"cars", "2"}, {"keys", "3"}});
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 4; }));
  database.WriteTogether("saves/me", {{"keys", "4"}});
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 5; }));
  const std::vector<std::string> all{"null", R"({"coins":5})", "{}", R"({"cars":2,"keys":3})",
                                     R"({"cars":2,"keys":4})"};
  EXPECT_EQ(received, all) << "several nodes change at once, and the others stay the same";
  database.Delete("saves/me");
  database.Write("saves/me/name", "Ann");
  for (const char* nothing : {"saves/me/name/first", "saves/you/coins"}) database.Delete(nothing);
  const auto left = database.Read("saves");
  ASSERT_TRUE(StepUntil(app, [&] { return left.Done(); }));
  EXPECT_EQ(left.Value().dump(), R"({"me":{"name":"Ann"}})");

  database.GoOffline();
  const auto read = database.Read("saves");
  app.Run(1);
  EXPECT_FALSE(read.Done());
  database.GoOnline();
  ASSERT_TRUE(StepUntil(app, [&] { return read.Done(); }));
  EXPECT_EQ(read.Value(), left.Value());
}

// Saving for one player doesn't rewrite the data of the others. Data from the time when all players shared one file is
// migrated.
TEST(Database, EachPlayersSavesHaveTheirOwnFile) {
  TestApp app;
  const std::string address = "https://database.rovanta.test";
  const auto common = Files::SharedFolder() / ("database-" + ToHex(Md5(address)) + ".json");
  Files::Write(common, R"({"news":1,"saves":{"ann":{"coins":1,"cars":2},"bob":{"coins":3}}})");
  Database& database = Database::At(address);
  const auto read = [&](const char* path) {
    const auto node = database.Read(path);
    EXPECT_TRUE(StepUntil(app, [&] { return node.Done(); }));
    return node.Value().dump();
  };
  EXPECT_EQ(read("saves/ann"), R"({"coins":1,"cars":2})");
  database.Delete("saves/ann/nothing");
  database.Write("saves/ann/coins", 5);
  EXPECT_EQ(read("saves/ann"), R"({"coins":5,"cars":2})");
  EXPECT_EQ(*Files::Read(common), R"({"news":1,"saves":{"bob":{"coins":3}}})");
  EXPECT_EQ(read("saves"), R"({"bob":{"coins":3},"ann":{"coins":5,"cars":2}})");
  database.Delete("saves/ann");
  EXPECT_EQ(read("saves/ann"), "null") << "deleted data must not come back";

  const auto before = std::filesystem::last_write_time(common);
  database.Write("saves/cleo/coins", 7);
  EXPECT_EQ(read("saves/cleo/coins"), "7");
  EXPECT_EQ(std::filesystem::last_write_time(common), before);
}

TEST(Database, KeepsNothingOfADeletedPlayer) {
  TestApp app;
  Database& database = Database::At("https://saves.rovanta.test");
  database.Write("saves/ann/CarSave", {{"coin", 5}});
  const auto deleted = database.Delete("saves/ann");
  ASSERT_TRUE(StepUntil(app, [&] { return deleted.Done(); }));
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::SharedFolder()))
    EXPECT_EQ(Files::Read(entry.path()).value_or("").find("CarSave"), std::string::npos) << entry.path();
}

TEST(Database, NewListenersReceiveTheLatestValueFirst) {
  TestApp app;
  Database& database = Database::At("https://database.rovanta.test");
  std::deque<std::string> received;
  for (int i = 0; i < 12; ++i) {  // at different times between two polls
    app.Run(0.05f * float(i), 0.05f);
    database.Write("level", i);
    std::string& first = received.emplace_back();
    database.Listen("level", [&first](const Json& value, const std::string&) {
      if (first.empty()) first = value.dump();
    });
    ASSERT_TRUE(StepUntil(app, [&] { return !first.empty(); }));
    EXPECT_EQ(first, std::to_string(i));
  }
}

TEST(Database, ListenersAreToldOfFailureAndRecovery) {
  TestApp app;
  Answers::Of("database").failure = "down";
  std::vector<std::string> received;
  Database::At("https://database.rovanta.test").Listen("saves/new", [&](const Json& value, const std::string& error) {
    received.push_back(value.dump() + error);
  });
  app.Run(1);
  Answers::Of("database").failure = "";
  ASSERT_TRUE(StepUntil(app, [&] { return received.size() == 2; }));
  EXPECT_EQ(received, (std::vector<std::string>{"nulldown", "null"}));
}

TEST(Accounts, ALinkedGuestCanSignInAgain) {
  TestApp app;
  const auto guest = Accounts::SignInAnonymously();
  app.Step();
  const std::string id = guest.Value().id;
  Accounts::Link(credential);
  app.Step();
  Accounts::SignOut();
  EXPECT_FALSE(Accounts::Current());
  const auto again = Accounts::SignIn(credential);
  app.Step();
  EXPECT_EQ(again.Value().id, id);

  Accounts::Unlink(credential.provider);
  app.Step();
  Accounts::SignOut();
  const auto stranger = Accounts::SignIn(credential);
  app.Step();
  EXPECT_NE(stranger.Value().id, id) << "an unlinked credential no longer opens the account";

  Accounts::SignOut();
  Accounts::SignInAnonymously();
  app.Step();
  const auto taken = Accounts::Link(credential);
  app.Step();
  EXPECT_FALSE(taken.Succeeded()) << "a credential of another account can't be linked";
}

TEST(Accounts, DetectDeletionByAnotherDevice) {
  TestApp app;
  const auto exists = [&app] {
    const auto asked = Accounts::Exists();
    app.Step();
    return asked.Value();
  };
  Accounts::SignInAnonymously();
  app.Step();
  EXPECT_TRUE(exists());
  Accounts::Link(credential);
  app.Step();
  EXPECT_TRUE(exists());
  Files::Write(Files::SharedFolder() / "accounts.json", "{}");
  EXPECT_FALSE(exists());
}

TEST(Accounts, AnUnreadableAccountFileIsNotOverwritten) {
  TestApp app;
  const auto file = Files::SharedFolder() / "accounts.json";
  for (const char* damaged : {"{ damaged", R"({"somebody": 5})"}) {
    Files::Write(file, damaged);
    const auto refused = Accounts::SignIn(credential);
    app.Step();
    EXPECT_EQ(refused.Status(), TaskState::Faulted);
    EXPECT_EQ(Files::Read(file), damaged);
  }
}

TEST(Accounts, SigningInFailsIfTheAccountCannotBeStored) {
  TestApp app;
  for (const auto& file : {Files::DataFolder() / "account.json", Files::SharedFolder() / "accounts.json"}) {
    std::optional<WriteBlocker> blocker(file);
    const auto signIn = Accounts::SignIn(credential);
    app.Step();
    EXPECT_EQ(signIn.Status(), TaskState::Faulted) << file;
    EXPECT_FALSE(Accounts::Current());
    blocker.reset();
    const auto again = Accounts::SignIn(credential);
    app.Step();
    EXPECT_TRUE(again.Succeeded());
    Accounts::SignOut();
  }
}

TEST(Store, APurchaseStaysPendingUntilTheConfirmationIsStored) {
  TestApp app;
  int delivered = 0;
  Store::bought.Add([&](const Purchase&) { ++delivered; });
  Store::Open({{.id = "coins", .price = 0.99}});
  Store::Buy("coins");
  app.Step();
  SystemDialog::Answer(buy);
  {
    const WriteBlocker blocker(Files::DataFolder() / "store.json");
    EXPECT_FALSE(Store::Confirm("coins"));
  }
  Store::Open({{.id = "coins", .price = 0.99}});
  app.Run(0.1f);
  EXPECT_EQ(delivered, 2);
  EXPECT_TRUE(Store::Confirm("coins"));
}

TEST(Store, RepeatsAPurchaseUntilTheGameConfirmsIt) {
  TestApp app;
  int delivered = 0;
  Store::bought.Add([&](const Purchase&) { ++delivered; });
  const std::vector<Product> products = {{.id = "coins", .price = 0.99}};
  Store::Open(products);
  app.Step();
  Store::Buy("coins");
  Store::Buy("coins");  // two quick taps
  app.Step();
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(SystemDialog::Current());
    SystemDialog::Answer(buy);
    app.Step();
  }
  EXPECT_EQ(delivered, 1);
  Store::Open(products);  // as the next start does
  app.Run(0.1f);
  EXPECT_EQ(delivered, 2);
  Store::Confirm("coins");
  Store::Open(products);
  app.Run(0.1f);
  EXPECT_EQ(delivered, 2);
}

TEST(Store, OnlyPermanentProductsAreOwnedAndRestored) {
  TestApp app;
  std::vector<std::string> delivered, ownedProducts;
  Store::owned.Add([&](const Purchase& purchase) { ownedProducts.push_back(purchase.product); });
  Store::bought.Add([&](const Purchase& purchase) {
    delivered.push_back(purchase.product);
    Store::Confirm(purchase.product);
  });
  const struct {
    Product product;
    bool isPermanent;
  } cases[] = {{{.id = "coins", .kind = ProductKind::Consumable}, false},
               {{.id = "no adverts", .kind = ProductKind::NonConsumable}, true},
               {{.id = "club", .kind = ProductKind::Subscription}, true}};
  for (const auto& [product, isPermanent] : cases) {
    const std::string& id = product.id;
    Store::Open({product});
    app.Step();
    for (int i = 0; i < 2; ++i) {
      Store::Buy(id);
      app.Step();
      EXPECT_EQ(SystemDialog::Current() == nullptr, isPermanent && i) << id << " is bought only once";
      SystemDialog::Answer(buy);
      app.Step();
    }
    EXPECT_EQ(Store::Owns(id), isPermanent) << id;
    EXPECT_EQ(std::exchange(delivered, {}).size(), isPermanent ? 1u : 2u) << id;
    Store::Restore();
    app.Run(0.1f);
    EXPECT_TRUE(delivered.empty()) << "nothing is delivered twice";
    EXPECT_EQ(std::count(ownedProducts.begin(), ownedProducts.end(), id), isPermanent) << id;
    delivered.clear();
  }
}

// The message that the game shows if it ignores a custom settings file.
std::string MessageAbout(const std::string& text) {
  const auto customSettings = std::filesystem::temp_directory_path() / fmt::format("settings_{}.json", ::getpid());
  std::ofstream(customSettings) << text;
  ::setenv("ROVANTA_SETTINGS", customSettings.c_str(), 1);
  TestApp app;
  EXPECT_FALSE(Settings::RequiredText("save.password").empty());
  app.Step();
  std::filesystem::remove(customSettings);
  return SystemDialog::Current() ? SystemDialog::Current()->message : "";
}

TEST(Settings, ASyntaxErrorInCustomSettingsIsReported) {
  const std::string reported = MessageAbout("{\n  \"rooms\": { \"address\": \"192.168.1.20:47120\"\n");
  EXPECT_NE(reported.find(".json, line 3"), std::string::npos) << reported;
}

TEST(Settings, AWrongTypeInCustomSettingsIsReported) {
  const std::string reported = MessageAbout(R"({ "save": "x" })");
  EXPECT_NE(reported.find("\"save\""), std::string::npos) << reported;
}

TEST(AdCard, CountsDownPaysAndEnds) {
  const struct {
    AdKind kind;
    float closedAfter;  // seconds; 0 = the ad ends by itself
    const char* reported;
  } cases[] = {{AdKind::Rewarded, 0, "paid closed "},
               {AdKind::Rewarded, 3, "closed "},
               {AdKind::Rewarded, 4.5f, "paid closed "},
               {AdKind::Interstitial, 0, "closed "}};
  TestApp app;
  std::string lastPicture;
  for (const auto& c : cases) {
    std::string reported, picture;
    ASSERT_TRUE(AdCard::Show(c.kind, {[&] { reported += "paid "; }}, {[&] { reported += "closed "; }}));
    const AdCard& card = *Find<AdCard>();
    app.Run(1.1f);
    for (const Ref<Group>& slide : card.object->GetInChildren<AdSlides>()->slides)
      picture += slide->object->Active() ? '1' : '0';
    EXPECT_NE(picture, std::exchange(lastPicture, picture)) << "each ad shows another picture";
    EXPECT_FALSE(card.closeButton->object->Active());
    EXPECT_EQ(card.rewardWaits->Active(), c.kind == AdKind::Rewarded);
    EXPECT_EQ(card.secondsLeft->Words(), "3");
    const auto watched = [&] {
      float share = 0;
      for (const Ref<Image>& bar : card.object->GetInChildren<AdSlides>()->bars) share += bar->amount;
      return share;
    };
    const float before = watched();
    app.Run(1.5f);
    EXPECT_GT(watched(), before + 0.2f);
    EXPECT_TRUE(card.closeButton->object->Active());
    EXPECT_EQ(card.secondsLeft->Words(), "2");
    app.Run(c.closedAfter > 0 ? c.closedAfter - 2.6f : 3);
    if (c.closedAfter > 0) card.closeButton->Press();
    app.Step();
    EXPECT_EQ(reported, c.reported) << c.closedAfter;
    EXPECT_FALSE(Find<AdCard>());
  }
}

// Otherwise the game would wait for the end of an ad that has ended before it began.
TEST(AdCard, IsNotEndedByAnEarlierKey) {
  TestApp app;
  bool closed = false;
  Input::SetKey("Escape", true);
  app.Step();
  AdCard::Show(AdKind::Interstitial, {}, {[&] { closed = true; }});
  Input::SetKey("Escape", false);
  app.Step();
  EXPECT_FALSE(closed);
}
