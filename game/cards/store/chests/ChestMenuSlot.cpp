#include "game/cards/store/chests/ChestMenuSlot.h"

#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ChestMenuSlot)

namespace {

std::string ActiveKey(int slot) { return "chestMenu" + std::to_string(slot); }
std::string StartTimeKey(int slot) { return "timeToOpen" + std::to_string(slot); }

}  // namespace

bool ChestMenuSlot::TimerActive() const { return QvPrefs::GetInt(ActiveKey(chestSlotNum)) == 1; }
void ChestMenuSlot::SetTimerActive(bool active) { QvPrefs::SetInt(ActiveKey(chestSlotNum), active ? 1 : 0); }

int64_t ChestMenuSlot::TimeToOpen() const {
  return ParseInteger(QvPrefs::GetString(StartTimeKey(chestSlotNum))).value_or(0);
}
void ChestMenuSlot::SetTimeToOpen(int64_t ticks) {
  QvPrefs::SetString(StartTimeKey(chestSlotNum), std::to_string(ticks));
}

void ChestMenuSlot::OnUpdate() {
  if (!TimerActive() || readyToOpen) return;
  const TimeSpan left{TimeToOpen() + TimeSpan::Minutes(double(minutesToWait)).ticks - GameClock::UtcNowTicks()};
  readyToOpen = left.ticks <= 0 && SeasonCalendar::TimeIsTrusted();
  const int minutes = std::max(0, int(left.TotalMinutes()));
  SetText(timerText, Say("Next: {0:D2}h, {1:D2}m", minutes / 60, minutes % 60));
  SetText(rubyCount, std::to_string(ChestSlotPrefab::GetCostToOpen(float(std::max(0., left.TotalMinutes())))));
}
