#include <SQLiteCpp/SQLiteCpp.h>
#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/scene/App.h"
#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/FriendRecords.h"
#include "game/cards/online/QvFirebaseDynamicLinks.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/MatchType.h"

using services::rooms::SharedData;

namespace {

constexpr int64_t someTicks = 639'000'000'000'000'000;

// The service only keeps messages for players that it already knows.
struct KnownPlayers : SharedData {
  explicit KnownPlayers(const std::filesystem::path& file = {}) : SharedData(SocialService::Rules(), file) {
    for (const char* id : {"ann", "bob", "cid"}) KeepKey(id, "a key");
  }
};

}  // namespace

// Each case lists the players who may write, read and delete at its path. Nobody else may.
TEST(SocialRights, RestrictAccessToThePlayersConcerned) {
  const std::string text(700, 'x');
  const struct {
    const char* path;
    Json value;
    std::vector<std::string> writers, readers, deleters;  // of ann, bob and cid
  } cases[] = {
      {"socials/ann/onlineTimestamp", someTicks, {"ann"}, {"ann", "bob", "cid"}, {"ann"}},
      {"socials/ann/profile", Json{{"Nickname", "Ann"}}, {"ann"}, {"ann", "bob", "cid"}, {"ann"}},
      {"socials/ann/friendRequests/bob", someTicks, {"bob"}, {"ann"}, {"ann", "bob"}},
      {"socials/ann/rejectedRequests/bob", someTicks, {"bob"}, {"ann"}, {"ann"}},
      {"socials/ann/incomingMessages/bob/1", "hi", {"bob"}, {"ann"}, {"ann"}},
      {"socials/ann/incomingMessages/bob/1", text, {}, {}, {}},
      {"socials/ann/friendRequests/bob", "now", {}, {}, {}},
      {"socials/ann/anything", 1, {}, {}, {}},
      {"socials/ann", Json::object(), {}, {}, {}},
      {"", Json::object(), {}, {}, {}},
      {"socials//profile", Json::object(), {}, {}, {}},
      {"socials/ann/../profile", Json::object(), {}, {}, {}},
  };
  for (const auto& c : cases)
    for (const std::string user : {"ann", "bob", "cid"}) {
      SCOPED_TRACE(fmt::format("{} {}", user, c.path));
      const auto may = [&](const std::vector<std::string>& all) { return Contains(all, user); };
      KnownPlayers data;
      EXPECT_EQ(data.Write(user, c.path, c.value), may(c.writers));
      if (c.writers.empty()) continue;
      data.Write(c.writers[0], c.path, c.value);
      const auto read = data.Read(user, c.path);
      EXPECT_EQ(read.has_value(), may(c.readers));
      if (read) EXPECT_EQ(*read, c.value);
      EXPECT_EQ(data.Delete(user, c.path), may(c.deleters));
      EXPECT_EQ(data.Read(c.readers[0], c.path)->is_null(), may(c.deleters));
    }
}

TEST(SocialRights, ANameBelongsToItsFirstOwnerAndEachPlayerHasOne) {
  SharedData data(SocialService::Rules(), "");
  EXPECT_TRUE(data.Write("ann", "socials/names/sunny", "ann"));
  EXPECT_TRUE(data.Write("ann", "socials/names/sunny", "ann"));
  EXPECT_FALSE(data.Write("bob", "socials/names/sunny", "bob"));
  EXPECT_FALSE(data.Write("bob", "socials/names/funny", "ann")) << "players can't claim names for others";
  EXPECT_FALSE(data.Delete("bob", "socials/names/sunny"));
  EXPECT_FALSE(data.Delete("\xff", "socials/names/sunny")) << "an id that isn't valid text";
  EXPECT_FALSE(data.Write("names", "socials/names/profile", Json::object())) << "an id that looks like a folder";
  EXPECT_TRUE(data.Write("ann", "socials/names/moony", "ann"));
  EXPECT_EQ(data.Read("bob", "socials/names/moony"), Json("ann"));
  EXPECT_TRUE(data.Write("bob", "socials/names/sunny", "bob")) << "the earlier name is free again";
  EXPECT_TRUE(data.Delete("ann", "socials/names/moony"));
  EXPECT_TRUE(data.Write("cid", "socials/names/moony", "cid"));
  EXPECT_TRUE(data.Write("ann", "socials/names/funny", "ann"));
  EXPECT_EQ(data.Read("bob", "socials/names/moony"), Json("cid")) << "ann had given this name up before";
}

