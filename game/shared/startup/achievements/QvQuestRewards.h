#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModules::Social_Platform_Plugin {
class QvAchievement;
}

namespace StandardModules::QvQuestRewards {

enum class RewardCategory { background, tileset, CardFace, CardBack };

// An item of the player's collection, unlocked by stars.
struct Reward {
  int ID = 0;
  RewardCategory Category = RewardCategory::background;
  int Cost = 0;  // stars; they are not spent
  std::string TexturePath;

  bool IsAffordable() const;
  void Activate() const;
  std::string ToString() const;
};

// Turns achievements into stars, and stars into such items. The game adds its items before the first award.
class QvQuestRewards {
 public:
  static constexpr int starsForAchievement = 3;
  std::vector<Reward> Rewards;                 // in the order in which they are announced
  OrderedMap<int, Action<>> RewardActivators;  // by the item's ID: puts it to use

  int GetStars() const;
  void SetStars(int value);                                              // announces what this unlocks
  void Award(const Social_Platform_Plugin::QvAchievement& achievement);  // once for each
  void Activate(const Reward& reward);
  void SetSelectedRewardID(RewardCategory category, int id);
};

}  // namespace StandardModules::QvQuestRewards
