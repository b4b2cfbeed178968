#include "game/cards/online/SocialController.h"

#include "engine/base/Format.h"
#include "engine/platform/WebRequest.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/player/PublicProfile.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "services/Functions.h"

REGISTER(SocialController)

namespace {

// Each folder needs a rule in SocialService::Rules().
constexpr const char *friendRequests = "friendRequests", *rejectedRequests = "rejectedRequests",
                     *incomingMessages = "incomingMessages", *onlineTimestamp = "onlineTimestamp";

std::string PathOf(const std::string& id, const std::string& rest) {
  return fmt::format("{}/{}/{}", SocialController::SocialPath, id, rest);
}

std::string OwnId() { return UserData::Instance->PhotonUserID(); }

// Whether the id is a single key, so that it can't lead to another path.
bool IsKey(const std::string& id) {
  return !StandardModule::ExtensionMethods::IsNullWhiteSpaceOrEmptyJson(id) && SocialService::SafeKey(id) == id;
}

Task<> NotSent(const std::string& why) {
  Log("[SocialController] no message is sent: {}", why);
  const auto task = Task<>::Begin();
  task.Fail(why);
  return task;
}

void ReportSuccess(const Task<>& task, const Action<bool>& callback) {
  task.Then([callback](const Task<>& done) { callback(done.Succeeded()); });
}

}  // namespace

void SocialController::OnCreate() {
  if (!Instance) Instance = this;
}

void SocialController::OnUpdate() {
  if (initialized || !SocialService::IsAvailable() || !QvPhotonManager::Friends()) return;
  initialized = true;
  ClaimOwnName();
  UserData::OnNameChange.Add(this, &SocialController::ClaimOwnName);
}

// Friends find the player by this name. If it was chosen without a connection, the claim waits for the next one.
void SocialController::ClaimOwnName() {
  if (const UserData* user = UserData::Instance.Get(); user && !user->Nickname().empty())
    SocialService::Data().Write(PathOfName(user->Nickname()), OwnId());
}

// --- Names

std::string SocialController::PathOfName(const std::string& name) {
  return PathOf("names", SocialService::SafeKey(LowerCase(name)));
}

void SocialController::ClaimName(const std::string& name, const Action<bool>& callback) {
  if (!SocialService::IsAvailable()) return callback(true);
  const Task<> claim = SocialService::Data().Write(PathOfName(name), OwnId());
  claim.Then([callback](const Task<>& done) { callback(done.Succeeded() || !SocialService::IsAvailable()); });
}

Task<> SocialController::ReleaseName() {
  const bool wasEverOnline = UserData::FinishedLoading() && UserData::Instance->userDataInfo.photonId.has_value();
  if (!wasEverOnline) return Task<>::Of({});
  SocialService::Connect();
  return SocialService::Data().Delete(PathOfName(UserData::Instance->Nickname()));
}

// --- Requests

void SocialController::SetFriendRequestOnFirebase(const PublicProfile& pp,
                                                  const Action<SendFriendRequestErrors>& callback) {
  using enum SendFriendRequestErrors;
  if (!IsKey(pp.PhotonUserId)) return callback(InvalidPhotonId);
  if (!initialized) return callback(ErrorNotInit);
  SocialService::Data()
      .Write(PathOf(pp.PhotonUserId, fmt::format("{}/{}", friendRequests, OwnId())), GameClock::UtcNowTicks())
      .Then([callback](const Task<>& written) {
        if (written.Succeeded()) return callback(NoError);
        callback(written.Status() == TaskState::Cancelled ? Cancelled : Faulted);
      });
}

// Skips invalid entries, which anybody could write. If there are so many that some may be missing, reads those of the
// players in `alwaysInclude` one by one, so that a flood of strangers can't hide them.
Routine SocialController::GetTimes(std::string folder, std::vector<std::string> alwaysInclude,
                                   Action<const Times*> callback) {
  constexpr size_t completeBelow = 100;  // entries; an answer that was cut off always has more
  static_assert(completeBelow < services::rooms::SharedData::maxRead);  // SharedData.cpp also applies `largestRead`
  const Task<Json> read = SocialService::Data().Read(PathOf(OwnId(), folder));
  co_await Until([read] { return read.Done(); });
  if (!read.Succeeded()) co_return callback(nullptr);
  Times times;
  const auto addTime = [&times](const std::string& id, const Json& ticks) {
    if (ticks.is_number_integer()) times[id] = ticks.get<int64_t>();
  };
  if (read.Value().is_object())
    for (const auto& [id, ticks] : read.Value().items()) addTime(id, ticks);

  std::vector<std::pair<std::string, Task<Json>>> singleReads;
  if (times.size() >= completeBelow)
    for (const std::string& id : alwaysInclude)
      if (IsKey(id) && !times.contains(id))
        singleReads.emplace_back(id, SocialService::Data().Read(PathOf(OwnId(), fmt::format("{}/{}", folder, id))));
  for (const auto& [id, singleRead] : singleReads) {
    co_await Until([singleRead] { return singleRead.Done(); });
    if (singleRead.Succeeded()) addTime(id, singleRead.Value());
  }
  callback(&times);
}

