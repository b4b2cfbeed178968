#pragma once
#include "game/Game.h"

class VKX_PhotonNetwork;

// Lists the races that other players in the room offer, with a button to offer one.
class LiveEventsScreen : public Component {
 public:
  Ref<SceneObject> liveEventListGO;  // parent of the list
  Ref<SceneObject> liveEventListItemPrefab;
  Ref<SceneObject> nobody;  // shown while the list is empty

  void UpdateSetActive(bool isActive);
  void CreateLiveEvent();
  void JoinRace(VKX_PhotonNetwork* opponent);  // if the opponent offers one; never called so far
  void Close() { UpdateSetActive(false); }
  void OnUpdate() override;
  MEMBERS(LiveEventsScreen, Component, liveEventListGO, liveEventListItemPrefab, nobody, CreateLiveEvent, Close)

 private:
  void ListOffers();  // unless the player is waiting for an opponent
  void JoinFromList(VKX_PhotonNetwork* opponent);
  std::vector<int> listed;  // view ids of the cars whose offers are listed
};
