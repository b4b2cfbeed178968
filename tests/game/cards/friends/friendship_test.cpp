#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Clipboard.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/friends/CustomMatchBackend.h"
#include "game/cards/friends/FriendListPrefab.h"
#include "game/cards/friends/FriendPopup.h"
#include "game/cards/friends/FriendShareButtons.h"
#include "game/cards/friends/SocialPageController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvChatClient.h"
#include "game/cards/online/QvFirebaseDynamicLinks.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/RoomSyncListener.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/shared/core/GameClock.h"
#include "services/Settings.h"
#include "services/rooms/RoomClient.h"
#include "services/rooms/RoomServer.h"
#include "tests/game/cards/CardFixture.h"

using namespace services::rooms;

namespace {

// The player's side of a friendship. There is no client for Bob: the test writes what his client would write.
struct Friendship : CardFixture {
  QvPhotonManager* manager = nullptr;
  std::string playerId;

  void SetUp() override {
    services::Settings::Set("social.database", "friends-of-a-test");
    CardFixture::SetUp();
    Device::EditProfile().connectivity = Connectivity::Wifi;
    SceneObject* kept = new SceneObject;
    manager = kept->Add<QvPhotonManager>();
    kept->Add<SocialController>();
    playerId = UserData::Instance->PhotonUserID();
    Write("names/bob", "bob");
    Write("bob/profile", {{"Nickname", "Bob"}});
    manager->ResetPhotonToJoinedStatus();
    ASSERT_TRUE(StepUntil(app, [] { return SocialController::Instance->Initialized(); }));
  }
  void Write(const std::string& path, const Json& value) {
    const auto task = SocialService::Data().Write("socials/" + path, value);
    ASSERT_TRUE(StepUntil(app, [&] { return task.Succeeded(); }));
  }
  Json Read(const std::string& path) {
    const auto task = SocialService::Data().Read("socials/" + path);
    EXPECT_TRUE(StepUntil(app, [&] { return task.Succeeded(); }));
    return task.Value();
  }
  QvPhotonFriends& Friends() { return *manager->PhotonFriends(); }
  // Runs for 0.4 seconds, so that the service can respond and the game can react.
  void Settle() {
    for (int i = 0; i < 40; ++i) {
      app.Step(0.01f);
      engine::detail::WaitForPool(0.05f);
    }
  }
  int64_t NextTimestamp() { return GameClock::UtcNowTicks() + ++timestamps; }
  int64_t timestamps = 0;

  void Do(const std::string& step) {
    const std::map<std::string, std::function<void()>> steps = {
        {"I ask", [&] { Friends().SendFriendRequest("Bob", {}); }},
        {"I remove", [&] { Friends().DeleteFriendBackend({.PhotonUserId = "bob"}); }},
        {"I look", [&] { Friends().ResolveFriendRequestsAndUpdateDisplay(); }},
        {"Bob asks", [&] { Write(playerId + "/friendRequests/bob", NextTimestamp()); }},
        {"Bob removes", [&] {
           Write(playerId + "/rejectedRequests/bob", NextTimestamp());
           SocialService::Data().Delete("socials/" + playerId + "/friendRequests/bob");
         }}};
    steps.at(step)();
    Settle();
  }
  std::string Relationship() {
    const UserDataInfo& record = UserData::Instance->userDataInfo;
    if (!record.friendPhotonIDs.empty()) return record.outgoingFriendRequests.empty() ? "friends" : "friends, asked";
    if (!record.outgoingFriendRequests.empty()) return "asked";
    return Friends().IsAsking({.PhotonUserId = "bob"}) ? "Bob is waiting" : "strangers";
  }
};

}  // namespace

TEST_F(Friendship, NeedsBothPlayersAndEndsWithEither) {
  const struct {
    std::vector<std::string> steps;
    const char* relationship;
  } cases[] = {
      {{"I ask", "I look"}, "asked"},
      {{"Bob asks", "I look"}, "Bob is waiting"},
      {{"Bob asks", "I look", "I ask"}, "friends"},
      {{"I ask", "Bob asks", "I look"}, "friends"},
      {{"Bob asks", "I look", "Bob removes", "I look"}, "strangers"},
      {{"Bob asks", "I look", "I remove", "I look"}, "strangers"},
      {{"I ask", "Bob removes", "I look"}, "strangers"},
      {{"I ask", "Bob asks", "I look", "Bob removes", "I look"}, "strangers"},
      {{"I ask", "Bob asks", "I look", "I remove", "I look"}, "strangers"},
      // After removing the player, a former friend can ask again like anybody else.
      {{"I ask", "Bob asks", "I look", "Bob removes", "Bob asks", "I look", "I look"}, "Bob is waiting"},
      {{"I ask", "Bob removes", "Bob asks", "I look", "I look"}, "Bob is waiting"},
  };
  for (const auto& c : cases) {
    std::string story;
    for (const std::string& step : c.steps) {
      story += step + ", ";
      Do(step);
    }
    EXPECT_EQ(Relationship(), c.relationship) << story;
    Do("I remove");
    Do("Bob removes");
    Do("I look");
    ASSERT_EQ(Relationship(), "strangers") << "after: " << story;
  }
}

