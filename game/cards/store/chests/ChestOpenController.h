#pragma once
#include "game/shared/core/Singleton.h"

struct CardItem;
struct ChestInfo;
struct PlayerInfoStatic;
enum class ChestType : int;
enum class ChestOrigin : int;
class ChestOpenContainer;

// Shows the contents of opened chests: item by item, or all at once.
class ChestOpenController : public StrictSingleton<ChestOpenController> {
 public:
  using CardCounts = OrderedMap<const PlayerInfoStatic*, int>;

  Ref<SceneObject> ChestsContainerPrefab;  // the template of a ChestOpenContainer
  Ref<ChestOpenContainer> chestOpenContainer;

  ChestOpenController() { autoFlagDDOL = false; }
  void OpenChest(ChestType chestType, ChestInfo& chestInfo, const CardCounts& playerCards, int numCoins, int numGems,
                 int arenaId, ChestOrigin origin);
  void JumpToRewards(ChestType chestType, ChestInfo& chestInfo, const CardCounts& playerCards, int numCoins,
                     int numGems, int arenaId);
  // Returns false if the screen is already in use.
  bool PresentCards(const std::vector<CardItem>& cards, const Action<>& afterwards);
  void FinishOpenChest(const Action<>& finishOpenChestAction);

  void OnCreate() override;
  MEMBERS(ChestOpenController, Component, ChestsContainerPrefab)
};
