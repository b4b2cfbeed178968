#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Invite links: a person who opens one gets the game. Nothing hands the link to HandleDynamicLink so far, so he enters
// it himself, or his friend's name (FriendShareButtons::SetReferrer).
class QvFirebaseDynamicLinks : public Component {
 public:
  using Parameters = OrderedMap<std::string, std::string>;
  static inline Ref<QvFirebaseDynamicLinks> Instance;

  // `parameters` travel inside the deep link, which has no "?" of its own.
  static std::string CreateDynamicLink(std::string urlPrefix, const std::string& androidPackageName,
                                       const std::string& appleStoreId, const std::string& iOSBundleID,
                                       const std::string& deepLink, const Parameters& parameters);
  // The parameters of such a link; empty for any other text.
  static Parameters ParametersOf(const std::string& url);

  void HandleDynamicLink(const std::string& url);

  void OnCreate() override;
  MEMBERS(QvFirebaseDynamicLinks, Component)
};
