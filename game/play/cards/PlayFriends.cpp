// Steps for play scripts that simulate friends, to test and measure a full list:
//   friends 100       adds friends to the player's list until there are 100, and waits until all of them are online
//   friends invite    the next of them invites the player to a duel
#include "engine/base/Crypto.h"
#include "engine/play/PlayScript.h"
#include "game/cards/online/FriendRecords.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "services/rooms/RoomDatabase.h"

using namespace services::rooms;

namespace {

// A simulated friend: a client that is online and can send invites, but doesn't run a game.
class SimulatedFriend : public RoomClient {
 public:
  explicit SimulatedFriend(int number) : data(*this), name(fmt::format("Friend{:03}", number)) {
    Connection service = SocialService::Client().Service();
    service.user = service.nickname = name;
    service.key = NewSigningKey();
    Connect(service);
  }
  const std::string& Name() const { return name; }

  void Update() {
    constexpr double heartbeatInterval = 10;  // seconds; a little more often than the game does
    if (GetState() != State::Connected || engine::Time::RealNow() < nextHeartbeat) return;
    if (nextHeartbeat == 0) {
      Write(SocialController::PathOfName(name), name);
      Write(PathOf(name, "profile"), ToJson(PublicProfile{.Trophies = 500, .Nickname = name}));
    }
    nextHeartbeat = engine::Time::RealNow() + heartbeatInterval;
    Write(PathOf(name, "onlineTimestamp"), GameClock::UtcNowTicks(/*applyAdvanceDays*/ false));
  }
  void Invite(const std::string& player) {
    const std::string path = fmt::format("incomingMessages/{}/{}", name, GameClock::UtcNowTicks());
    Write(PathOf(player, path), InviteMessage::Write(MatchType::Multiplayer, "ABCD", "us"));
  }

 private:
  static std::string PathOf(const std::string& id, const std::string& rest) {
    return fmt::format("{}/{}/{}", SocialController::SocialPath, id, rest);
  }
  // The service rejects paths that aren't in SocialService::Rules().
  void Write(const std::string& path, const Json& value) {
    data.Write(path, value).Then([path](const Task<>& written) {
      if (!written.Succeeded()) LogError("[Play] a friend could not write to {}", path);
    });
  }
  RoomDatabase data;
  const std::string name;
  double nextHeartbeat = 0;  // real time
};

std::vector<std::unique_ptr<SimulatedFriend>>& SimulatedFriends() {
  // Created after RoomClient's list of all clients, so that the friends are destroyed before that list.
  static std::vector<std::unique_ptr<SimulatedFriend>> all;
  return all;
}

const AtFrame updateFriends(FramePhase::Begin, [] {
  for (const auto& one : SimulatedFriends()) one->Update();
});

const PlayVerb friendsVerb("friends", [](PlayStep& step) {
  if (!step.WaitFor(SocialService::IsAvailable() && QvPhotonManager::Instance->PhotonFriends(), 30)) return false;
  UserData& user = *UserData::Instance;
  if (step.Argument(1) == "invite") {
    static size_t next = 0;
    SimulatedFriends().at(next++)->Invite(user.PhotonUserID());
    return true;
  }
  for (int number = int(SimulatedFriends().size()) + 1; number <= std::stoi(step.Argument(1)); ++number) {
    SimulatedFriends().push_back(std::make_unique<SimulatedFriend>(number));
    user.userDataInfo.friendPhotonIDs.push_back(SimulatedFriends().back()->Name());
  }
  const auto& all = SimulatedFriends();
  const auto isThere = [](const auto& one) { return one->GetState() == RoomClient::State::Connected; };
  return step.WaitFor(std::all_of(all.begin(), all.end(), isThere), 30);
});

}  // namespace
