#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/bundles/DataAssets.h"

// How the lists of rewards are read: season, check-in, events and road.
struct RewardLists {
  // Whether there is such a reward. Cards that are not loaded yet get the benefit of the doubt.
  static bool Exists(const RewardInfo& reward);
  static int PlayersArena();

  // None when the text is missing or not JSON.
  template <class T>
  static std::optional<T> Read(const TextAsset& text, std::string_view name) {
    if (!text || text->empty()) {
      LogWarning("[Rewards] {} is missing", name);
      return {};
    }
    T list;
    if (!Guard(name, [&] { list = ObscuredDataUtils::FromJson<T>(*text, false); })) return {};
    return list;
  }
  // Leaves out what does not exist, so that one slip in the data costs one reward.
  template <class T>
  static void DropUnknown(std::vector<T>& rewards, std::string_view name) {
    std::erase_if(rewards, [&](const T& reward) {
      if (Exists(reward)) return false;
      LogError("[Rewards] {}: there is no {} \"{}\"", name, reward.rewardType, reward.rewardId);
      return true;
    });
  }
};