// A friend who sends a request has lost their list, and gets one in return. Their game may take that for the same.
TEST_F(Friendship, FriendsAnswerARequestOnlyOnce) {
  for (const char* step : {"I ask", "Bob asks", "I look"}) Do(step);
  for (const bool answered : {true, false}) {
    SocialService::Data().Delete("socials/bob/friendRequests/" + playerId);
    for (const char* step : {"Bob asks", "I look"}) Do(step);
    EXPECT_EQ(Read("bob/friendRequests").contains(playerId), answered);
  }
}

// Checks the friend's row in the list, and the window that it opens.
TEST_F(Friendship, ShowsOnlineStatusAndPossibleActions) {
  for (const auto& [id, name, trophies] :
       {std::tuple("amy", "Amy", 80), {"bob", "Bob", 1200}, {"cid", "Cid", 5}, {"dan", "Dan", 5}}) {
    Write(fmt::format("names/{}", id), id);
    Write(fmt::format("{}/profile", id), {{"Nickname", name}, {"Trophies", trophies}});
  }
  UserData::Instance->userDataInfo.friendPhotonIDs = {"amy", "bob"};
  UserData::Instance->userDataInfo.outgoingFriendRequests = {"dan"};
  Write(playerId + "/friendRequests/cid", NextTimestamp());
  Write("bob/onlineTimestamp", GameClock::UtcNowTicks(false));
  SceneObject* page = Canvas::Show(Template::Load("ui/cards/menu_friends"));
  page->SetActive(true);
  Friends().ChatClient->UpdateOnlineFriends();
  Do("I look");

  const auto shownRows = [&] {
    std::vector<std::string> rows;
    for (const SceneObject* row : page->Child("All/Friends/List/Content")->Children()) {
      if (!row->Active()) continue;
      const FriendPrefab& all = *row->Get<FriendPrefab>();
      const bool lit = Colour(all.onlineStatusIcon->colour) == Colour(all.onlineColour);
      EXPECT_EQ(lit, all.onlineStatusText->Words() == "Online") << all.nameText->Words();
      rows.push_back(fmt::format("{}: {}, {}{}{}", all.nameText->Words(), all.onlineStatusText->Words(),
                                 all.trophiesText->Words(), all.unknownAvatar->ActiveSelf() ? "" : ", face",
                                 all.IsNotified() ? " !" : ""));
    }
    return rows;
  };
  const std::string trophies = "<sprite=trophy> ";
  EXPECT_EQ(shownRows(), (std::vector<std::string>{
                             "Bob: Online, " + trophies + "1,200, face", "Amy: Offline, " + trophies + "80, face",
                             "Cid: Wants to be friends, " + trophies + "??? !", "Dan: Invited, " + trophies + "???"}));

  const auto visibleParts = [&](const char* id) {
    FriendPopup* window = Canvas::Show(Template::Load("ui/cards/friend_popup"))->Get<FriendPopup>();
    window->Init(*Friends().FindProfile(id));
    std::string parts;
    for (const char* part :
         {"Pvp", "PvpOff", "Coop", "CoopOff", "JoinPvp", "JoinCoop", "Remove", "Request/Accept", "Request/Refuse"})
      if (window->object->Child(fmt::format("Panel/{}", part))->Active()) parts += std::string(part) + " ";
    Destroy(window->object);
    app.Step();
    return parts;
  };
  EXPECT_EQ(visibleParts("bob"), "Pvp Coop Remove ");
  EXPECT_EQ(visibleParts("amy"), "PvpOff CoopOff Remove ");
  EXPECT_EQ(visibleParts("cid"), "PvpOff CoopOff Request/Accept Request/Refuse ");
  EXPECT_EQ(visibleParts("dan"), "PvpOff CoopOff Request/Refuse ");
  for (const auto& [match, offered] :
       {std::pair("Multiplayer", "JoinPvp Remove "), {"MultiplayerCoop", "JoinCoop Remove "}}) {
    Friends().SaveAndDisplayMessage("bob", fmt::format("{},ABCD,us", match));
    EXPECT_EQ(visibleParts("bob"), offered);
    FriendPrefab& row = *page->Child("All/Friends/List/Content")->Children()[0]->Get<FriendPrefab>();
    row.UpdateDisplay();
    EXPECT_EQ(row.joinButton->label, match == std::string("Multiplayer") ? "JOIN DUEL" : "JOIN IN");
  }

  FriendPopup* window = Canvas::Show(Template::Load("ui/cards/friend_popup"))->Get<FriendPopup>();
  window->Init(*Friends().FindProfile("cid"));
  window->AcceptFriend();
  EXPECT_FALSE(window->acceptFriendButton->object->ActiveSelf()) << "the service hasn't answered yet";
}

