#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModules::Social_Platform_Plugin {
class QvAchievement;
}

namespace StandardModules::QvQuestRewards {

enum class RewardCategory { background, tileset, CardFace, CardBack };

// An item that is unlocked with stars.
struct Reward {
  int ID = 0;
  RewardCategory Category = RewardCategory::background;
  int Cost = 0;  // stars needed; they aren't spent
  std::string TexturePath;

  bool IsAffordable() const;
  void Activate() const;
  std::string ToString() const;
};

// Gives stars for achievements, and unlocks rewards with them. Fill `Rewards` before the first award, otherwise some
// are unlocked without being announced.
class QvQuestRewards {
 public:
  static constexpr int starsForAchievement = 3;
  std::vector<Reward> Rewards;                 // in the order in which they are announced
  OrderedMap<int, Action<>> RewardActivators;  // by reward ID; called when the player activates the reward

  int GetStars() const;
  void SetStars(int value);                                              // announces the rewards that this unlocks
  void Award(const Social_Platform_Plugin::QvAchievement& achievement);  // once per achievement
  void Activate(const Reward& reward);
  void SetSelectedRewardID(RewardCategory category, int id);
};

}  // namespace StandardModules::QvQuestRewards
