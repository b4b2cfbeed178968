#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/driving/player/cars/CarData.h"

class VKX_PhotonNetwork;

// A race that another player offers: shows the player's name and car, and a button to accept the offer.
class LiveEventListItem : public Component {
 public:
  Ref<Image> carIconImage;
  Ref<Text> usernameTitleText;         // without markup, since a name may contain anything
  std::vector<Ref<Text>> rewardTexts;  // the coins to win; not shown so far
  Ref<SceneObject> joinButton;

  using Rewards = OrderedMap<ResourceType, int>;
  void SetLiveEventInfo(VKX_PhotonNetwork* opponent, const Rewards& rewards, Action<VKX_PhotonNetwork*> onJoinRace);
  void OnJoinRace() { _onJoinRace(_opponent.Get()); }
  MEMBERS(LiveEventListItem, Component, carIconImage, usernameTitleText, rewardTexts, joinButton, OnJoinRace)

 private:
  Action<VKX_PhotonNetwork*> _onJoinRace;
  Ref<VKX_PhotonNetwork> _opponent;
};