TEST_F(Friendship, FriendsSeeTheCurrentProfile) {
  UserData& user = *UserData::Instance;
  for (const int more : {0, 30}) {
    user.ArenaTrophies()[0] += more;
    Friends().PublishProfile();
    Settle();
    EXPECT_EQ(Read(playerId + "/profile")["Trophies"], user.TotalTrophies());
    EXPECT_EQ(Read(playerId + "/profile")["Nickname"], user.Nickname());
  }
  user.SetNickname("Zoe");
  Settle();
  EXPECT_EQ(Read("names/zoe"), playerId) << "friends can find the player by the new name";
  FriendShareButtons::CopyLink();
  const auto link = QvFirebaseDynamicLinks::ParametersOf(Clipboard::Text());
  EXPECT_EQ(LookupOr(link, std::string(QvFirebaseDynamicLinks::SocialInvite), ""), user.Nickname());
}

TEST_F(Friendship, BeginsOnceIfAcceptIsPressedTwice) {
  for (const char* step : {"Bob asks", "I look"}) Do(step);
  for (int press = 0; press < 2; ++press) Friends().AcceptFriendRequest({.PhotonUserId = "bob"}, {});
  Settle();
  EXPECT_EQ(Relationship(), "friends");
}

TEST_F(Friendship, InviteLinksSendAFriendRequest) {
  const auto link = [](const std::string& name) {
    return QvFirebaseDynamicLinks::CreateDynamicLink("https://go.test", "app", "1", "app", "https://page.test",
                                                     {{QvFirebaseDynamicLinks::SocialInvite, name}});
  };
  using enum QvAddFriendStatus;
  UserData& user = *UserData::Instance;
  Write("names/" + LowerCase(user.Nickname()), playerId);
  const struct {
    std::string typed;
    int trophies;
    QvAddFriendStatus status;
    const char* referrer;
  } cases[] = {{"Nobody", 0, NotExist, ""},
               {link(user.Nickname()), 0, Yourself, ""},
               {link("Bob"), 900, Success, ""},  // an experienced player doesn't count as referred
               {link("Bob"), 0, Success, "bob"}};
  for (const auto& c : cases) {
    user.ArenaTrophies()[0] = c.trophies;
    user.userDataInfo.outgoingFriendRequests.clear();
    QvAddFriendStatus reported = UnknownError;
    QvFirebaseDynamicLinks::SetReferrer(c.typed, [&](QvAddFriendStatus status) { reported = status; });
    Settle();
    EXPECT_EQ(reported, c.status) << c.typed;
    EXPECT_EQ(user.userDataInfo.referer, c.referrer) << c.typed;
    EXPECT_EQ(Read("bob/friendRequests").contains(playerId), c.status == Success) << c.typed;
  }
}

