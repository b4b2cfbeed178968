#include "game/cardgame/store/chests/ChestOpenController.h"

#include "game/cardgame/store/ChestInfo.h"

// The screen on which a chest opens.
class ChestOpenContainer : public Component {
 public:
  MEMBERS(ChestOpenContainer, Component)
};

REGISTER(ChestOpenContainer)
REGISTER(ChestOpenController)

void ChestOpenController::OpenChest(ChestType, ChestInfo&, const CardCounts&, int, int, int, ChestOrigin) {
  NotBuilt("ChestOpenController::OpenChest");
}
void ChestOpenController::JumpToRewards(ChestType, ChestInfo&, const CardCounts&, int, int, int) {
  NotBuilt("ChestOpenController::JumpToRewards");
}
void ChestOpenController::FinishOpenChest(const Action<>&) { NotBuilt("ChestOpenController::FinishOpenChest"); }