void SocialController::GetFriendRequests(const std::vector<std::string>& alwaysInclude,
                                         const Action<const Times*>& callback) {
  Run(GetTimes(friendRequests, alwaysInclude, callback));
}
void SocialController::GetRejectedRequests(const std::vector<std::string>& alwaysInclude,
                                           const Action<const Times*>& callback) {
  Run(GetTimes(rejectedRequests, alwaysInclude, callback));
}

void SocialController::SetRejectedRequest(const std::string& photonId, const Action<bool>& callback) {
  if (!IsKey(photonId)) return callback(false);
  ReportSuccess(SocialService::Data().Write(PathOf(photonId, fmt::format("{}/{}", rejectedRequests, OwnId())),
                                            GameClock::UtcNowTicks()),
                callback);
}

void SocialController::ClearRejectedRequests(const Action<bool>& callback) {
  ReportSuccess(SocialService::Data().Delete(PathOf(OwnId(), rejectedRequests)), callback);
}

void SocialController::ClearFriendRequest(const std::string& requesterPhotonId, const std::string& targetPhotonId,
                                          const Action<bool>& callback) {
  if (!IsKey(requesterPhotonId) || !IsKey(targetPhotonId)) return callback(false);
  ReportSuccess(
      SocialService::Data().Delete(PathOf(targetPhotonId, fmt::format("{}/{}", friendRequests, requesterPhotonId))),
      callback);
}

// --- Messages

Task<> SocialController::SendPrivateMessage(const std::string& senderPhotonId, const std::string& targetPhotonId,
                                            int64_t ticks, const std::string& message) {
  if (message.empty()) return NotSent("Message is empty");
  if (!IsKey(senderPhotonId) || !IsKey(targetPhotonId)) return NotSent("TargetUserId is no key");
  if (!SocialService::IsAvailable()) return NotSent("there is no connection");
  const Task<> written = SocialService::Data().Write(
      PathOf(targetPhotonId, fmt::format("{}/{}/{}", incomingMessages, senderPhotonId, ticks)), message);
  written.Then([](const Task<>& done) {
    if (!done.Succeeded()) LogError("Failed to send private message");
  });
  return written;
}

void SocialController::GetIncomingMessages(const Action<const Messages*>& callback) {
  if (std::exchange(fetchingMessages, true)) return;
  const std::string folder = PathOf(OwnId(), incomingMessages);
  SocialService::Data().Read(folder).Then(
      [self = Ref<SocialController>(this), folder, callback](const Task<Json>& read) {
        if (!self) return;
        if (!read.Succeeded()) {
          callback(nullptr);
          self->fetchingMessages = false;
          return;
        }
        Messages messages;
        std::vector<std::string> paths;
        if (read.Value().is_object())
          for (const auto& [sender, all] : read.Value().items())
            for (const auto& [key, message] : all.items()) {
              paths.push_back(fmt::format("{}/{}/{}", folder, sender, key));
              const auto ticks = ParseInteger(key);
              if (ticks && message.is_string()) messages[sender][*ticks] = message.get<std::string>();
            }
        callback(&messages);
        self->ClearMessages(paths, {self.Get(), [self] { self->fetchingMessages = false; }});
      });
}

// Deletes them all at once, so that an inbox full of messages from strangers doesn't delay the next invite.
void SocialController::ClearMessages(const std::vector<std::string>& pathsToClear, const Action<>& callback) {
  if (pathsToClear.empty()) return callback();
  const auto remaining = std::make_shared<size_t>(pathsToClear.size());
  for (const std::string& path : pathsToClear)
    SocialService::Data().Delete(path).Then([remaining, callback](const Task<>&) {
      if (--*remaining == 0) callback();
    });
}

// --- Online times

void SocialController::UpdateOnlineTime(const std::string& updatingPhotonId, int64_t timestamp) {
  if (!SocialService::IsAvailable()) return;
  SocialService::Data().Write(PathOf(updatingPhotonId, onlineTimestamp), timestamp).Then([](const Task<>& written) {
    if (!written.Succeeded()) Log("Failed to update my online time for my friends! :<");
  });
}

void SocialController::EnsureSubscribedToOnlineTimes(const std::vector<std::string>& photonIdsToCheck,
                                                     const Action<std::string, int64_t>& timestampCallback) {
  for (const std::string& id : photonIdsToCheck)
    if (IsKey(id) && subscribedIds.insert(id).second)
      SocialService::Data().Listen(PathOf(id, onlineTimestamp),
                                   {this, [id, timestampCallback](const Json& value, const std::string& error) {
                                      if (!error.empty()) return LogError("[SocialController] {}", error);
                                      timestampCallback(id, value.is_number_integer() ? value.get<int64_t>() : 0);
                                    }});
}

// --- Push notifications

void SocialController::YeetNotificationToUser(const PublicProfile& pp, const std::string& title,
                                              const std::string& body) {
  if (StandardModule::ExtensionMethods::IsNullWhiteSpaceOrEmptyJson(pp.RegistrationToken))
    return LogWarning("That player has no push token on the profile: no notification is sent.");
  const Json payload{{"body", body}, {"title", title}, {"fcmToken", pp.RegistrationToken}};
  const auto request = WebRequest::Post(services::Functions::Address() + "api/sendNotification", JsonText(payload));
  request->Send();
  Run([request]() -> Routine {
    co_await request;
    if (request->Result() != WebResult::Success) LogWarning("The notification was not sent: {}", request->Error());
  });
}
