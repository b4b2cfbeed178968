#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

enum class QvAddFriendStatus : int;

// Invite links, which lead people to the game. Nothing passes an opened link to HandleDynamicLink() so far, so new
// players enter the link or their friend's name themselves.
class QvFirebaseDynamicLinks : public Component {
 public:
  using Parameters = OrderedMap<std::string, std::string>;
  static constexpr const char* SocialInvite = "friend";  // the parameter that holds the player's name
  static constexpr int trophiesOfNewPlayers = 800;       // players with more trophies can no longer name a referrer
  static inline Ref<QvFirebaseDynamicLinks> Instance;

  // `parameters` become the query of the deep link, which must not have one yet.
  static std::string CreateDynamicLink(std::string urlPrefix, const std::string& androidPackageName,
                                       const std::string& appleStoreId, const std::string& iOSBundleID,
                                       const std::string& deepLink, const Parameters& parameters);
  // The parameters of such a link; empty for any other text.
  static Parameters ParametersOf(const std::string& url);

  void HandleDynamicLink(const std::string& url);
  // Stores who has invited the player, by name or link, and sends them a friend request.
  static void SetReferrer(const std::string& nameOrLink, const Action<QvAddFriendStatus>& callback);

  void OnCreate() override;
  MEMBERS(QvFirebaseDynamicLinks, Component)
};