TEST(SocialRights, OnlyTheOwnerReadsAndEmptiesAFolder) {
  KnownPlayers data;
  for (int i = 0; i < 60; ++i) data.Write("bob", fmt::format("socials/ann/incomingMessages/bob/{}", 100 + i), "hi");
  data.Write("cid", "socials/ann/incomingMessages/cid/5", "ho");
  const Json all = *data.Read("ann", "socials/ann/incomingMessages");
  EXPECT_EQ(all["bob"].size(), 50u) << "the number of messages per sender is limited";
  EXPECT_EQ(all["cid"]["5"], "ho");
  EXPECT_FALSE(data.Read("bob", "socials/ann/incomingMessages"));
  EXPECT_FALSE(data.Read("ann", "socials/ann")) << "the whole record can't be read at once";
  EXPECT_FALSE(data.Delete("bob", "socials/ann/incomingMessages"));
  EXPECT_TRUE(data.Delete("ann", "socials/ann/incomingMessages"));
  EXPECT_TRUE(data.Read("ann", "socials/ann/incomingMessages")->is_null());
}

TEST(SocialRights, DataAndIdsSurviveAKilledService) {
  TestApp app;
  const std::filesystem::path file = Files::DataFolder() / "social.db";
  {
    auto* killed = new KnownPlayers(file);  // it never gets to clean up
    killed->Write("ann", "socials/names/sunny", "ann");
    killed->Write("ann", "socials/bob/incomingMessages/ann/1", "hi");
    killed->KeepKey("ann", "her key");
    killed->Commit();
  }
  SharedData data(SocialService::Rules(), file);
  EXPECT_EQ(data.Read("bob", "socials/names/sunny"), Json("ann"));
  EXPECT_EQ((*data.Read("bob", "socials/bob/incomingMessages"))["ann"]["1"], "hi");
  EXPECT_EQ(data.KeyOf("ann"), "her key");
}

TEST(SocialRights, StrangersCannotFillAnotherPlayersFolders) {
  TestApp app;
  KnownPlayers data;
  const std::string requests = "socials/ann/friendRequests", inbox = "socials/ann/incomingMessages";
  const auto send = [&](const std::string& who, int number, const char* to = "ann") {
    return data.Write(who, fmt::format("socials/{}/incomingMessages/{}/{}", to, who, number), "hi");
  };
  data.Write("cid", requests + "/cid", 1);
  EXPECT_TRUE(send("cid", 1));
  // The requests stay below the limit per folder in SharedData.cpp, while the messages go far beyond it.
  for (int i = 0; i < 3000; ++i) {
    const std::string stranger = fmt::format("{:04}", i);
    ASSERT_TRUE(i >= 900 || data.Write(stranger, requests + '/' + stranger, 1));
    ASSERT_TRUE(send(fmt::format("{:02}", i / 50), i));
  }
  data.Write("bob", requests + "/bob", 1);
  EXPECT_TRUE(send("bob", 1)) << "a friend's invite arrives";
  EXPECT_EQ(data.Read("ann", requests)->begin().key(), "bob") << "the newest request comes first";
  EXPECT_EQ(data.Read("ann", requests)->size(), 500u) << "requests are limited to what a player can read";
  EXPECT_EQ(data.Read("ann", requests + "/cid"), Json(1)) << "older requests can still be read by path";
  EXPECT_EQ(data.Read("ann", inbox)->begin().key(), "bob");
  EXPECT_EQ(data.Read("ann", inbox + "/cid/1"), Json("hi")) << "messages of the busiest senders are dropped first";

  EXPECT_FALSE(send("bob", 1, "nobody")) << "unknown players can't receive messages";
  Time::AdvanceFakeClock(40.0 * 24 * 3600);
  data.Commit();
  EXPECT_TRUE(data.Read("ann", inbox)->is_null()) << "old messages are deleted";
  EXPECT_EQ(data.Read("ann", requests + "/cid"), Json(1)) << "the request stays, because cid can't ask again";
}

