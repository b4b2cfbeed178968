#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

enum class QvAddFriendStatus : int;

// Invite links: a person who opens one gets the game. Nothing hands the link to HandleDynamicLink so far, so he enters
// it himself, or his friend's name.
class QvFirebaseDynamicLinks : public Component {
 public:
  using Parameters = OrderedMap<std::string, std::string>;
  static constexpr const char* SocialInvite = "friend";  // the parameter that holds the player's name
  static constexpr int trophiesOfNewPlayers = 800;       // with more, nobody can say any longer who invited him
  static inline Ref<QvFirebaseDynamicLinks> Instance;

  // `parameters` travel inside the deep link, which has no "?" of its own.
  static std::string CreateDynamicLink(std::string urlPrefix, const std::string& androidPackageName,
                                       const std::string& appleStoreId, const std::string& iOSBundleID,
                                       const std::string& deepLink, const Parameters& parameters);
  // The parameters of such a link; empty for any other text.
  static Parameters ParametersOf(const std::string& url);

  void HandleDynamicLink(const std::string& url);
  // Remembers who has brought the player here, by name or link, and asks him to be friends.
  static void SetReferrer(const std::string& nameOrLink, const Action<QvAddFriendStatus>& callback);

  void OnCreate() override;
  MEMBERS(QvFirebaseDynamicLinks, Component)
};