// Each new request shows a badge, until the player has seen it. After that they can take their time with the answer.
TEST_F(Friendship, ShowsABadgeOncePerRequest) {
  CopyObject(Template::Load("ui/overlay"))->Add<StandardUIController>();
  SceneObject* page = Canvas::Show(Template::Load("ui/cards/menu_friends"));
  page->SetActive(true);
  app.Run(0.1f);
  FriendListPrefab& list = *page->GetInChildren<FriendListPrefab>();
  Write("names/cid", "cid");
  Write("cid/profile", {{"Nickname", "Cid"}});
  for (const char* who : {"bob", "cid"}) {
    Write(playerId + "/friendRequests/" + who, NextTimestamp());
    for (const bool isNew : {true, false}) {
      SocialPageController::notifyFriends = false;
      Do("I look");
      list.DisplayFriends();
      EXPECT_EQ(SocialPageController::notifyFriends, isNew) << who;
    }
  }

  // The player answers by entering the friend's name. If the request can't be sent, the name stays there to be
  // corrected.
  for (const auto& [typed, left] : {std::pair("Nobody", "Nobody"), {"Bob", ""}}) {
    list.friendNick->SetWords(typed);
    list.SendFriendRequest();
    Settle();
    EXPECT_EQ(list.friendNick->Words(), left);
  }
  EXPECT_EQ(Relationship(), "friends");
}

TEST_F(Friendship, OffersAChestForEachInvitedFriendWhoPlays) {
  auto* shares =
      Canvas::Show(Template::Load("ui/cards/menu_friends"))->GetInChildren<FriendShareButtons>(Inactive::Include);
  UserDataInfo& record = UserData::Instance->userDataInfo;
  const std::tuple<const char*, std::string, int> friends[] = {
      {"amy", playerId, 500}, {"bob", playerId, 499}, {"cid", "", 900}, {"dan", playerId, 900}, {"eve", playerId, 900}};
  for (const auto& [id, referrer, trophies] : friends) {
    Write(fmt::format("{}/profile", id), {{"Nickname", id}, {"ReferrerId", referrer}, {"Trophies", trophies}});
    record.friendPhotonIDs.push_back(id);
  }
  record.claimedReferrals = {"eve"};
  Do("I look");
  for (SceneObject* part = shares->object; part; part = part->Parent()) part->SetActive(true);
  app.Run(1.5f);
  EXPECT_EQ(shares->pendingReferralClaims->Words(), "2");
  EXPECT_TRUE(shares->claimable->ActiveSelf());
  EXPECT_EQ(shares->totalReferrals->Words(), "Total Invited Friends: 1");
}

TEST_F(Friendship, AsksBeforeChangingTheRegionForAnInvite) {
  SceneObject* menu = CopyObject(Template::Load("ui/overlay"));
  auto* menus = menu->Add<StandardUIController>();
  menus->genericPopup = CopyObject(Template::Load("ui/generic_popup"), menu)->Get<GenericPopup>();
  UserDataInfo& record = UserData::Instance->userDataInfo;
  record.friendPhotonIDs = {"bob"};
  record.lastConnectedRegion = record.regionPref = "us";
  Do("I look");
  const PublicProfile bob = *Friends().FindProfile("bob");
  Friends().SaveAndDisplayMessage("bob", "Multiplayer,ABCD,eu");
  GenericPopup& question = *menus->genericPopup;
  for (const char* region : {"us", "eu"}) {
    QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, bob);
    app.Run(0.5f);
    EXPECT_TRUE(question.object->Active()) << region;
    EXPECT_FALSE(menu->Get<CustomMatchBackend>()) << "no match is set up before the player agrees";
    EXPECT_EQ(record.regionPref, "us");
    (region == std::string("us") ? question.cancelButton : question.okButton)->Press();
    app.Run(0.5f);
    EXPECT_EQ(record.regionPref, region);
  }
  manager->Rooms().answered.Raise({RoomRequest::Connect, Refusal::AnotherKey});
  EXPECT_EQ(record.regionPref, "") << "somebody has taken the player's id there, so they would stay offline";
  RoomServer server({});
  manager->Rooms().Connect({"127.0.0.1", server.Port(), "v1", playerId, playerId, NewSigningKey(), "us"});
  for (const double end = Time::RealNow() + 20; !manager->Rooms().Ready() && Time::RealNow() < end; app.Step())
    server.Step(0.001f);
  app.Run(0.1f);
  EXPECT_TRUE(manager->Rooms().Ready());
  EXPECT_FALSE(question.object->Active()) << "the same question again, and the same refusal after it";
  menus->OldFindingOpponentScreen = CopyObject(Template::Load("ui/cards/find_opponent"))->Get<CanvasFindingOpponent>();
  menus->OldFindingOpponentScreen->customGame = true;
  QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, bob);
  EXPECT_FALSE(question.object->Active()) << "the search for an opponent would hide it";
}

