#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/bundles/DataAssets.h"

// Reads the lists of rewards for the season pass, the check-in, events and the trophy road.
struct RewardLists {
  // Whether there is such a reward. As long as the cards have not loaded, any card id is accepted.
  static bool Exists(const RewardInfo& reward);
  static int PlayersArena();  // for RewardInfo::rewardArena

  // Returns nullopt if the text is missing or can't be read.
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
  // Removes rewards that don't exist, so that a mistake in the data only costs that one reward.
  template <class T>
  static void DropUnknown(std::vector<T>& rewards, std::string_view name) {
    std::erase_if(rewards, [&](const T& reward) {
      if (Exists(reward)) return false;
      LogError("[Rewards] {}: there is no {} \"{}\"", name, reward.rewardType, reward.rewardId);
      return true;
    });
  }
};
