#pragma once
#include "game/Game.h"

class VKX_PhotonNetwork;

// The races that others in the room offer, and a button to offer one.
class LiveEventsScreen : public Component {
 public:
  Ref<SceneObject> liveEventListGO;  // holds the list
  Ref<SceneObject> liveEventListItemPrefab;
  Ref<SceneObject> nobody;  // shown while the list is empty

  void UpdateSetActive(bool isActive);
  void CreateLiveEvent();
  void JoinRace(VKX_PhotonNetwork* opponent);
  void Close() { UpdateSetActive(false); }
  void OnUpdate() override;
  MEMBERS(LiveEventsScreen, Component, liveEventListGO, liveEventListItemPrefab, nobody, CreateLiveEvent, Close)

 private:
  void ListOffers();
  void JoinFromList(VKX_PhotonNetwork* opponent);
  std::vector<int> listed;  // by the numbers of their cars
};