TEST_F(Friendship, AnInviteCanBeAcceptedAgainAfterAConnectionError) {
  CopyObject(Template::Load("ui/overlay"))->Add<StandardUIController>();
  UserData::Instance->userDataInfo.friendPhotonIDs = {"bob"};
  UserData::Instance->userDataInfo.lastConnectedRegion = "us";
  Do("I look");
  const PublicProfile bob = *Friends().FindProfile("bob");
  Friends().SaveAndDisplayMessage("bob", "Multiplayer,ABCD,us");
  QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, bob);
  EXPECT_TRUE(StepUntil(app, [] { return !Find<CustomMatchBackend>(); })) << "the attempt should have ended";
  Friends().OnlinePhotonFriends["bob"] = GameClock::UtcNowTicks();
  EXPECT_TRUE(Friends().HasPvPInvite(bob));
}

// If two friends invite each other at the same time, one of them has to join the other.
TEST_F(Friendship, InvitesAtTheSameTimeLeadToOneMatch) {
  RoomServer server({});
  const auto until = [&](const std::function<bool()>& done) {
    for (const double end = Time::RealNow() + 20; !done() && Time::RealNow() < end; app.Step()) server.Step(0.001f);
    return done();
  };
  RoomClient &rooms = manager->Rooms(), zoe;
  const std::string zoeId = "0";  // smaller than the player's id
  for (const auto& [client, id] : {std::pair(&rooms, playerId), {&zoe, zoeId}}) {
    client->Connect({"127.0.0.1", server.Port(), "v1", id, id, NewSigningKey(), "us"});
    ASSERT_TRUE(until([&] { return client->Ready(); }));
  }
  zoe.CreateRoom({.name = "ABCD",
                  .lobby = QvPhotonManager::CustomGameLobbyName,
                  .maxPlayers = 2,
                  .visible = false,
                  .playerTtl = -1,
                  .lobbyProperties = {QvPhotonManager::CoopKey},
                  .properties = {{QvPhotonManager::CoopKey, "false"}}});
  ASSERT_TRUE(until([&] { return zoe.Room(); }));
  Write("names/zoe", zoeId);
  Write(zoeId + "/profile", {{"Nickname", "Zoe"}});
  UserData::Instance->userDataInfo.friendPhotonIDs = {zoeId};
  Friends().OnlinePhotonFriends[zoeId] = GameClock::UtcNowTicks();
  Do("I look");
  const PublicProfile profile = *Friends().FindProfile(zoeId);

  auto* menus = CopyObject(Template::Load("ui/overlay"))->Add<StandardUIController>();
  FriendPopup* window = Canvas::Show(Template::Load("ui/cards/friend_popup"))->Get<FriendPopup>();
  window->Init(profile);
  app.Step();  // the menu leaves all rooms when it opens
  window->InvitePvp();
  EXPECT_NE(rooms.GetState(), RoomClient::State::Joining) << "nobody is invited if the search screen can't open";

  menus->OldFindingOpponentScreen = CopyObject(Template::Load("ui/cards/find_opponent"))->Get<CanvasFindingOpponent>();
  menus->OldFindingOpponentScreen->customGame = true;
  const Ref<CanvasFindingOpponent> search = menus->OldFindingOpponentScreen;
  RoomLink::SimulateConditions({.delay = 0.3});
  window->InvitePvp();
  Friends().SaveAndDisplayMessage(zoeId, "Multiplayer,ABCD,us");  // before the player's own room exists
  ASSERT_TRUE(until([&] { return search && rooms.Room() && rooms.Room()->name == "ABCD"; }));
  RoomLink::SimulateConditions({});

  // Zoe loses the connection before she hears that both are ready.
  auto* sync = (new SceneObject)->Add<RoomSyncListener>();
  app.Step();
  bool started = false, zoeCanFollow = false;
  manager->Run(sync->SyncRoomInformation([&] { started = true; }, {}));
  zoe.SendEvent({RoomSyncListener::readyEventCode, {"NotifyMasterReady", true}, To::All});
  ASSERT_TRUE(until([&] { return started; }));
  zoe.Disconnect();
  ASSERT_TRUE(until([&] { return rooms.IsMaster(); }));
  zoe.eventReceived.Add(
      [&](const RoomEvent& event) { zoeCanFollow = event.content == Json{"NotifyMasterReady", true}; });
  zoe.Reconnect();
  ASSERT_TRUE(until([&] { return zoe.Ready(); }));
  zoe.RejoinRoom("ABCD");
  EXPECT_TRUE(until([&] { return zoeCanFollow; })) << "the player would lose the stake, because she can't start";

  QvPhotonManager::LeaveRoom();
  Friends().SaveAndDisplayMessage(zoeId, "Multiplayer,GONE,us");
  QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, profile);
  EXPECT_TRUE(until([&] { return !search; })) << "the player returns to the menu if the friend has left";
}