TEST(SocialRights, ReadsDatabasesOfEarlierVersions) {
  TestApp app;
  const std::filesystem::path file = Files::DataFolder() / "social.db";
  {
    SQLite::Database old(file.string(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    old.exec("CREATE TABLE nodes (path TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID");
    old.exec("CREATE TABLE ids (id TEXT PRIMARY KEY, key TEXT) WITHOUT ROWID");
    old.exec(
        "INSERT INTO nodes VALUES ('socials/ann/profile', '{}'), ('socials/ann/incomingMessages/bob/1', '\"hi\"'), "
        "('socials/ann/incomingMessages/bob/2' || char(0) || 'x', '\"a stranger''s\"')");
  }
  KnownPlayers data(file);
  EXPECT_EQ(data.Read("bob", "socials/ann/profile"), Json::object());
  EXPECT_EQ(data.Read("ann", "socials/ann/incomingMessages"), Json({{"bob", {{"1", "hi"}}}}));
}

TEST(Invites, AreDistinguishedFromOtherMessages) {
  const struct {
    const char* message;
    MatchType type;
    const char *room, *region;  // null = not an invite
  } cases[] = {{"Multiplayer,ABCD,eu", MatchType::Multiplayer, "ABCD", "eu"},
               {"MultiplayerCoop,ABCD,eu/*", MatchType::MultiplayerCoop, "ABCD", "eu"},
               {" 6 ,ABCD,", MatchType::MultiplayerCoop, "ABCD", ""},
               {"Multiplayer,ABCDE,eu", MatchType::Multiplayer, nullptr, nullptr},
               {"Multiplayer,ABCD", MatchType::None, nullptr, nullptr},
               {"multiplayer,ABCD,eu", MatchType::None, nullptr, nullptr},
               {"77,ABCD,eu", MatchType::None, nullptr, nullptr},
               {"See you, at 5, ok?", MatchType::None, nullptr, nullptr},
               {"", MatchType::None, nullptr, nullptr}};
  for (const auto& c : cases) {
    EXPECT_EQ(InviteMessage::GetInviteMessageMatchType(c.message), c.type) << c.message;
    EXPECT_EQ(InviteMessage::IsInviteMessage(c.message), c.room != nullptr) << c.message;
    if (!c.room) continue;
    EXPECT_EQ(InviteMessage::GetRoomNameFromMessage(c.message), c.room);
    EXPECT_EQ(InviteMessage::GetPunRegionNameFromMessage(c.message), c.region);
  }
}

TEST(Invites, AreVoidOnceWithdrawn) {
  const PublicProfile ann{.PhotonUserId = "ann"}, bob{.PhotonUserId = "bob"};
  const std::string invite = "Multiplayer,ABCD,us";
  const auto latestInvite = [&](const std::vector<QvMessage>& messages) {
    return QvPhotonFriends::GetLatestInvite(ann, MatchType::Multiplayer, messages).value_or("none");
  };
  EXPECT_EQ(latestInvite({{ann, invite}, {ann, "hi"}, {ann, "CancelInvite"}}), "none");
  EXPECT_EQ(latestInvite({{ann, "CancelInvite"}, {ann, invite}}), invite);
  EXPECT_EQ(latestInvite({{ann, invite}, {bob, "CancelInvite"}}), invite);
  EXPECT_EQ(latestInvite({{bob, invite}}), "none");
}

TEST(InviteLinks, KeepTheirParameters) {
  const auto link = [](const QvFirebaseDynamicLinks::Parameters& parameters) {
    return QvFirebaseDynamicLinks::CreateDynamicLink("https://go.test/", "app", "1", "app", "https://page.test",
                                                     parameters);
  };
  for (const std::string name : {"Ava", "A&friend=B", "50% = half?", "a+b c/d#e", "%41"}) {
    const QvFirebaseDynamicLinks::Parameters parameters{{"friend", name}, {"from", "menu"}};
    EXPECT_EQ(QvFirebaseDynamicLinks::ParametersOf(link(parameters)), parameters) << name;
  }
  EXPECT_EQ(link({{"friend", "Ava"}}), "https://go.test/?link=https://page.test?friend%3DAva&apn=app&isi=1&ibi=app");
  for (const char* other : {"", "Ava", "https://go.test/?link=", "https://go.test/?link=https://page.test",
                            "https://other.test/?friend=Ava", "https://go.test/?link=x?%"})
    EXPECT_EQ(QvFirebaseDynamicLinks::ParametersOf(other).count("friend"), 0u) << other;
}

TEST(Regions, HaveANameForEachCode) {
  const std::pair<const char*, const char*> cases[] = {
      {"eu/*", "Europe"}, {"cae", "Canada"}, {"", "Automatic"}, {"moon", "Automatic"}};
  for (const auto& [code, name] : cases) EXPECT_EQ(CloudRegion::GetNameForRegionCode(code), name);
  for (const char* nowhere : {"", "moon", "us.x", "."}) EXPECT_FALSE(CloudRegion::Exists(nowhere)) << nowhere;
  EXPECT_TRUE(CloudRegion::Exists("eu"));
  EXPECT_EQ(CloudRegion::GetPunRegionName("eu/*"), "eu");
  EXPECT_EQ(CloudRegion::GetPunRegionName("jp"), "jp");
}
