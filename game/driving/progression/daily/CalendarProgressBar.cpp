#include "game/driving/progression/daily/CalendarProgressBar.h"

#include "game/driving/progression/daily/CalendarIOManager.h"
#include "game/driving/progression/daily/CalendarScreen.h"
#include "game/driving/progression/daily/DailyChallengeController.h"
#include "game/shared/core/GameClock.h"

REGISTER(Standardmodules::QvDailyChallenge::CalendarProgressMilestone)
REGISTER(Standardmodules::QvDailyChallenge::CalendarProgressBar)
REGISTER(Standardmodules::QvDailyChallenge::CalendarResetTimer)

namespace Standardmodules::QvDailyChallenge {

void CalendarProgressMilestone::Display(int days, const std::string& icon) {
  numDisplay->SetWords(std::to_string(days));
  milestoneIcon->icon = icon;
}

void CalendarProgressBar::OnEnable() {
  Subscribe(CalendarScreen::onDateChanged, &CalendarProgressBar::Configure);
  const DateTime date = DailyChallengeController::Instance()->currentDailyChallengeDate;
  Configure(date.Month(), date.Year());
}

void CalendarProgressBar::Configure(int month, int year) {
  highestDay = 0;
  for (ProgressMilestone& milestone : milestones) {
    if (milestone.isLastDay) milestone.numDays = CalendarIOManager::DaysIn(month, year);
    // The last day of the month ends the bar, even if a mark before it has a higher number.
    highestDay = milestone.isLastDay ? milestone.numDays : std::max(highestDay, milestone.numDays);
  }
  completedDays = DailyChallengeController::GetCompletedDays(month, year);
  Draw();
}

void CalendarProgressBar::Draw() {
  if (highestDay <= 0) return;
  barFillImage->amount = float(completedDays) / float(highestDay);
  SetText(ProgressText, fmt::format("{}/{}", completedDays, highestDay));
  if (!usePrefabMilestones) PlaceMilestones();
}

void CalendarProgressBar::PlaceMilestones() {
  while (activeMilestoneObjs.size() < milestones.size())
    activeMilestoneObjs.push_back(Copy(milestonePrefab.Get(), milestoneContainer.Get()));
  for (size_t i = 0; i < milestones.size(); ++i) {
    const ProgressMilestone& milestone = milestones[i];
    Rect& rect = static_cast<Rect&>(*activeMilestoneObjs[i]->transform);
    if (i < milestoneTransforms.size() && milestoneTransforms[i]) {
      const Rect& given = *milestoneTransforms[i];
      rect.SetPivot(given.Pivot());
      rect.SetAnchorMin(given.AnchorMin());
      rect.SetAnchorMax(given.AnchorMax());
      rect.SetAt(given.At());
    } else
      rect.SetAt({float(milestone.numDays) / float(highestDay) * ProgressBarBG->Extent().x, rect.At().y});
    activeMilestoneObjs[i]->Display(milestone.numDays, milestone.markerIcon);
    activeMilestoneObjs[i]->object->SetActive(true);
  }
}

void CalendarResetTimer::BeginDay() { nextResetTime = GameClock::UtcNow().AddDays(1).Date(); }

void CalendarResetTimer::OnUpdate() {
  if (nextResetTime - GameClock::UtcNow() > TimeSpan::Days(1)) BeginDay();  // the clock was set back
  const TimeSpan left = nextResetTime - GameClock::UtcNow();
  if (left.ticks > 0) return label->SetWords(left.Text(timeFormat));
  label->SetWords("00:00:00");
  BeginDay();
}

}  // namespace Standardmodules::QvDailyChallenge
