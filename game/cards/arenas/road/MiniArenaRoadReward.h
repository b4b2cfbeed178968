#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

class AvatarPrefab;
class MenuEmotePrefab;
struct TrophyRewardInfo;

// A small tile with the next reward of the trophy road.
class MiniArenaRoadReward : public Component {
 public:
  Ref<SceneObject> coinReward, gemReward, commonReward, rareReward, epicReward, legendaryReward, eventTicketReward,
      chestReward;  // at most one of them is shown
  Ref<Image> chestImage;
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<AvatarPrefab> avatarPrefab;

  void SetRewardDisplay(const TrophyRewardInfo& rewardInfo);
  MEMBERS(MiniArenaRoadReward, Component, coinReward, gemReward, commonReward, rareReward, epicReward, legendaryReward,
          eventTicketReward, chestReward, chestImage, emotePrefab, avatarPrefab)
};