TEST_F(Friendship, ANameChosenDuringAnOutageIsClaimedLater) {
  services::Settings::Set("social.database", "rooms");
  UserData::Instance->SetNickname("Zoe");  // there is no connection yet
  RoomServer server({.dataRules = SocialService::Rules()});
  const auto until = [&](const std::function<bool()>& done) {
    for (const double end = Time::RealNow() + 20; !done() && Time::RealNow() < end; app.Step()) server.Step(0.001f);
    return done();
  };
  RoomClient& service = SocialService::Client();
  service.Connect({"127.0.0.1", server.Port(), "v1", playerId, "", NewSigningKey(), "us"});
  ASSERT_TRUE(until([&] { return service.Ready(); }));
  const auto holder = SocialService::Data().Read(SocialController::PathOfName("Zoe"));
  ASSERT_TRUE(until([&] { return holder.Succeeded(); }));
  EXPECT_EQ(holder.Value(), playerId);
  service.Disconnect();
  services::Settings::Set("social.database", "friends-of-a-test");
}

TEST_F(Friendship, MarksPlayersWhoUseAnothersName) {
  Write("names/ben", "cid");
  for (const char* step : {"Bob asks", "I look"}) Do(step);
  const std::pair<const char*, const char*> cases[] = {
      {"Ben", "Ben (guest)"}, {"BEN ", "BEN (guest)"}, {"Bob", "Bob"}, {"<size=900>Bob\n", "size=900Bob (guest)"}};
  for (const auto& [name, shown] : cases) {
    Write("bob/profile", {{"Nickname", name}});
    Settle();
    EXPECT_EQ(Friends().FindProfile("bob")->Nickname, shown);
  }
  Write("names/ben", "bob");
  Write("bob/profile", {{"Nickname", "Ben"}});
  Settle();
  EXPECT_EQ(Friends().FindProfile("bob")->Nickname, "Ben") << "the name belongs to Bob now";
}

TEST_F(Friendship, ANewFriendCanInviteAtOnce) {
  Do("I ask");
  Write(playerId + "/friendRequests/bob", NextTimestamp());
  Write(playerId + "/incomingMessages/bob/1", "Multiplayer,ABCD,us");
  Write("bob/onlineTimestamp", GameClock::UtcNowTicks(false));
  EXPECT_TRUE(StepUntil(app, [&] { return Friends().HasPvPInvite({.PhotonUserId = "bob"}); }));
}

TEST_F(Friendship, DeliversMessagesOnlyFromFriends) {
  for (const char* step : {"I ask", "Bob asks", "I look"}) Do(step);
  ASSERT_TRUE(Friends().FindProfile("bob"));
  const PublicProfile bob = *Friends().FindProfile("bob");
  const std::string box = playerId + "/incomingMessages";
  Write(box, {{"bob", {{"20", "Multiplayer,ABCD,us"}, {"3", "MultiplayerCoop,EFGH,us"}, {"soon", "hi"}, {"4", 5}}},
              {"cid", {{"1", "hi"}}}});
  Write("bob/onlineTimestamp", GameClock::UtcNowTicks(false));
  Friends().ChatClient->UpdateOnlineFriends();
  Friends().ChatClient->CheckMessages();
  ASSERT_TRUE(StepUntil(app, [&] { return Read(box)["bob"].empty() && Read(box)["cid"].empty(); }));
  EXPECT_EQ(Friends().GetMessages(bob).size(), 3u) << "the first invite, its end, and the second one";
  EXPECT_TRUE(Friends().GetMessages({.PhotonUserId = "cid"}).empty());
  EXPECT_TRUE(Friends().HasPvPInvite(bob));
  EXPECT_FALSE(Friends().HasCoopInvite(bob)) << "the second invite replaces the first";

  Time::AdvanceFakeClock(31);
  Friends().ChatClient->UpdateOnlineFriends();
  EXPECT_FALSE(Friends().HasPvPInvite(bob)) << "Bob is offline by now";
  Destroy(manager->object);
  Restart();
  EXPECT_EQ(UserData::Instance->userDataInfo.friendPhotonIDs, std::vector<std::string>{"bob"});
}
