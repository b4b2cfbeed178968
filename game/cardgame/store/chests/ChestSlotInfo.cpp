#include "game/cardgame/store/chests/ChestSlotInfo.h"

void ChestSlotInfo::InitializeAttributes() { NotBuilt("ChestSlotInfo::InitializeAttributes"); }
int64_t ChestSlotInfo::TimeRemainingInSeconds() const {
  NotBuilt("ChestSlotInfo::TimeRemainingInSeconds");
  return {};
}
void ChestSlotInfo::StartCountdown() { NotBuilt("ChestSlotInfo::StartCountdown"); }
void ChestSlotInfo::QueueChest() { NotBuilt("ChestSlotInfo::QueueChest"); }
void ChestSlotInfo::FinishCountdown() { NotBuilt("ChestSlotInfo::FinishCountdown"); }
void ChestSlotInfo::SpeedUpCountdown() { NotBuilt("ChestSlotInfo::SpeedUpCountdown"); }
std::string ChestSlotInfo::ToString() const {
  NotBuilt("ChestSlotInfo::ToString");
  return {};
}
