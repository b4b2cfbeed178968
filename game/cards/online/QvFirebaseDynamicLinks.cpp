#include "game/cards/online/QvFirebaseDynamicLinks.h"

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/ExtensionMethods.h"

REGISTER(QvFirebaseDynamicLinks)

namespace {

constexpr std::string_view deepLinkStart = "/?link=";

std::string Unescaped(std::string_view text) {
  std::string plain;
  while (!text.empty()) {
    const auto decoded = text[0] == '%' && text.size() > 2 ? FromHex(text.substr(1, 2)) : std::nullopt;
    plain += decoded ? *decoded : text.substr(0, 1);
    text.remove_prefix(decoded ? 3 : 1);
  }
  return plain;
}

}  // namespace

void QvFirebaseDynamicLinks::OnCreate() {
  if (!Instance) Instance = this;
}

std::string QvFirebaseDynamicLinks::CreateDynamicLink(std::string urlPrefix, const std::string& androidPackageName,
                                                      const std::string& appleStoreId, const std::string& iOSBundleID,
                                                      const std::string& deepLink, const Parameters& parameters) {
  std::string query;
  for (const auto& [key, value] : parameters) {
    if (!query.empty()) query += '&';
    query += key;
    // Values are escaped separately, because a name may contain "&".
    if (!StandardModule::ExtensionMethods::IsNullWhiteSpaceOrEmptyJson(value)) query += "=" + EscapeUrl(value);
  }
  if (urlPrefix.ends_with('/')) urlPrefix.pop_back();
  return fmt::format("{}{}{}?{}&apn={}&isi={}&ibi={}", urlPrefix, deepLinkStart, deepLink, EscapeUrl(query),
                     androidPackageName, appleStoreId, iOSBundleID);
}

QvFirebaseDynamicLinks::Parameters QvFirebaseDynamicLinks::ParametersOf(const std::string& url) {
  Parameters parameters;
  const size_t start = url.find(deepLinkStart);
  if (start == url.npos) return parameters;
  const size_t question = url.find('?', start + deepLinkStart.size());
  if (question == url.npos) return parameters;
  // CreateDynamicLink() escapes the values, then the whole query.
  const std::string escaped = url.substr(question + 1);
  const std::string query = Unescaped(escaped.substr(0, escaped.find('&')));
  for (const std::string& parameter : SplitAt(query, '&')) {
    const size_t keyEnd = std::min(parameter.find('='), parameter.size());
    const size_t valueStart = std::min(keyEnd + 1, parameter.size());
    parameters[parameter.substr(0, keyEnd)] = Unescaped(parameter.substr(valueStart));
  }
  return parameters;
}

void QvFirebaseDynamicLinks::HandleDynamicLink(const std::string& url) {
  Log("Received dynamic link of {} letters", url.size());
  const Parameters parameters = ParametersOf(url);
  if (const std::string* name = Lookup(parameters, std::string(SocialInvite)); name && !name->empty())
    SetReferrer(*name, {});
}

void QvFirebaseDynamicLinks::SetReferrer(const std::string& nameOrLink, const Action<QvAddFriendStatus>& callback) {
  const auto parameters = ParametersOf(nameOrLink);
  const std::string* nameInLink = Lookup(parameters, std::string(SocialInvite));
  const std::string name = UserData::SanitizeNickname(nameInLink ? *nameInLink : nameOrLink);
  if (name.empty()) return callback(QvAddFriendStatus::NotExist);
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends || !SocialService::IsAvailable()) return callback(QvAddFriendStatus::UnknownError);
  SocialService::Data().Read(SocialController::PathOfName(name)).Then([name, callback](const Task<Json>& read) {
    QvPhotonFriends* friendsNow = QvPhotonManager::Friends();
    if (!read.Succeeded() || !friendsNow) return callback(QvAddFriendStatus::UnknownError);
    if (!read.Value().is_string()) return callback(QvAddFriendStatus::NotExist);
    const std::string id = read.Value().get<std::string>();
    UserData& user = *UserData::Instance;
    if (id == user.PhotonUserID()) return callback(QvAddFriendStatus::Yourself);
    if (user.userDataInfo.referer.empty() && user.TotalTrophies() <= trophiesOfNewPlayers) {
      user.userDataInfo.referer = id;
      user.SaveUserData(true);
    }
    friendsNow->SendFriendRequest(name, callback);  // referrals only count between friends
  });
}
